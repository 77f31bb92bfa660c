#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterFighters();
    RegisterHeroes();
    RegisterMaps();
    RegisterMonsters();
    RegisterProjectiles();
    RegisterRoster();
    RegisterRecording();
    RegisterSession();
    RegisterUnits();
}
