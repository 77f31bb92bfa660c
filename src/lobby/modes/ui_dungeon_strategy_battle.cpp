/*
 * Takes the player into the arena map or its ranking. Both entry buttons go through Enter and
 * differ only in the level they pass, so a barred hero is stopped at one place; the ranking skips
 * that check.
 */
#include "lobby/modes/ui_dungeon_strategy_battle.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/page_manager.h"
#include "lobby/modes/battle_entry.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart uiDungeonStrategyBattle{[] { Types::Add<UiDungeon_Strategy_Battle>(); }};

void UiDungeon_Strategy_Battle::Describe(TypeBuilder<UiDungeon_Strategy_Battle>& type)
{
    FIELDS(type, oLock, tLock);
    OPERATIONS(type, OnClick_ToArena, OnClick_ToSave, OnClick_ToRank);
}

void UiDungeon_Strategy_Battle::OnEnabled()
{
    BattleEntry::ShowLock(MapType::Arena, *oLock, *tLock);
}

// Does more than answer: for a barred hero it also opens a question whose callback leads to the
// hero selection. Enter then gives up, so the player has to press the button again after choosing
// another hero.
bool UiDungeon_Strategy_Battle::CheckIsBanned()
{
    const bool isBanned = PageManager::heroType() == UnitType::Hero_201;
    if (isBanned)
        Popup_Common::Ask(Format(Lan::Get("Str_Arena_BanText"), UnitHelper::GetUnitName(UnitType::Hero_201)) + "\n" +
                              Lan::Get("Str_Arena_OtherHero"),
                          [] { PopUpManager::ShowPopUp(PopUpState::Popup_SelectHero); });
    return isBanned;
}

void UiDungeon_Strategy_Battle::Enter(int level)
{
    if (!CheckIsBanned())
        BattleEntry::Start(MapHelper::GetMapID(MapType::Arena), level);
}

void UiDungeon_Strategy_Battle::OnClick_ToRank()
{
    BattleEntry::ShowRank(RankType::Rank_Arena);
}
