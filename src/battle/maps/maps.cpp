/*
 * Hands the types of maps, modes, tutorials, wave managers and objects on the field to Types::Add
 * at program start. It is plain registration in three groups, without state or logic of its own.
 */
#include "battle/maps/map_manager.h"
#include "battle/maps/map_marketing.h"
#include "battle/maps/map_normal.h"
#include "battle/maps/map_pieces.h"
#include "battle/maps/pool_manager.h"
#include "battle/modes/arena.h"
#include "battle/modes/defense.h"
#include "battle/modes/defense_placer.h"
#include "battle/modes/ghosts.h"
#include "battle/modes/kelmir_rank_infinity.h"
#include "battle/modes/object_r6.h"
#include "battle/modes/strategy.h"
#include "battle/modes/swamp.h"
#include "battle/objects/hero_314_web.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/objects/object_nexus.h"
#include "battle/objects/object_wall.h"
#include "battle/objects/route_way.h"
#include "battle/objects/route_way_spr.h"
#include "battle/tutorials/tuto_manager.h"
#include "battle/tutorials/tuto_popups.h"
#include "battle/waves/wave_managers.h"

// The language doesn't fix the order in which constants of different source files are set up, so
// nothing in here may count on the registrations of another file.
const AtStart maps{[] {
    Types::Add<MapManager, Map, Map_Normal, Map_Marketing, Kelmir_Rank_Infinity, Kelmir_Arena, ArenaGround,
               Map_Strategy, Map_Defense, DefensePlacer, Map_AlligatorSwamp, Map_GhostSlime, Object_R6, Kelmir_Strategy,
               AlphaWithHero, Gate, Map_Phase, Map_Wave, PoolManager, TutoManager, Popup_ComicTuto, Popup_Talk_Tuto,
               Popup_Tuto>();

    // Three of these classes are spelled with Wawe, and the list has to follow their declarations.
    Types::Add<WaveManager, WaveManager_Normal, WaveManager_Kelmir, WaveManager_Multi, WaveManager_GuildDungeon,
               WaveManager_Infinity, WaweManager_Jelly, WaweManager_Pigeon, WaweManager_Tarkov, WaveManager_Strategy>();

    // MapDropObj stands here beside the kinds that name it as their base in Describe.
    Types::Add<MapObjManager, MapDropObj, MapDropObj_Duration, MapObj_RandUnit, MapObj_RandItem, MapObj_RandKelmir,
               Object_Box_Item, OakBarrel, Ef_Hero_314_Web, Object_Nexus, Object_Wall, RouteWay, RouteWay_Spr>();
}};
