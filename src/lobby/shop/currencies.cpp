/*
 * Fills the shop tabs for currencies, one-time products and daily packages. Each currency row
 * gives its cards a callback when it is created; a tap on a card runs it and ends in Buy or in
 * GetADReward, which ask the service for the goods. The diamond row replaces Buy with an in-app
 * purchase. UpdateUi of a tab passes the refresh on to its rows and cards and decides from the
 * save data which of the special cards are shown.
 */
#include "lobby/shop/currencies.h"

#include "core/assets/atlas_loader.h"
#include "core/config/remote_config.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_helper.h"
#include "core/shop/shop_popups.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/parts.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/unlocks.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/shop_actions.h"

#include <algorithm>

const AtStart currencies{[] {
    Types::Add<UiShopCost_Dia, UiShopCost_Meat, UiShopCost_Ticket, UiShopElement, UiShopSub_Etc, UiShopSub_Package>();
}};

namespace {

constexpr int kSpeedFromPlays = 11; // battles

// Only the first reward stands for the product. A product without rewards gives a default Reward,
// since front() of an empty list is undefined.
Reward ContentOf(ShopID shopID)
{
    const std::vector<Reward> rewards = ShopHelper::GetPackageRewards(shopID, 0);
    return rewards.empty() ? Reward() : rewards.front();
}

} // namespace

void UiShopElement::Describe(TypeBuilder<UiShopElement>& type)
{
    FIELDS(type, tCount, icon);
    OPTIONAL_FIELDS(type, _shopID, price, oEtc, _uiShopAd);
    OPERATIONS(type, OnClick_Purchase, OnClick_Element);
}

void UiShopElement::SetUi(ShopID shopID, std::function<void()> newOnClicked)
{
    _shopID = shopID;
    onClicked = std::move(newOnClicked);
    tCount->text = Format(Lan::Get("Str_Count"), Format("{0:N0}", ContentOf(shopID).c));
    // A sprite that is already set is kept; only an empty icon is filled from the reward.
    if (!icon->sprite)
        icon->sprite = AtlasLoader::GetSprite(ContentOf(shopID).GetIcon());
    if (price)
        price->SetProduct(shopID);
    // The ad part stays hidden until UpdateAD turns it on, so a card that is sold never shows it.
    if (_uiShopAd)
        _uiShopAd->object->SetActive(false);
}

// Only for a card whose template has the ad part, which is not tested here. SetUi must have run
// before: the chart row is found by _shopID, and a tap on the ad part ends in onClicked.
void UiShopElement::UpdateAD(TimerType timerType, DateTime serverTime)
{
    _uiShopAd->UpdateAD(timerType, serverTime, ChartManager::GetDataInt(Chart::Chart_Shop, _shopID, "AD"));
    _uiShopAd->SetCallBack([this] { OnClick_Purchase(); });
    _uiShopAd->object->SetActive(true);
}

void UiShopElement::OnClick_Element()
{
    if (auto* info = dynamic_cast<RewardPopup*>(PopUpManager::ShowPopUp(PopUpState::Popup_RewardInfo)))
        info->SetReward(ContentOf(_shopID));
}

// ---- Rows of one currency

void UiShopCost::Describe(TypeBuilder<UiShopCost>& type)
{
    FIELDS(type, listElements, forAd);
}

void UiShopCost::OnCreated()
{
    // Has to come before the loop below, which would replace the ad callback with a purchase.
    std::erase(listElements, forAd); // the card for an ad stands in the same row
    forAd->SetUi(GetAd().shop, [this] { GetADReward(); });
    for (const Ref<UiShopElement>& element : listElements)
        element->SetUi(element->_shopID, [this, shop = element->_shopID] { Buy(shop); });
}

void UiShopCost::UpdateUi()
{
    forAd->UpdateAD(GetAd().timer, ServerClock::Now());
    forAd->ShowEtc(false);
}

Task<> UiShopCost::Buy(ShopID shopID)
{
    // The request is handed to Pay as a callback and not sent here. The task ends at once, without
    // waiting for the purchase.
    ShopHelper::Pay(RewardType::Dia, ShopHelper::GetPrice(shopID),
                    [shopID] { Ask::ForRewards(API::BuyTicket(shopID)); });
    co_return;
}

Task<> UiShopCost::GetADReward()
{
    // Kept as a local, so nothing of the row is touched after the wait, during which the row may
    // go away.
    const Ad asked = GetAd();
    const bool isEarned = co_await Page_Shop::ShowRewarded(asked.type);
    if (isEarned)
        co_await Ask::ForRewards(API::ShopAD(asked.shop, asked.timer));
}

void UiShopCost_Dia::UpdateUi()
{
    UiShopCost::UpdateUi();
    for (const Ref<UiShopElement>& element : listElements) {
        // The position of the card after Shop_Dia_1 selects the counter after DiaDoubled_1: two
        // ids further reads two counters further. Both enums must keep the same order without
        // gaps. The mark is shown while the counter is 0, that is, while the doubling is unused.
        const int size = static_cast<int>(element->_shopID) - static_cast<int>(ShopID::Shop_Dia_1);
        const auto doubled = static_cast<EtcType>(static_cast<int>(EtcType::DiaDoubled_1) + size);
        element->ShowEtc(CostData::info().GetEtc(doubled) == 0);
    }
}

Task<> UiShopCost_Dia::Buy(ShopID shopID)
{
    const std::optional<ApiCallBack> done = co_await Page_Shop::BuyInApp(shopID, 0);
    // The optional is empty when the purchase gave no answer. In that case, on failure or without
    // rewards, no popup opens here.
    if (done && done->success && !done->listRewards.empty())
        ShopHelper::ShowRewardPopup(done->listRewards);
}

// ---- The tabs

void UiShopSub_Etc::Describe(TypeBuilder<UiShopSub_Etc>& type)
{
    FIELDS(type, _uiShopBlockAD, _uiStarterPack, _uiShopAddSpeed, _uiShopCostDia, _uiShopCostTicket, _uiShopCostMeat,
           _uiShopAutoPack, _uiShopRandSkin, specials);
}

void UiShopSub_Etc::UpdateUi()
{
    const DateTime now = ServerClock::Now();
    _uiShopCostDia->UpdateUi();
    _uiShopCostTicket->UpdateUi();
    _uiShopCostMeat->UpdateUi();
    _uiShopBlockAD->object->SetActive(true); // they hide themselves when they were bought
    _uiStarterPack->object->SetActive(true);
    // Hidden at 10 battles, shown from 11 on, and hidden again once the package is owned.
    _uiShopAddSpeed->object->SetActive(QuestData::info().p >= kSpeedFromPlays &&
                                       !CostData::info().IsPackage(ShopID::AddSpeed));
    _uiShopAutoPack->object->SetActive(Unlocks::IsStageClear(TutoType::AutpPack));
    _uiShopAutoPack->UpdateUi(now);
    _uiShopRandSkin->object->SetActive(Unlocks::IsStageClear(TutoType::RandSkin) && RemoteConfig::RandSkin());
    _uiShopRandSkin->UpdateUi();
    const Component* cards[] = {_uiShopBlockAD.Get(), _uiShopAddSpeed.Get(), _uiShopAutoPack.Get(),
                                _uiShopRandSkin.Get()};
    // Must stay last: it reads the active state that the lines above have set. The title goes away
    // when all four cards are hidden; the starter pack does not count.
    specials->SetActive(std::ranges::any_of(cards, [](const Component* card) { return card->object->ActiveSelf(); }));
}

void UiShopSub_Package::Describe(TypeBuilder<UiShopSub_Package>& type)
{
    FIELDS(type, listKelmir, listItem, listItemCube, listKelmirCube, tItemPer, tDailyPackLeftTime);
}

void UiShopSub_Package::UpdateUi()
{
    // Generic, because the lists hold different card classes; each needs only a shopID and a SetUi
    // that takes it.
    const auto fill = [](const auto& cards) {
        for (const auto& card : cards)
            card->SetUi(card->shopID, 0);
    };
    fill(listKelmir);
    fill(listItem);
    fill(listItemCube);
    fill(listKelmirCube);
    const auto& chances = ItemHelper::ItemBoxGradePer;
    // Reads the first three entries, so the table must have at least that many.
    tItemPer->text = MainUiHelper::ConvertDigitToColor(
        Format(Lan::Get("Str_ItemPack_Per"), chances[0].second, chances[1].second, chances[2].second), "#FFD257");
    const DateTime now = ServerClock::Now();
    // Both ends of the difference come from one clock reading, so the day cannot turn between
    // them.
    for (const Ref<UiTimeFlow>& reset : tDailyPackLeftTime)
        reset->ShowLeft(MainUiHelper::GetNextDay(now) - now, [this] { Show(); });
}
