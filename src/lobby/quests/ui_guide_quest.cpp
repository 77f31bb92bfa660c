/*
 * Shows the current guide mission, claims its reward and reports deeds that count towards it.
 * Static methods let other screens ask which mission is current and report it without having the
 * strip at hand. UpdateUi draws the mission, and may itself report one through CountWorn.
 */
#include "lobby/quests/ui_guide_quest.h"

#include "core/local/local_saving.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/page_manager.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "session/api/event_actions.h"

const AtStart uiGuideQuest{[] { Types::Add<UiGuideQuest>(); }};

namespace {

// A free function that holds no widget, so the static AchieveSilent can use it and the report
// doesn't depend on the strip.
Task<> Report(MissionType mission)
{
    std::map<MissionType, int> achieved{{mission, 1}};
    const ApiCallBack done = co_await API::AchieveMission(std::move(achieved));
    API::TellFailure(done);
}

} // namespace

void UiGuideQuest::Describe(TypeBuilder<UiGuideQuest>& type)
{
    FIELDS(type, uiElement);
    OPTIONAL_FIELDS(type, marker);
}

bool UiGuideQuest::IsGuideQuestNow(MissionType missionType)
{
    // Find is used because the current id may have no row, as when no guide mission is left; the
    // answer is then false.
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Quest).Find(QuestData::info().g_m.parserID);
    return row && row->Int("Mission") == static_cast<int>(missionType);
}

void UiGuideQuest::AchieveSilent(MissionType missionType)
{
    // A deed that isn't the current mission is dropped here without a request.
    if (IsGuideQuestNow(missionType))
        Report(missionType);
}

void UiGuideQuest::OnCreated()
{
    if (marker)
        marker->SetActive(QuestData::info().p > 0);
}

void UiGuideQuest::UpdateUi()
{
    Quests::GuideMission& guide = QuestData::info().g_m;
    const bool isShown = Quests::Quest::HasQuestChart(guide.parserID);
    object->SetActive(isShown);
    // Must come before SetUi, which needs a chart row for the mission.
    if (!isShown)
        return;
    uiElement->SetUi(guide, guide.GetElement(guide.parserID));
    CountWorn();
    uiElement->SetCallBack([this](UiMissionElement& row) { Run(Claim(row.questType), Alive); }, PageManager::GoTo);
}

// A player who already wears something needn't put it on again for the mission.
void UiGuideQuest::CountWorn()
{
    const bool isTold = isWornCounted || !IsGuideQuestNow(Act::EquipItem);
    if (isTold || QuestData::info().g_m.GetElement(QuestData::info().g_m.parserID).c > 0)
        return;
    if (ItemHelper::GetEquippedItems(LocalSaving::GetEquipped()).empty())
        return;
    // Set before the report is sent: UpdateUi may run again before the answer arrives and would
    // otherwise report the same thing twice.
    isWornCounted = true;
    AchieveSilent(Act::EquipItem);
}

Task<> UiGuideQuest::Claim(QuestType mission)
{
    const bool isDone = co_await Ask::ForRewards(API::GetQuestElementReward(qSort, mission));
    // After a failure the strip stays as it was, with the reward still to be claimed.
    if (isDone)
        UpdateUi();
}
