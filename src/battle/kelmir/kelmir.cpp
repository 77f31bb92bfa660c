/*
 * Hands the component types of the kelmir maps, their event games and their two-player parts to
 * Types::Add through a constant set up at program start, so no other function has to call this.
 */
#include "battle/kelmir/games/kelmir_event_1.h"
#include "battle/kelmir/games/kelmir_event_2.h"
#include "battle/kelmir/games/kelmir_event_3.h"
#include "battle/kelmir/games/map_kelmir_event.h"
#include "battle/kelmir/kelmir_infinity.h"
#include "battle/kelmir/kelmir_jelly.h"
#include "battle/kelmir/kelmir_pigeon.h"
#include "battle/kelmir/kelmir_tarkov.h"
#include "battle/kelmir/map_kelmir.h"
#include "battle/kelmir/popup_map.h"
#include "battle/kelmir/two_players/kelmir_guild_dungeon.h"
#include "battle/kelmir/two_players/kelmir_multi.h"
#include "battle/kelmir/two_players/pvp_manager.h"
#include "battle/kelmir/two_players/ui_chat_manager.h"
#include "battle/kelmir/two_players/ui_multi_player2_unit.h"
#include "battle/kelmir/ui_room_manager.h"

const AtStart kelmir{[] {
    Types::Add<Kelmir, Map_Kelmir, Kelmir_Complexity, Kelmir_Infinity, Kelmir_Jelly, Kelmir_Pigeon, Kelmir_Tarkov,
               Kelmir_Multi, Kelmir_GuildDungeon, PvPManager, UiChatManager, UiMultiPlayer2Unit>();

    // A new class of these families has to be added to one of the lists by hand, as nothing here
    // finds it by itself.
    Types::Add<Map_Kelmir_Event, Kelmir_Event_1, Event_1_Object, Kelmir_Event_2, Event_2_Object, Kelmir_Event_3,
               Event_3_Object, Event_3_Object_Ball>();

    Types::Add<UiRoom, UiRoomManager, Popup_Map, Bt_Map>();
}};
