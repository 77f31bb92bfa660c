#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterFighters();
    RegisterHeroes();
    RegisterMaps();
    RegisterMergeLineUnits();
    RegisterMonsters();
    RegisterProjectiles();
    RegisterRoster();
    RegisterRecording();
    RegisterSession();
    RegisterUnits();
}
