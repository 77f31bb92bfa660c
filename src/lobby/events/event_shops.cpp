/*
 * Shows the packages sold during an event, with one card given for an ad, and rows of gifts for
 * what the player has counted up. EventShop::UpdateUi draws a shop from the constants that Own()
 * returns, so the derived shops differ in those and in what they add to the drawing. Counts and
 * marks are read from the save anew at each drawing, and a claim ends with another drawing. The
 * tickers ask the same counters as the gift rows, so both agree on what can be claimed.
 */
#include "lobby/events/event_shops.h"

#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/shop/popup_select_reward.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "lobby/shop/page_shop.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"
#include "session/api/shop_actions.h"

#include <algorithm>

namespace {

const AtStart eventShops{[] {
    Types::Add<Popup_EventShop, Popup_EventShop2, Popup_EventApology, UiEventShopElement, UiEventGifts>();
    Lobby::CheckTickers.Add(Popup_EventShop2::CheckTicker);
    Lobby::CheckTickers.Add(Popup_EventApology::CheckTicker);
}};

UiEventGifts::Counter Robots()
{
    return {EventGifts::robots, EtcType::EventShop2_Reward_1,
            QuestData::info().GetMissionCount(Act::KillBossWithRobots)};
}

UiEventGifts::Counter Apples()
{
    return {EventGifts::apology, EtcType::EventApology_Reward_1, CostData::info().GetReward(RewardType::Apple)};
}

int CountLeft(ShopID pack)
{
    return ChartManager::GetDataInt(Chart::Chart_Shop, pack, "Etc") - CostData::info().GetShopBuyCount(pack);
}

void ShowLeft(Label& label, DateTime end)
{
    constexpr int kSoon = 365; // days: what runs on for years needs no countdown
    // Once the end has passed the span is held at zero, so the label does not count into negative
    // numbers.
    const TimeSpan left = std::max(end - ServerClock::Now(), TimeSpan());
    label.object->SetActive(left.Days() < kSoon);
    label.text = Format(Lan::Get("Str_EventShopLeft"), left.Days(), left.Hours());
}

} // namespace

// ---- Cards

void UiEventShopElement::Describe(TypeBuilder<UiEventShopElement>& type)
{
    type.Base<UiShopPackage>();
    OPTIONAL_FIELDS(type, oComplete, uiShopAd, tLeftCnt, tValue, bg_value);
}

void UiEventShopElement::SetUi(ShopID newShopID, int newEtc)
{
    UiShopPackage::SetUi(newShopID, newEtc);
    // An ad card ends here: the labels and marks below are optional in the template, so they must
    // not be touched for it.
    if (uiShopAd)
        return;
    const float value = ChartManager::GetDataFloat(Chart::Chart_Shop, shopID, "Pack_Value");
    const int left = std::max(CountLeft(shopID), 0);
    bg_value->object->SetActive(value > 1); // times the usual value: 1 is nothing to boast of
    // Exact matches: 5 takes Value_Bg3 and 6 takes Value_Bg2, while 5.5 or 7 falls to the plain
    // Value_Bg. For 5 the label reads 500%.
    bg_value->sprite = AtlasLoader::GetSprite(AtlasType::OutGameUI, value == 5   ? "Value_Bg3"
                                                                    : value == 6 ? "Value_Bg2"
                                                                                 : "Value_Bg");
    tValue->text = Format("{0:0}%", value * 100);
    tLeftCnt->text = Format(Lan::Get("Str_LeftCount_Num"), left);
    // IsComplete reads this object's state, so showing it also keeps OnClick_Purchase from going
    // on.
    oComplete->SetActive(left == 0);
}

void UiEventShopElement::SetAD(ShopID newShopID, TimerType timerType, std::function<void()> watch)
{
    uiShopAd->UpdateAD(timerType, ServerClock::Now(), 1);
    uiShopAd->SetCallBack(std::move(watch));
    SetUi(newShopID, 0);
}

void UiEventShopElement::OnClick_Purchase()
{
    if (!IsComplete())
        UiShopPackage::OnClick_Purchase();
}

// ---- Gifts

bool UiEventGifts::Counter::IsClaimed(size_t gift) const
{
    // The marks lie one after another in EtcType: gift 2 is read from firstClaimed + 2. Reordering
    // those values would mix up what was claimed.
    return CostData::info().GetEtc(static_cast<EtcType>(static_cast<size_t>(firstClaimed) + gift)) > 0;
}

bool UiEventGifts::Counter::IsAnyGetAble() const
{
    return std::ranges::any_of(std::views::iota(size_t{0}, gifts.size()),
                               [this](size_t gift) { return IsGetAble(gift); });
}

// ShowRows goes through the gifts in order, so place counts along as the gift's index and comes
// back as claimed.idx. Each cell holds its own copy of claim, because the click comes after this
// call has ended.
void UiEventGifts::SetUi(const Counter& counter, std::function<void(int gift)> claim)
{
    size_t place = 0;
    ShowRows(listRewardElements, counter.gifts, [&](UiScoreRewardElement& cell, const EventGift& gift) {
        cell.SetReward(gift.reward);
        cell.SetUi(static_cast<int>(place), gift.need, counter.IsGetAble(place), counter.IsClaimed(place),
                   [claim](UiScoreRewardElement& claimed) { claim(claimed.idx); });
        cell.ShowProgress(counter.count, gift.need);
        ++place;
    });
}

// ---- Shops

void EventShop::Describe(TypeBuilder<EventShop>& type)
{
    FIELDS(type, uiElement_AD, listElements, tLeftTime);
}

// UpdateUi is virtual, so an in-app callback or a new day also redraws the gifts that
// Popup_EventShop2 adds.
void EventShop::OnEnabled()
{
    EventManager::Listen(UEventType::InAppCallBack, this, &EventShop::UpdateUi);
    days = Lobby::DayBegan.Add(this, [this] { UpdateUi(); });
}

void EventShop::UpdateUi()
{
    const Constants own = Own();
    uiElement_AD->SetAD(own.forAd, own.timer, [this] { Run(GetADReward(), Alive); });
    std::vector<ShopID> packs = ShopRules::GetPackageTypes(own.packages);
    // Stable, so that each half keeps the order of the list: with 0, 2, 0 and 1 left of A, B, C
    // and D, the cards read B, D, A, C.
    std::ranges::stable_partition(packs, [](ShopID pack) { return CountLeft(pack) > 0; }); // sold out ones come last
    ShowRows(listElements, packs, [](UiEventShopElement& card, ShopID pack) { card.SetUi(pack, 0); });
    ShowLeft(*tLeftTime, own.end);
}

// An ad that did not earn the reward ends it here, with no request and no redraw.
Task<> EventShop::GetADReward()
{
    const Constants own = Own();
    const bool isEarned = co_await Page_Shop::ShowRewarded(AdType::EventShop);
    if (isEarned)
        co_await Claim(API::ShopAD(own.forAd, own.timer));
}

// Redraws whatever came of the action, since a mark or a count may have changed.
Task<> EventShop::Claim(Task<ApiCallBack> action)
{
    co_await Ask::ForRewards(std::move(action));
    UpdateUi();
}

EventShop::Constants Popup_EventShop::Own() const
{
    return {ShopRules::PackageType::Event, ShopID::Pack_Event_AD, TimerType::EventShopAD,
            QuestHelper::GetEventShopEndDate(QuestHelper::eType)};
}

void Popup_EventShop2::Describe(TypeBuilder<Popup_EventShop2>& type)
{
    type.Base<EventShop>();
    FIELDS(type, gifts);
}

void Popup_EventShop2::CheckTicker(DateTime serverTime)
{
    // Both must hold: an end that has not passed, its last moment included, and a gift that is
    // reached but not yet claimed.
    UiTicker::SetTicker(TickerType::EventShop2,
                        QuestHelper::GetEnd(QuestHelper::End::Shop2) >= serverTime && Robots().IsAnyGetAble());
}

EventShop::Constants Popup_EventShop2::Own() const
{
    return {ShopRules::PackageType::Event_2, ShopID::Pack_Event_AD2, TimerType::EventShopAD2,
            QuestHelper::GetEnd(QuestHelper::End::Shop2)};
}

void Popup_EventShop2::UpdateUi()
{
    EventShop::UpdateUi();
    gifts->SetUi(Robots(), [this](int gift) { Run(Claim(API::GetEvent2Reward(gift)), Alive); });
}

// ---- Apples

void Popup_EventApology::Describe(TypeBuilder<Popup_EventApology>& type)
{
    FIELDS(type, gifts, tCount, tLeftTime);
}

void Popup_EventApology::CheckTicker(DateTime serverTime)
{
    UiTicker::SetTicker(TickerType::EventApology, !QuestHelper::IsApologyEnd(serverTime) && Apples().IsAnyGetAble());
}

void Popup_EventApology::UpdateUi()
{
    gifts->SetUi(Apples(), [this](int gift) { OnClick_GetReward(gift); });
    tCount->text = Format("{0:N0}", Apples().count);
    ShowLeft(*tLeftTime, QuestHelper::GetEnd(QuestHelper::End::Apology));
}

void Popup_EventApology::OnClick_GetReward(int gift)
{
    const Reward reward = EventGifts::apology.at(static_cast<size_t>(gift)).reward;
    // The popup may be gone by the time the player has chosen; IfAlive guards the use of this.
    const auto claim =
        IfAlive(this, [this, gift](std::vector<Reward> chosen) { Run(Claim(gift, std::move(chosen)), Alive); });
    Popup_SelectReward::ResolveSelectRewards({reward}, claim);
}

Task<> Popup_EventApology::Claim(int gift, std::vector<Reward> chosen)
{
    co_await Ask::ForRewards(API::GetEventApologyReward(gift, std::move(chosen)));
    UpdateUi();
}
