/*
 * Shows the missions of an event and claims their rewards, singly, all at once or for a watched
 * ad. The code is shared: Own gives the quest sort, the ad's mission, the timer and the ad in
 * which bingo and board differ. Claims go through EventTap::Claim, which draws the tab again
 * afterwards.
 */
#include "lobby/events/event_missions.h"

#include "engine/templates/type_builder.h"
#include "lobby/quests/mission_rows.h"
#include "lobby/shop/page_shop.h"
#include "session/api/event_actions.h"

const AtStart eventMissions{[] { Types::Add<UiEventMissionElement, BingoTap_Mission, BoardTap_Mission>(); }};

// ---- One mission

void UiEventMissionElement::Describe(TypeBuilder<UiEventMissionElement>& type)
{
    type.Base<UiMissionElement>();
    FIELDS(type, uiShopAd);
}

void UiEventMissionElement::SetAD(Quests::Quest& quest, const Quests::QuestElement& element, TimerType timer,
                                  std::function<void()> watch)
{
    uiShopAd->UpdateAD(timer, ServerClock::Now(), 1);
    uiShopAd->SetCallBack(std::move(watch));
    SetUi(quest, element);
}

// ---- The tab

void EventTap_Mission::Describe(TypeBuilder<EventTap_Mission>& type)
{
    FIELDS(type, uiElement_AD, listElements, uiTimeFlow, oBtnGetAll);
    OPERATIONS(type, OnClick_GetAllReward);
}

void EventTap_Mission::UpdateUi()
{
    const Constants own = Own();
    // One handler serves all rows, because the row that was pressed comes as its argument. The
    // constants are captured by value, as they are local to this call.
    Quests::Quest& missions = MissionRows::Show(listElements, own.qSort, [this, own](UiMissionElement& row) {
        Run(Claim(API::GetQuestElementReward(own.qSort, row.questType)), Alive);
    });
    uiElement_AD->SetAD(missions, missions.GetElement(own.adMission), own.timer, [this] { Run(GetAD(), Alive); });
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
    // The callback draws the whole tab anew, which also hands the countdown a new time.
    uiTimeFlow->ShowLeft(missions.GetLeftTime(ServerClock::Now()), [this] { UpdateUi(); });
}

Task<> EventTap_Mission::GetAD()
{
    const Constants own = Own();
    // Nothing is claimed unless the ad was earned; a player who breaks it off keeps the mission
    // open.
    const bool isEarned = co_await Page_Shop::ShowRewarded(own.ad);
    if (isEarned)
        co_await Claim(API::QuestAD(own.qSort, own.adMission, own.timer));
}

void EventTap_Mission::OnClick_GetAllReward()
{
    Run(Claim(API::GetQuestAllReward(Own().qSort)), Alive);
}
