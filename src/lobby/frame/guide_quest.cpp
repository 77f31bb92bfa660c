/*
 * Compares a mission with the player's present guide quest, and reports it to the service on a
 * match.
 */
#include "lobby/frame/guide_quest.h"

#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "session/api/event_actions.h"

bool GuideQuest::IsGuideQuestNow(MissionType mission)
{
    const ChartRow* row =
        ChartManager::GetChart(Chart::Chart_Quest).Find(static_cast<int>(QuestData::info().g_m.parserID));
    // Without a row in the chart there is no guide quest, and nothing matches.
    return row && row->Int("Mission") == static_cast<int>(mission);
}

void GuideQuest::AchieveSilent(MissionType mission)
{
    if (IsGuideQuestNow(mission))
        API::AchieveMission({{mission, 1}});
}
