#include "battle/battle.h"
#include "battle/maps/kelmir_rank_infinity.h"
#include "battle/maps/map_manager.h"
#include "battle/maps/map_marketing.h"
#include "battle/maps/map_normal.h"
#include "battle/maps/map_pieces.h"
#include "battle/maps/pool_manager.h"
#include "battle/modes/arena.h"
#include "battle/modes/defense.h"
#include "battle/modes/defense_placer.h"
#include "battle/modes/ghosts.h"
#include "battle/modes/object_r6.h"
#include "battle/modes/swamp.h"
#include "battle/modes/strategy.h"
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

void RegisterMaps()
{
    Types::Add<MapManager>("MapManager");
    Types::Add<Map>("Map");
    Types::Add<Map_Normal>("Map_Normal");
    Types::Add<Map_Marketing>("Map_Marketing");
    Types::Add<Kelmir_Rank_Infinity>("Kelmir_Rank_Infinity");
    Types::Add<Kelmir_Arena>("Kelmir_Arena");
    Types::Add<ArenaGround>("ArenaGround");
    Types::Add<Map_Strategy>("Map_Strategy");
    Types::Add<Map_Defense>("Map_Defense");
    Types::Add<DefensePlacer>("DefensePlacer");
    Types::Add<Map_AlligatorSwamp>("Map_AlligatorSwamp");
    Types::Add<Map_GhostSlime>("Map_GhostSlime");
    Types::Add<Object_R6>("Object_R6");
    Types::Add<Kelmir_Strategy>("Kelmir_Strategy");
    Types::Add<AlphaWithHero>("AlphaWithHero");
    Types::Add<Gate>("Gate");
    Types::Add<Map_Phase>("Map_Phase");
    Types::Add<Map_Wave>("Map_Wave");
    Types::Add<PoolManager>("PoolManager");
    Types::Add<TutoManager>("TutoManager");
    Types::Add<Popup_ComicTuto>("Popup_ComicTuto");
    Types::Add<Popup_Talk_Tuto>("Popup_Talk_Tuto");
    Types::Add<Popup_Tuto>("Popup_Tuto");

    Types::Add<WaveManager>("WaveManager");
    Types::Add<WaveManager_Normal>("WaveManager_Normal");
    Types::Add<WaveManager_Kelmir>("WaveManager_Kelmir");
    Types::Add<WaveManager_Multi>("WaveManager_Multi");
    Types::Add<WaveManager_GuildDungeon>("WaveManager_GuildDungeon");
    Types::Add<WaveManager_Infinity>("WaveManager_Infinity");
    Types::Add<WaweManager_Jelly>("WaweManager_Jelly");
    Types::Add<WaweManager_Pigeon>("WaweManager_Pigeon");
    Types::Add<WaweManager_Tarkov>("WaweManager_Tarkov");
    Types::Add<WaveManager_Strategy>("WaveManager_Strategy");

    Types::Add<MapObjManager>("MapObjManager");
    Types::Add<MapDropObj>("MapDropObj");
    Types::Add<MapDropObj_Duration>("MapDropObj_Duration");
    Types::Add<MapObj_RandUnit>("MapObj_RandUnit");
    Types::Add<MapObj_RandItem>("MapObj_RandItem");
    Types::Add<MapObj_RandKelmir>("MapObj_RandKelmir");
    Types::Add<Object_Box_Item>("Object_Box_Item");
    Types::Add<OakBarrel>("OakBarrel");
    Types::Add<Ef_Hero_314_Web>("Ef_Hero_314_Web");
    Types::Add<Object_Nexus>("Object_Nexus");
    Types::Add<Object_Wall>("Object_Wall");
    Types::Add<RouteWay>("RouteWay");
    Types::Add<RouteWay_Spr>("RouteWay_Spr");
}
