/*
 * Fills the cards of shop products from the shop's chart and carries a purchase through. SetUi
 * stores the product and its etc, then draws rewards, name, price, time left and ribbon from them.
 * Buy has the shop page do the purchase, shows the rewards and calls OnPurchase if the card still
 * shows the same offer. The subclasses replace single steps of this: they limit or block buying,
 * exchange the name or picture, or hide the card once it is bought.
 */
#include "lobby/shop/ui_shop_package.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/local/user_etc.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "engine/widgets/parts.h"
#include "lobby/shop/page_shop.h"
#include "lobby/shop/popup_item_list.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart uiShopPackage{[] {
    Types::Add<UiShopAutoPack, UiShopDisplayPackage, UiShopPack_Hero, UiShopPack_Map, UiShopPack_NewHero,
               UiShopPack_Unit, UiShopPackage_Cube, UiShopPackage_Item, UiShopPackage_Kelmir, UiShopRandomSkin>();
}};

void UiShopPackage::Describe(TypeBuilder<UiShopPackage>& type)
{
    FIELDS(type, shopID, tName, price, edge, _listElements);
    // A layout may leave these out, so ShowOfferTime checks uiTimeFlow before it uses it. The
    // fields above are used without a check and must be there.
    OPTIONAL_FIELDS(type, tExplain, uiTimeFlow, oEtc);
    OPERATIONS(type, OnClick_Purchase);
}

int UiShopPackage::Column(const char* name) const
{
    return ChartManager::GetDataInt(Chart::Chart_Shop, shopID, name);
}

// shopID and etc are stored first, because Column and the steps below read them. Overrides call
// this before they add their own parts, for the same reason.
void UiShopPackage::SetUi(ShopID newShopID, int newEtc)
{
    shopID = newShopID;
    etc = newEtc;
    listRewards = ShopHelper::GetPackageRewards(shopID, etc);
    ShowRows(_listElements, listRewards, &UiRewardElement::SetGood);
    SetName();
    SetText(tExplain, ShopHelper::GetExplain(shopID, etc));
    SetPrice();
    ShowOfferTime();
    const std::string_view ribbon = ChartManager::GetData(Chart::Chart_Shop, shopID, "Edge");
    // An empty Edge column means no ribbon. The image is then only hidden, since there is no
    // sprite name to look up.
    edge->object->SetActive(!ribbon.empty());
    if (!ribbon.empty())
        edge->sprite = AtlasLoader::GetSprite(AtlasType::OutGameUI, ribbon);
}

// An offer is found by shopID and etc together, so the same product for another hero has a time of
// its own. Without an offer the clock is hidden. The callback draws the whole card again with the
// same values, so the lookup decides anew whether a clock is shown.
void UiShopPackage::ShowOfferTime()
{
    if (!uiTimeFlow)
        return;
    const UserEtc::Pack_Hour* offer = LocalSaving::GetEtc().GetP2(shopID, etc);
    uiTimeFlow->object->SetActive(offer);
    if (offer)
        uiTimeFlow->ShowLeft(offer->GetLeftTime(ServerClock::Now()), [this] { SetUi(shopID, etc); });
}

void UiShopPackage::SetPrice()
{
    price->SetProduct(shopID);
}

void UiShopPackage::SetName()
{
    tName->text = Lan::Get(ChartManager::GetData(Chart::Chart_Shop, shopID, "Name"));
}

// The product is copied before the wait, because the card can be destroyed or get another product
// in the meantime. Members may be read again only after self has been found alive. The rewards are
// shown in either case, as they belong to the purchase and not to the card.
Task<> UiShopPackage::Buy()
{
    if (!IsAbleToPurchase())
        co_return;
    const Ref<UiShopPackage> self = this;
    const ShopID bought = shopID;
    const int boughtFor = etc;
    const std::optional<ApiCallBack> done = co_await Page_Shop::BuyInApp(bought, boughtFor);
    if (!done || !done->success)
        co_return;
    if (!done->listRewards.empty())
        ShopHelper::ShowRewardPopup(done->listRewards);
    if (self && shopID == bought && etc == boughtFor) // else the card already shows another offer
        OnPurchase();
}

// ---- So many times a day

void UiShopPackage_Cube::Describe(TypeBuilder<UiShopPackage_Cube>& type)
{
    type.Base<UiShopPackage>();
    FIELDS(type, tLeftCnt, oComplete, oBuyCount);
}

// Column("Etc") is the limit in the chart, not the card's own etc, and TimerType names the counter
// of purchases. With a limit of 3 and a count of 1, 2 are left. A count above the limit gives a
// negative number, which is why IsComplete asks for less than 1.
int UiShopPackage_Cube::GetLeft() const
{
    const auto timer = static_cast<TimerType>(Column("TimerType"));
    return Column("Etc") - CostData::info().GetTimerCount(timer, ServerClock::Now());
}

void UiShopPackage_Cube::SetUi(ShopID newShopID, int newEtc)
{
    // Must come first: GetLeft reads the chart by the shopID that this stores.
    UiShopPackage::SetUi(newShopID, newEtc);
    tLeftCnt->text = Format(Lan::Get("Str_Buy_Left_Count"), GetLeft(), Column("Etc"));
    oComplete->SetActive(IsComplete());
    oBuyCount->SetActive(!IsComplete());
}

void UiShopPackage_Kelmir::Describe(TypeBuilder<UiShopPackage_Kelmir>& type)
{
    type.Base<UiShopPackage_Cube>();
    OPERATIONS(type, OnClick_Per);
}

void UiShopPackage_Kelmir::OnPurchase()
{
    Tween::PunchScale(object, {0.08f, 0.08f}, 0.4f);
}

void UiShopPackage_Kelmir::OnClick_Per()
{
    auto* list = PopUpManager::ShowPopUp<Popup_ItemList>();
    // Only the first reward goes to the list. A card without rewards still opens the popup, but
    // sets nothing in it.
    if (!Rewards().empty())
        list->SetReward(Rewards().front());
}

void UiShopPackage_Item::OnClick_Per()
{
    UiShopPackage_Kelmir::OnClick_Per();
    // The inherited method doesn't return its popup, so it is fetched again by its state. If
    // something else or nothing is found there, the cast gives null and the text is left out.
    if (auto* list = dynamic_cast<Popup_ItemList*>(PopUpManager::GetPopup(PopUpState::Popup_ItemList)))
        list->SetExplainText(Lan::Get("Str_ItemPack_Chance"));
}

// ---- Sold once

void UiShopDisplayPackage::OnEnabled()
{
    const auto& posts = PostData::info().privatePosts;
    // The product is looked for in two places, the save and the private posts. With the first
    // check alone, the card would offer it again while it waits in a post. The check needs only
    // the shopID, so it doesn't depend on SetUi.
    if (CostData::info().IsPackage(shopID) || Contains(posts, shopID, &PrivatePost::shopID))
        object->SetActive(false);
}

void UiShopDisplayPackage::OnPurchase()
{
    PopUpManager::LetRead(*object->Parent()); // what stands below has moved up
}

// ---- For some time

void UiShopAutoPack::Describe(TypeBuilder<UiShopAutoPack>& type)
{
    type.Base<UiShopPackage>();
    FIELDS(type, tDurationLeft, countdown, oActivated);
}

// oActivated is more than a picture: IsAbleToPurchase refuses while it is shown. So this has to
// run again whenever the product starts or ends, which the countdown does through refresh.
void UiShopAutoPack::UpdateUi(DateTime serverTime)
{
    CostData::Timer* timer = CostData::info().GetTimer(TimerType::AutoPack);
    const bool isRunning = timer && timer->GetCount(serverTime) > 0;
    oActivated->SetActive(isRunning);
    tDurationLeft->object->SetActive(isRunning);
    if (!isRunning)
        return;
    // The timer can't be null from here on, since isRunning is true only if it was found.
    const TimeSpan left = timer->GetLeftTimeToNextDay(serverTime);
    const auto show = [this](TimeSpan time) {
        tDurationLeft->text = Lan::Get("Str_LeftTime") + " : " + MainUiHelper::GetLeftDate(time);
    };
    const auto refresh = [this] { UpdateUi(ServerClock::Now()); };
    show(left);
    // One second more, or the countdown would end before the product does.
    countdown->SetTimer(left + TimeSpan{TimeSpan::kSecond}, show, refresh, refresh);
}

void UiShopRandomSkin::Describe(TypeBuilder<UiShopRandomSkin>& type)
{
    type.Base<UiShopPackage>();
    FIELDS(type, oActivated);
    OPERATIONS(type, OnClick_List);
}

std::vector<int> UiShopRandomSkin::GetAvailableRandomSkins()
{
    return HeroData::info().GetMissingSkins(false);
}

void UiShopRandomSkin::UpdateUi()
{
    // With no skin missing there is nothing left to give, and the shown oActivated makes
    // IsAbleToPurchase refuse.
    oActivated->SetActive(GetAvailableRandomSkins().empty());
}

void UiShopRandomSkin::OnClick_List()
{
    // Takes the same list that UpdateUi tests, so the popup and the lock on buying agree.
    PopUpManager::ShowPopUp<Popup_ItemList>()->SetSkin(GetAvailableRandomSkins());
}

// ---- Offers

void UiShopPack_Hero::Describe(TypeBuilder<UiShopPack_Hero>& type)
{
    type.Base<UiShopPackage>();
    FIELDS(type, icon);
}

void UiShopPack_Hero::SetUi(ShopID newShopID, int newEtc)
{
    UiShopPackage::SetUi(newShopID, newEtc);
    // Comes after the base call, because GetIcon reads the etc stored there. GetIcon is virtual,
    // so UiShopPack_Unit changes only the picture and keeps the rest.
    icon->sprite = GetIcon();
}

SpriteRef UiShopPack_Hero::GetIcon() const
{
    return AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(static_cast<UnitType>(etc), 0));
}

void UiShopPack_Hero::SetName()
{
    // SetUi of the base calls this. The name depends on etc as well, so the chart's Name column
    // alone isn't enough.
    tName->text = ShopHelper::GetName(shopID, etc);
}

SpriteRef UiShopPack_Unit::GetIcon() const
{
    return AtlasLoader::GetSprite(UnitHelper::GetIcon(static_cast<UnitType>(etc)));
}

void UiShopPack_Map::Describe(TypeBuilder<UiShopPack_Map>& type)
{
    type.Base<UiShopPackage>();
    FIELDS(type, trMask);
}

std::string_view UiShopPack_Map::GetBgName(MapType map)
{
    return ModeRules::Of(map).picture;
}

MapType UiShopPack_Map::GetMap() const
{
    // An etc of the offer goes before the chart: 7 gives map 7, while 0 takes the map from the
    // product's Etc column.
    return static_cast<MapType>(etc != 0 ? etc : Column("Etc"));
}

void UiShopPack_Map::SetUi(ShopID newShopID, int newEtc)
{
    UiShopPackage::SetUi(newShopID, newEtc);
    // Goes through all the children, so that a picture left on by an earlier product is switched
    // off.
    for (Object* picture : trMask->Children())
        picture->SetActive(picture->name == GetBgName(GetMap()));
}

void UiShopPack_Map::SetName()
{
    const auto map = static_cast<MapType>(Column("Etc"));
    // The chart's text is a pattern with two places: the number from Etc2 with its digits in
    // groups, such as 1,500 for 1500, and the map's name. Normal stages get a text of their own
    // instead of a name from MapHelper.
    tName->text =
        Format(Lan::Get(ChartManager::GetData(Chart::Chart_Shop, shopID, "Name")), Format("{0:N0}", Column("Etc2")),
               map == MapType::Normal ? Lan::Get("Str_NormalStage") : MapHelper::GetName(map));
}
