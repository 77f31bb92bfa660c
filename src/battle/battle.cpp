#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterMaps();
    RegisterProjectiles();
    RegisterRecording();
}
