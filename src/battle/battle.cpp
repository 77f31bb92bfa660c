#include "battle/battle.h"

void RegisterBattleTypes()
{
    RegisterMaps();
}
