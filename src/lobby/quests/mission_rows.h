// Lists of missions, for whoever shows one.
#pragma once

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/quests/ui_mission_element.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/acts.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"

namespace MissionRows {

// Closes all popups and goes where a mission leads.
inline void Move(PageType page, int tab)
{
    PopUpManager::HideAll();
    PageManager::GoTo(page, tab);
}

inline bool CanBeDone(QuestType quest)
{
    const auto mission = static_cast<MissionType>(ChartManager::GetDataInt(Chart::Chart_Quest, quest, "Mission"));
    if (mission == Act::BuyDailyGood)
        return Unlocks::IsOpen(TutoType::Shop_DailyShop);
    if (mission == Act::PlayMode)
        return Unlocks::IsStageClear(MapType::Rank_Infinity);
    return mission != Act::PlayMatch || Unlocks::IsStageClear(MapType::Multi);
}

// The missions of one sort that can be done by now: what can be claimed comes first, what is done last. All are in the
// order of their table, but for what can be claimed if its latest comes first, or else what is done: that is turned
// round.
template <class Row>
Quests::Quest& Show(std::vector<Ref<Row>>& rows, QuestSort sort, const UiMissionElement::Clicked& claim,
                    const UiMissionElement::Move& move = Move, bool latestFirst = false)
{
    Quests::Quest& missions = *QuestData::info().GetQuest(sort);
    missions.CheckTimer(ServerClock::Now());
    std::vector<QuestType> open = QuestHelper::GetChartQuests(sort);
    std::erase_if(open, [](QuestType type) { return !CanBeDone(type); });
    const auto others = std::ranges::stable_partition(open, [&](QuestType type) { return missions.IsAbleToGet(type); });
    const auto done = std::ranges::stable_partition(others, [&](QuestType type) { return !missions.IsComplete(type); });
    std::ranges::reverse(latestFirst ? std::ranges::subrange(open.begin(), others.begin()) : done);
    ShowRows(rows, open, [&](Row& row, QuestType type) {
        row.SetUi(missions, missions.GetElement(type));
        row.SetCallBack(claim, move);
    });
    return missions;
}

} // namespace MissionRows
