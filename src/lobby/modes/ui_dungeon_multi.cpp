/*
 * Fills the tab of the two-player mode and answers its buttons. Show writes the cost and lets
 * ShowLock set `oLock`, and OnClick_Start goes by that lock without working it out again. Where
 * the other tabs call BattleEntry::Start, this one opens Popup_DungeonMulti.
 */
#include "lobby/modes/ui_dungeon_multi.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/templates/type_builder.h"
#include "lobby/modes/battle_entry.h"
#include "rules/text/lan.h"

const AtStart uiDungeonMulti{[] { Types::Add<UiDungeon_Multi>(); }};

void UiDungeon_Multi::Describe(TypeBuilder<UiDungeon_Multi>& type)
{
    FIELDS(type, tEnterCost, tLock, oLock);
    OPERATIONS(type, OnClick_Start, OnClick_Info, OnClick_Rank, OnClick_AvailableItem);
}

void UiDungeon_Multi::Show()
{
    tEnterCost->text = std::to_string(BattleEntry::GetTicket(MapHelper::GetMapID(MapType::Multi)));
    BattleEntry::ShowLock(MapType::Multi, *oLock, *tLock);
    // Comes last, so the tab appears with its cost and lock already set.
    ModePanel::Show();
}

void UiDungeon_Multi::OnClick_Start()
{
    if (!oLock->ActiveSelf())
        PopUpManager::ShowPopUp(PopUpState::Popup_DungeonMulti);
}

void UiDungeon_Multi::OnClick_Info()
{
    Popup_Info::Explain("Map_Multi", {"Coop_Explain_1", "Coop_Explain_2", "Coop_Explain_3"});
}

void UiDungeon_Multi::OnClick_Rank()
{
    BattleEntry::ShowRank(RankType::Rank_Multi);
}

void UiDungeon_Multi::OnClick_AvailableItem()
{
    BattleEntry::ShowItems(MapHelper::GetMapID(MapType::Multi));
}
