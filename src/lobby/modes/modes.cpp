#include "engine/templates/type.h"
#include "lobby/lobby_types.h"
#include "lobby/modes/level_panels.h"
#include "lobby/modes/needs_popup.h"
#include "lobby/modes/popup_dungeon.h"
#include "lobby/modes/rank_cards.h"
#include "lobby/modes/ui_dungeon_multi.h"
#include "lobby/modes/ui_dungeon_normal.h"
#include "lobby/modes/ui_dungeon_strategy_battle.h"

void RegisterModes()
{
    Types::Add<NeedsPopup>("NeedsPopup");
    Types::Add<Popup_Dungeon>("Popup_Dungeon");
    Types::Add<UiDungeon_Normal>("UiDungeon_Normal");
    Types::Add<UiDungeon_Rank>("UiDungeon_Rank");
    Types::Add<UiDungeon_Strategy>("UiDungeon_Strategy");
    Types::Add<UiDungeon_Strategy_Battle>("UiDungeon_Strategy_Battle");
    Types::Add<UiDungeon_Special>("UiDungeon_Special");
    Types::Add<UiDungeon_Multi>("UiDungeon_Multi");
    RegisterRankCards();
}
