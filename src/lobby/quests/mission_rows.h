// Lists of missions, for whoever shows one.
#pragma once

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "lobby/frame/page_manager.h"
#include "lobby/quests/ui_mission_element.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"

namespace MissionRows {

// Where a mission leads, out of all that is open.
inline void Move(PageType page, int tab)
{
    PopUpManager::HideAll();
    PageManager::GoTo(page, tab);
}

// The missions of one sort, as they are now, in the order of their table.
template <class Row>
Quests::Quest& Show(std::vector<Ref<Row>>& rows, QuestSort sort, const UiMissionElement::Clicked& claim,
                    const UiMissionElement::Move& move = Move)
{
    Quests::Quest& missions = *QuestData::info().GetQuest(sort);
    missions.CheckTimer(ServerClock::Now());
    ShowRows(rows, QuestHelper::GetChartQuests(sort), [&](Row& row, QuestType type) {
        row.SetUi(missions, missions.GetElement(type));
        row.SetCallBack(claim, move);
        row.object->SetAsLast();
    });
    return missions;
}

// What can be claimed comes first, what is done last.
void Arrange(std::ranges::range auto&& rows)
{
    for (const auto& row : rows)
        if (row->IsGetAble())
            row->object->SetSiblingIndex(0);
        else if (row->IsComplete())
            row->object->SetAsLast();
}

} // namespace MissionRows
