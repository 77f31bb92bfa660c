/*
 * Draws one mission with its text, progress, rewards and buttons, and passes taps on to its owner.
 * SetUi keeps the questType, and the taps rely on it later, so it has to run before them. The
 * functions given to SetCallBack decide what claiming and moving do.
 */
#include "lobby/quests/ui_mission_element.h"

#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/parts.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/acts.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart uiMissionElement{[] { Types::Add<UiMissionElement>(); }};

namespace {

const ChartRow& RowOf(QuestType type)
{
    return ChartManager::GetChart(Chart::Chart_Quest).Row(static_cast<int>(type));
}

// Missions to win a stage count by the map's number; players only know the stage's.
int ShownCount(MissionType mission, int count)
{
    if (mission != Act::ReachStage)
        return count;
    const MapHelper::Data* map = MapHelper::FindData(count);
    // A map numbered 57 whose Stage is 12 is shown as 12; a number without a map, such as a count
    // of 0 may be, is shown as 0.
    return map ? map->Stage : 0;
}

} // namespace

void UiMissionElement::Describe(TypeBuilder<UiMissionElement>& type)
{
    FIELDS(type, tExplain, tExp, uiRewards);
    OPTIONAL_FIELDS(type, gauge, oComplete, oBtnGet, oBtnMove);
    OPERATIONS(type, OnClick_GetReward, OnClick_Move);
}

void UiMissionElement::SetUi(Quests::Quest& quest, const Quests::QuestElement& element)
{
    questSort = quest.sort;
    questType = element.t;
    const ChartRow& row = RowOf(questType);
    const auto mission = static_cast<MissionType>(row.Int("Mission"));
    // Target and count both go through ShownCount, so that they are compared in the same unit.
    const int target = ShownCount(mission, quest.GetTargetValue(questType));
    // With 13 done of 10 the row shows 10/10 and a full gauge.
    const int count = std::min(ShownCount(mission, element.c), target); // some missions count beyond their target
    // The inner Format makes the key of the text, Quest_Ex_7 for mission 7, and the outer one puts
    // the target into that text.
    tExplain->text = Format(Lan::Get(Format("Quest_Ex_{0}", row.Int("Mission"))), target);
    tExp->text = MainUiHelper::SimplifyNumber(count) + "/" + MainUiHelper::SimplifyNumber(target);
    // A target of 0 counts as full and is never divided by.
    if (gauge)
        gauge->amount = target > 0 ? static_cast<float>(count) / static_cast<float>(target) : 1;

    const bool isComplete = element.g;
    // Asked of the quest and not worked out from the numbers above, which are changed for display.
    const bool isReached = quest.IsAbleToGet(questType);
    Show(oBtnGet, isReached);
    Show(oComplete, isComplete);
    // At most one of the three is shown for an unclaimed mission: get when it is reached, or else
    // move. A negative Move_Page means that it leads nowhere, so no button appears.
    Show(oBtnMove, !isComplete && !isReached && row.Int("Move_Page") >= 0);
    ShowRows(uiRewards, Quests::Quest::GetQuestRewards(questType), &UiRewardElement::SetReward);
}

void UiMissionElement::SetCallBack(Clicked clicked, Move move)
{
    onClicked = std::move(clicked);
    onMove = std::move(move);
}

void UiMissionElement::OnClick_GetReward()
{
    // The state is tested again at the tap, and a row without a callback ignores it.
    if (IsGetAble() && !IsComplete() && onClicked)
        onClicked(*this);
}

void UiMissionElement::OnClick_Move()
{
    // The destination is looked up at the tap, so it belongs to the mission the row shows now.
    const ChartRow& row = RowOf(questType);
    if (onMove)
        onMove(static_cast<PageType>(row.Int("Move_Page")), row.Int("Move_Sort"));
}
