#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterFighters();
    RegisterHeroes();
    RegisterMaps();
    RegisterProjectiles();
    RegisterRoster();
    RegisterRecording();
    RegisterSession();
}
