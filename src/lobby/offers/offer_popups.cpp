/*
 * Runs the popups for timed packages, a newly offered package, the first purchase gifts and the
 * piggy bank. What they show is read anew from the save and the server clock, so after a claim or
 * a purchase they refresh the lobby's badge and then themselves, or close when nothing is left.
 * The hot deal popup keeps its cards between showings, while the new package popup builds one card
 * per product and, on closing, may send a picture flying to the hot deal button.
 */
#include "lobby/offers/offer_popups.h"

#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/local/global.h"
#include "core/local/local_saving.h"
#include "core/local/user_etc.h"
#include "core/platform/server_clock.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/fit_panel.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/offers/offer_buttons.h"
#include "lobby/shop/page_shop.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/shop_actions.h"

#include <algorithm>

namespace {

// A reward's picture on its way to where the reward is kept. It destroys itself there.
class Ef_Fly final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_Fly>& type) { FIELDS(type, icon); }

    void SetSprite(SpriteRef sprite) { icon->sprite = sprite; }
    void SetTarget(Vec2 vSrc, Vec2 vTarget)
    {
        // Both ends are captured by value because the tween runs on after SetTarget has returned.
        // Halfway, at progress 0.5, the picture is midway between them at scale 0.75.
        const auto fly = [this, vSrc, vTarget](float progress) {
            object->SetPosition(Lerp(vSrc, vTarget, progress));
            object->SetLocalScale(Lerp(1.0f, 0.5f, progress));
        };
        Tween::Value(this, 0, 1, 0.5f, fly).Ease(Ease::Linear).OnComplete([this] { Destroy(object); });
    }

private:
    Ref<Image> icon;
};

} // namespace

const AtStart offerPopups{[] {
    Types::Add<Ef_Fly, Popup_FirstBuy, Popup_HotDeal, Popup_NewPackage, Popup_PiggyBank>();
    Lobby::CheckTickers.Add(Popup_FirstBuy::CheckTicker);
    Lobby::CheckTickers.Add(Popup_PiggyBank::CheckTicker);
}};

// ---- Offers for some hours

void Popup_HotDeal::Describe(TypeBuilder<Popup_HotDeal>& type)
{
    FIELDS(type, panel, trPackage);
}

void Popup_HotDeal::OnEnabled()
{
    EventManager::Listen(UEventType::LocalShopChanged, this, &Popup_HotDeal::UpdateUi);
}

// Reuses a hidden card of the same product, or makes one and keeps it. A visible card counts as
// taken, so two offers with one shopID get two cards. Returns null if no card could be made, and
// the caller then skips the offer.
UiShopPackage* Popup_HotDeal::FreeCard(ShopID shopID)
{
    const auto* kept = FindIf(listPackages, [shopID](const Ref<UiShopPackage>& card) {
        return card->shopID == shopID && !card->object->ActiveSelf();
    });
    if (kept)
        return kept->Get();
    Object* made = ShopHelper::InstantiatePack(shopID, trPackage.Get());
    auto* card = made ? made->Get<UiShopPackage>() : nullptr;
    if (card)
        listPackages.push_back(card);
    return card;
}

void Popup_HotDeal::UpdateUi()
{
    constexpr float kMost = 1580; // of the panel's height
    const auto offers = LocalSaving::GetEtc().GetPackHours(ServerClock::Now(), HeroData::info().GetAccountLv());
    // All cards are hidden first, since FreeCard hands out only hidden ones.
    for (const Ref<UiShopPackage>& card : listPackages)
        card->object->SetActive(false);
    // Counts cards shown, not offers found: if no offer gets a card, the popup closes instead of
    // staying open empty.
    bool isAny = false;
    for (const auto& offer : offers)
        if (UiShopPackage* card = FreeCard(offer.shopID)) {
            // Moves the card to the end, so that reused and new cards stand in the order of the
            // offers. Among 4 children it gets index 3.
            card->object->SetSiblingIndex(static_cast<int>(trPackage->Children().size()) - 1);
            card->object->SetActive(true);
            card->SetUi(offer.shopID, offer.etc);
            isAny = true;
        }
    if (isAny)
        FitPanel(*panel, *trPackage->Get<RectTransform>(), kMost);
    else
        HideUI();
}

void Popup_HotDeal::ShowExample()
{
    // The sample has to be in the save before the popup is shown, because UpdateUi closes it when
    // there are no offers.
    LocalSaving::GetEtc().AddP2(ShopID::Hero_Legend_First, ServerClock::Now(), 5, 101);
    ShowUI();
}

// ---- One new offer

void Popup_NewPackage::Describe(TypeBuilder<Popup_NewPackage>& type)
{
    FIELDS(type, trPack);
}

// Can be called again for another product: the previous card is destroyed before the new one is
// made.
void Popup_NewPackage::SetUi(ShopID newShopID, int etc)
{
    shopID = newShopID;
    if (uiShopPackage)
        Destroy(uiShopPackage.Get());
    uiShopPackage = ShopHelper::InstantiatePack(shopID, trPack.Get());
    if (auto* card = uiShopPackage ? uiShopPackage->Get<UiShopPackage>() : nullptr)
        card->SetUi(shopID, etc);
    // The popup opens by itself, often while the player still taps away rewards: such a tap must not buy.
    FirstLook::LookOnly(*trPack, 0.8f);
}

void Popup_NewPackage::OnEnabled()
{
    EventManager::Listen(UEventType::InAppCallBack, this, &Popup_NewPackage::InAppCallBack);
}

void Popup_NewPackage::InAppCallBack(const ApiCallBack& answer)
{
    // A failed purchase leaves the popup open, so the player can try again.
    if (answer.success)
        HideUI();
}

// Only products with a Pack_Limit above 0 in the shop chart get the flight, and only on the game
// page. PageManager::instance is tested before Current is asked.
void Popup_NewPackage::OnHidden()
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Shop).Find(shopID);
    if (row && row->Int("Pack_Limit") > 0 && PageManager::instance && PageManager::Current() == PageType::Game)
        FlyToButton();
}

void Popup_NewPackage::FlyToButton() const
{
    // The button may be missing or hidden, and then there is nowhere to fly to. The picture is put
    // under the page manager's object, as this popup is already closing.
    const auto* button = World::SceneRoot().GetBelow<UiHotDeal>();
    if (!button || !button->object->ActiveInHierarchy())
        return;
    Object* flying = Instantiate("Ef_Fly", PageManager::instance->object);
    flying->Get<Ef_Fly>()->SetSprite(AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(RewardType::InApp)));
    flying->Get<Ef_Fly>()->SetTarget(trPack->Position(), button->object->Position());
}

// ---- Gifts for the first purchase

namespace {

int GetCnt() // gifts claimed so far
{
    return CostData::info().GetEtc(EtcType::FirstPurchase);
}

// Without a timer the result is zero, which callers read as no wait.
TimeSpan LeftToNextGift(DateTime serverTime)
{
    const auto* timer = CostData::info().GetTimer(TimerType::FirstBuy);
    return timer ? timer->GetLeftTimeToNextDay(serverTime) : TimeSpan();
}

// Days count from 1, and a smaller number would index before the array. In English, day 2 gives
// "2nd"; from day 4 on, and in other languages, the text comes from Str_DayCnt.
std::string DayName(int day)
{
    constexpr std::string_view kEnglish[] = {"1st", "2nd", "3rd"};
    if (Global::GetLanguage() == SystemLanguage::English && day <= std::ssize(kEnglish))
        return std::string(kEnglish[day - 1]);
    return Format(Lan::Get("Str_DayCnt"), day);
}

} // namespace

void Popup_FirstBuy::Describe(TypeBuilder<Popup_FirstBuy>& type)
{
    FIELDS(type, panel, rows, listElements, listGetBtns, l_tDay, uiTimeFlow, oBtnShop);
    OPERATIONS(type, OnClick_Reward, OnClick_ToShop);
}

// Static, so the badge can be set without the popup. It lights only when a gift remains, something
// was paid for and the wait is over.
void Popup_FirstBuy::CheckTicker(DateTime serverTime)
{
    UiTicker::SetTicker(TickerType::FirstBuy,
                        GetCnt() < kGifts && CostData::info().HasPaid() && LeftToNextGift(serverTime).ticks <= 0);
}

void Popup_FirstBuy::OnCreated()
{
    const std::vector<Reward> gifts = ShopHelper::GetPackageRewards(ShopID::FirstBuy, 0);
    // Stops at the shorter list, so a package with more or fewer gifts than elements does no harm.
    for (size_t i = 0; i < std::min(gifts.size(), listElements.size()); ++i)
        listElements[i]->SetReward(gifts[i]);
}

void Popup_FirstBuy::UpdateUi()
{
    const int claimed = GetCnt();
    const TimeSpan left = LeftToNextGift(ServerClock::Now());
    const bool isWaiting = left.ticks > 0;
    oBtnShop->SetActive(!CostData::info().HasPaid());
    uiTimeFlow->object->SetActive(isWaiting);
    uiTimeFlow->ShowLeft(left, [this] { UpdateUi(); });
    // Each of the three lists needs kGifts entries. With 1 gift claimed, a purchase made and no
    // wait, day 1 is checked, day 2 has its button and day 3 has neither.
    for (int i = 0; i < kGifts; ++i) {
        l_tDay[i]->text = DayName(i + 1);
        listGetBtns[i]->SetActive(i == claimed && !isWaiting && CostData::info().HasPaid());
        listElements[i]->ShowCheck(i < claimed);
    }
    FitPanel(*panel, *rows);
    if (claimed >= kGifts)
        HideUI();
}

// Gifts are claimed in order: after one claim only idx 1 does anything. Once the player has paid,
// taps on other days are ignored without a message, and a tap on the next gift during the wait
// tells how long it lasts.
void Popup_FirstBuy::OnClick_Reward(int idx)
{
    const TimeSpan left = LeftToNextGift(ServerClock::Now());
    if (!CostData::info().HasPaid())
        Toast("FirstBuy_Warning");
    else if (idx == GetCnt() && left.ticks > 0)
        ToastManager::SetText(MainUiHelper::GetLeftDate(left));
    else if (idx == GetCnt())
        Run(Claim(), Alive);
}

Task<> Popup_FirstBuy::Claim()
{
    co_await Ask::ForRewards(API::FirstBuyPackage());
    // The claim has changed the count and perhaps the timer, so both the badge and the popup are
    // worked out again.
    CheckTicker(ServerClock::Now());
    UpdateUi();
}

void Popup_FirstBuy::OnClick_ToShop()
{
    HideUI();
    EventManager::Invoke_Event(UEventType::OnClick_PageBtn, PageType::Shop, LobbyPage::kSameSort, false);
}

// ---- The piggy bank

void Popup_PiggyBank::Describe(TypeBuilder<Popup_PiggyBank>& type)
{
    FIELDS(type, gauge, icon, tCurrent, tDia, tPrice, tLeftTime, oInComplete, oEf);
    OPERATIONS(type, OnClick_Purchase);
}

void Popup_PiggyBank::CheckTicker(DateTime serverTime)
{
    CostData& goods = CostData::info();
    // Brings the save up to date first, otherwise the end and the kills would be judged for a sale
    // that is already over.
    goods.CheckPiggyTime(serverTime);
    UiTicker::SetTicker(TickerType::PiggyBank, Unlocks::IsOpen(TutoType::PiggyBank) && !goods.IsPiggyEnd() &&
                                                   goods.GetPiggyKillMon() >= goods.GetPiggyMaxMon());
}

void Popup_PiggyBank::OnFrame()
{
    CostData& goods = CostData::info();
    goods.CheckPiggyTime(ServerClock::Now());
    // Compares the stage on screen with the saved one, so a sale that runs out while the popup is
    // open switches it to the next stage or closes it.
    if (goods.piggy.v != stage) // the sale is over
        ShowNext();
    ShowLeftTime();
}

void Popup_PiggyBank::SetUi()
{
    constexpr float kFilling = 0.5f; // seconds
    CostData& goods = CostData::info();
    goods.CheckPiggyTime(ServerClock::Now());
    // Keeps the saved value unclamped, because OnFrame compares against it. Only the copy used for
    // looking things up is clamped.
    stage = goods.piggy.v;
    const int shown = std::clamp(stage, 0, CostData::PiggyBank::COUNT - 1);
    // Relies on the PiggyBank shop ids being consecutive: stage 2 gives PiggyBank_1 + 2.
    shopID = static_cast<ShopID>(static_cast<int>(ShopID::PiggyBank_1) + shown);
    const int kills = goods.GetPiggyKillMon(), max = goods.GetPiggyMaxMon();
    // A maximum below 1 gives 0 instead of a division by zero. 250 kills of 1000 give 0.25, and
    // kills beyond the maximum stay at 1.
    const float ratio = max < 1 ? 0 : std::clamp(static_cast<float>(kills) / static_cast<float>(max), 0.0f, 1.0f);

    // A filling still running from an earlier call would go on writing the same amount, so it is
    // ended before the gauge restarts from 0.
    Tween::KillAll(gauge->object);
    gauge->amount = 0;
    Tween::Value(gauge, &Image::amount, ratio, kFilling).RealTime();
    tCurrent->text = Format("{0:N0} / {1:N0}", kills, max);
    // The package must hold at least one reward, as at(0) throws on an empty list.
    tDia->text = Format("{0:N0}", ShopHelper::GetPackageRewards(shopID, 0).at(0).c);
    tPrice->text = ShopHelper::GetInAppPrice(shopID);
    oInComplete->SetActive(ratio < 1);
    oEf->SetActive(shown > 1);
    // Indexed by the clamped stage without a further check, so a new stage needs a colour here
    // too.
    constexpr Color kStages[] = {
        {}, {0.75f, 0.9f, 1, 1}, {1, 0.85f, 0.35f, 1}, {0.85f, 0.7f, 1, 1}}; // ever more precious
    icon->color = kStages[shown];
}

void Popup_PiggyBank::ShowNext()
{
    if (CostData::info().IsPiggyEnd())
        HideUI();
    else
        SetUi();
}

void Popup_PiggyBank::ShowLeftTime()
{
    const TimeSpan left = CostData::info().GetPiggyLeftTime(ServerClock::Now());
    // The time appears only on the last day of a sale: with 25 hours left it is hidden, with 23
    // and a half it shows 23 and 30.
    const bool isOpen = left.ticks > 0 && left <= TimeSpan::FromDays(1);
    tLeftTime->object->SetActive(isOpen);
    if (isOpen)
        tLeftTime->text = Format(Lan::Get("Str_PiggyBank_LeftTime"), left.Hours(), left.Minutes());
}

void Popup_PiggyBank::OnClick_Purchase()
{
    const CostData& goods = CostData::info();
    if (goods.GetPiggyKillMon() < goods.GetPiggyMaxMon())
        Toast("Str_PiggyBank_NotFull");
    else
        Run(Buy(), Alive);
}

// No answer or a failed one leaves everything as it was. After a success the badge is checked
// first, which also updates the save's piggy time, and ShowNext then decides from that between
// redrawing and closing.
Task<> Popup_PiggyBank::Buy()
{
    const std::optional<ApiCallBack> done = co_await Page_Shop::BuyInApp(shopID, 0);
    if (!done || !done->success)
        co_return;
    if (!done->listRewards.empty())
        ShopHelper::ShowRewardPopup(done->listRewards);
    CheckTicker(ServerClock::Now());
    ShowNext();
}
