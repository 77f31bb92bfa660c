#include "battle/battle.h"
#include "battle/monsters/bosses.h"

void RegisterMonsters()
{
    Types::Add<Monster>("Monster");
    RegisterBeamingBosses();
    RegisterJumpingBosses();
    RegisterShootingBosses();
}
