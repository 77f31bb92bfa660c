/*
 * Adds the classes of the mode screens to Types in a single list, through a static AtStart object
 * that is given the call as a lambda.
 */
#include "engine/templates/type.h"
#include "lobby/modes/level_panels.h"
#include "lobby/modes/needs_popup.h"
#include "lobby/modes/popup_dungeon.h"
#include "lobby/modes/rank_cards.h"
#include "lobby/modes/ui_dungeon_multi.h"
#include "lobby/modes/ui_dungeon_normal.h"
#include "lobby/modes/ui_dungeon_strategy_battle.h"

const AtStart modes{[] {
    Types::Add<NeedsPopup, Popup_Dungeon, UiDungeon_Normal, UiDungeon_Rank, UiDungeon_Strategy,
               UiDungeon_Strategy_Battle, UiDungeon_Special, UiDungeon_Multi>();
}};
