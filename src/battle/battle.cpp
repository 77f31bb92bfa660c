#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterFighters();
    RegisterMaps();
    RegisterProjectiles();
    RegisterRoster();
    RegisterRecording();
    RegisterSession();
}
