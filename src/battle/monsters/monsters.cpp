#include "battle/monsters/monsters.h"

#include "battle/battle.h"
#include "battle/monsters/monster_ways.h"

void RegisterMonsters()
{
    Types::Add<Monster>("Monster");
    Types::Add<Monster_Fly>("Monster_Fly");
    Types::Add<Monster_Range>("Monster_Range");
    RegisterBeamingBosses();
    RegisterJumpingBosses();
    RegisterShootingBosses();
    RegisterJellyMonsters();
    RegisterPigeonMonsters();
    RegisterSwampMonsters();
    RegisterGhostMonsters();
    RegisterEnemyObjects();
    RegisterObjectMonsters();
    RegisterRedRoomTokens();
}
