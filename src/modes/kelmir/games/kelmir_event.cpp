#include "modes/kelmir/games/kelmir_event.h"

#include "battle/game/game_manager.h"
#include "battle/heroes/hero.h"
#include "battle/roster/unit_manager.h"
#include "core/local/local_saving.h"

bool Kelmir_Event::IsAuto()
{
    return GameManager::outData()._autoPack && LocalSaving::GetOption().autoKelmir;
}

void Kelmir_Event::WalkTo(Vec2 place)
{
    if (Hero* hero = UnitManager::GetHero(); hero && IsAuto())
        hero->CalculatePath(place);
}
