/*
 * Builds the two monthly passes on the common pass popup and sells missing points for them. The
 * shared class handles rows, remaining time and missions, and asks the season and event classes
 * through What and End for what differs: kind, shop items, popups and end date. BuyPoints passes
 * the current score and the next threshold to the points popup, which turns the gap into a price,
 * sends the purchase and closes.
 */
#include "lobby/passes/month_passes.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/item_previews.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"

#include <algorithm>

const AtStart monthPasses{[] { Types::Add<Popup_SeasonPass, Popup_EventPass, Popup_SPassBuyScore>(); }};

void MonthPass::Describe(TypeBuilder<MonthPass>& type)
{
    type.Base<PassPopup>();
    FIELDS(type, uiTimeFlow, extraReward);
    OPERATIONS(type, OnClick_Super, OnClick_Hyper, OnClick_Mission);
}

// Places count from 1. The first and each tenth get 2, the other fifths and the place before a ten
// get 1, the rest 0: 1, 10 and 20 give 2; 5, 9 and 15 give 1; 2 and 11 give 0. Tens are tested
// first, since they also divide by 5.
int MonthPass::Grade(int place) const
{
    return place == 1 || place % 10 == 0 ? 2 : place % 5 == 0 || place % 10 == 9 ? 1 : 0;
}

void MonthPass::OnCreated()
{
    // The rows come first: the handlers are attached to them, and front() needs at least one.
    MakeRows();
    // Setting this once is enough, as BuyPoints reads the score when it is called.
    for (const Ref<UiPassElement>& row : listElements)
        row->SetUnLock([this] { BuyPoints(); });
    // The last reward of the dark track's first level is the extra one, so that level's list must
    // not be empty.
    extraReward->SetReward(QuestHelper::GetReward(PassSort::Dark, listElements.front()->id).back());
}

void MonthPass::OnShown()
{
    // ShowClaimable picks its row by the state that UpdateUi gives the rows, so it has to come
    // second.
    UpdateUi();
    ShowClaimable();
}

void MonthPass::UpdateUi()
{
    PassPopup::UpdateUi();
    const DateTime now = ServerClock::Now();
    const TimeSpan left = End(now) - now;
    // With no time left, or less than none, the clock is hidden.
    uiTimeFlow->object->SetActive(left > TimeSpan());
    uiTimeFlow->ShowLeft(left, [this] { UpdateUi(); });
}

void MonthPass::OnClick_Mission()
{
    PopUpManager::ShowPopUp(What().missions);
}

void MonthPass::BuyPoints()
{
    const int next = Quests::GetLvAndMax(Kind(), Score()).max;
    // Each pass names its own points popup; it is filled only if it really is a
    // Popup_SPassBuyScore.
    if (auto* popup = dynamic_cast<Popup_SPassBuyScore*>(PopUpManager::ShowPopUp(What().points)))
        popup->SetUi(Kind(), Score(), next);
}

// ---- Season

void Popup_SeasonPass::Describe(TypeBuilder<Popup_SeasonPass>& type)
{
    type.Base<MonthPass>();
    FIELDS(type, trExtra, oExtraBoxTicker, extraGauge, tExtraExp);
    OPERATIONS(type, OnClick_GetExtraBox, OnClick_Info);
}

const MonthPass::Offer& Popup_SeasonPass::What() const
{
    // Static because a reference to it is returned, which must outlive the call.
    static const Offer offer{PassKind::Season, ShopID::SeasonPass_1, ShopID::SeasonPass_2,
                             PopUpState::Popup_SeasonPassQuest, PopUpState::Popup_SPassBuyScore};
    return offer;
}

DateTime Popup_SeasonPass::End(DateTime now) const
{
    return MainUiHelper::GetEndOfMonthMidnight(now);
}

void Popup_SeasonPass::UpdateUi()
{
    MonthPass::UpdateUi();
    const SeasonPass& season = QuestData::info().seasonPass_26_10;
    oExtraBoxTicker->SetActive(season.IsAbleToGetExtraBox());
    const int needed = SeasonPass::GetExtraBoxScore();
    trExtra->SetActive(needed > 0);
    // The lower limit of 1 prevents a division by zero when no score is needed, a case in which
    // the box is hidden anyway.
    extraGauge->amount = static_cast<float>(season.p.score) / static_cast<float>(std::max(needed, 1));
    tExtraExp->text = Format("{0:N0}/{1:N0}", season.p.score, needed);
}

// The limit is tested first, so a player who has had all the boxes gets that message and not a
// preview.
void Popup_SeasonPass::OnClick_GetExtraBox()
{
    const SeasonPass& season = QuestData::info().seasonPass_26_10;
    if (season.extraBox >= SeasonPass::EXTRA_BOX_MAX)
        Toast("Str_WarningMaxAcquire", SeasonPass::EXTRA_BOX_MAX);
    else if (season.IsAbleToGetExtraBox())
        Ask::ForRewards(API::GetSeasonPassExtraBox());
    else {
        auto* preview = PopUpManager::ShowPopUp<Popup_ItemPreview>();
        preview->SetReward(season.GetExtraBoxRewards());
        preview->PointAt(*trExtra);
    }
}

void Popup_SeasonPass::OnClick_Info()
{
    Popup_Info::Explain("SeasonPass_Info", {"SeasonPass_Info_1", "SeasonPass_Info_2", "SeasonPass_Info_3",
                                            "SeasonPass_Info_4", "SeasonPass_Info_5", "SeasonPass_Info_6"});
}

// ---- Event

const MonthPass::Offer& Popup_EventPass::What() const
{
    static const Offer offer{PassKind::Event, ShopID::EventPass_1, ShopID::EventPass_2,
                             PopUpState::Popup_EventPassQuest, PopUpState::Popup_EventBuyScore};
    return offer;
}

DateTime Popup_EventPass::End(DateTime) const
{
    // Doesn't depend on the given time, unlike the season's end, which follows the current month.
    return QuestHelper::GetEnd(QuestHelper::End::Pass);
}

// ---- Points

void Popup_SPassBuyScore::Describe(TypeBuilder<Popup_SPassBuyScore>& type)
{
    FIELDS(type, tExplain, price);
    OPERATIONS(type, OnClick_Buy);
}

// Expects next to lie above the score. For score 20 and next 50, 30 points are missing and cost
// 120 diamonds.
void Popup_SPassBuyScore::SetUi(PassKind passKind, int newScore, int next)
{
    constexpr int kPointPrice = 4; // diamonds
    kind = passKind;
    score = newScore;
    needDia = kPointPrice * (next - score);
    tExplain->text = Format(Lan::Get("SeasonUnLockWithDia"), next - score);
    price->SetPrice(RewardType::Dia, needDia);
}

void Popup_SPassBuyScore::OnClick_Buy()
{
    if (ShopHelper::CanPay(RewardType::Dia, needDia))
        Run(Buy(), Alive);
}

Task<> Popup_SPassBuyScore::Buy()
{
    // Sends the score from which the shown price was worked out, even if the player's score has
    // changed since.
    co_await Ask::ForRewards(API::BuySeasonPassScore(kind, score));
    HideUI(); // also after a refusal: the points have changed since
}
