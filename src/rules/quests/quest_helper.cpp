#include "rules/quests/quest_helper.h"

#include "rules/charts/chart_manager.h"

namespace {

template <class Id>
std::vector<Id> Rows(Chart chart, std::string_view column, int value)
{
    std::vector<Id> ids;
    for (const ChartRow& row : ChartManager::GetChart(chart))
        if (row.Int(column) == value)
            ids.push_back(static_cast<Id>(row.id));
    return ids;
}

} // namespace

std::vector<QuestType> QuestHelper::GetMissionQuest(MissionType mission)
{
    return Rows<QuestType>(Chart::Chart_Quest, "Mission", static_cast<int>(mission));
}

std::vector<int> QuestHelper::GetPassIds(PassKind passKind)
{
    return Rows<int>(Chart::Chart_Pass, "Type", static_cast<int>(passKind));
}
