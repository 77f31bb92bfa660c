/*
 * Calls the registration function of each battle folder in turn, so that one call makes their
 * types known to templates.
 */
#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterCamera();
    RegisterEffects();
    RegisterFighters();
    RegisterHeroes();
    RegisterHud();
    RegisterKelmir();
    RegisterMaps();
    RegisterMergeLineUnits();
    RegisterMonsters();
    RegisterProjectiles();
    RegisterRoster();
    RegisterRecording();
    RegisterSession();
    RegisterUnits();
}
