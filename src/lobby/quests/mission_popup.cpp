/*
 * Fills a list of missions for the sort that qSort names and runs the claims made from it.
 * UpdateUi draws everything anew and is the common end of opening, a new day, a finished period
 * and a claim. Both ways of claiming pass through Claim, which waits for the service before it
 * redraws.
 */
#include "lobby/quests/mission_popup.h"

#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "lobby/quests/mission_rows.h"
#include "session/api/event_actions.h"

void MissionPopup::Describe(TypeBuilder<MissionPopup>& type)
{
    FIELDS(type, listElements, oBtnGetAll, list);
    OPTIONAL_FIELDS(type, uiTimeFlow);
    OPERATIONS(type, OnClick_GetAllReward);
}

void MissionPopup::OnCreated()
{
    Lobby::DayBegan.Add(this, [this] { // the new day's sign-in counts for missions
        // A closed popup can skip this, as OnShown updates it anyway.
        if (IsActive())
            UpdateUi();
    });
}

void MissionPopup::OnShown()
{
    UpdateUi();
    list->SetVertical(1);
}

Quests::Quest& MissionPopup::Missions() const
{
    return *QuestData::info().GetQuest(qSort());
}

void MissionPopup::UpdateUi()
{
    const auto claim = [this](UiMissionElement& row) {
        // The mission is read from the row at the tap, since a row may show another one after an
        // update.
        Run(Claim(API::GetQuestElementReward(qSort(), row.questType), {row.questType}), Alive);
    };
    const auto move = [this](PageType page, int tab) { OnMove(page, tab); };
    const Quests::Quest& missions = MissionRows::Show(listElements, qSort(), claim, move, LatestFirst());
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
    if (uiTimeFlow) {
        const TimeSpan left = missions.GetLeftTime(ServerClock::Now());
        uiTimeFlow->object->SetActive(left > TimeSpan());
        uiTimeFlow->ShowLeft(left, [this] { UpdateUi(); });
    }
}

void MissionPopup::OnMove(PageType page, int tab)
{
    MissionRows::Move(page, tab);
}

void MissionPopup::OnClick_GetAllReward()
{
    std::vector<QuestType> missions = QuestHelper::GetChartQuests(qSort());
    // Collected before the request is sent: once the answer has brought new data, these missions
    // no longer count as claimable and OnClaimed couldn't be told of them.
    std::erase_if(missions, [this](QuestType type) { return !Missions().IsAbleToGet(type); });
    Run(Claim(API::GetQuestAllReward(qSort()), std::move(missions)), Alive);
}

Task<> MissionPopup::Claim(Task<ApiCallBack> action, std::vector<QuestType> missions)
{
    const bool isDone = co_await Ask::ForRewards(std::move(action));
    if (isDone)
        OnClaimed(missions);
    // Runs after a failure too, so the list always shows the data as it stands.
    UpdateUi();
}
