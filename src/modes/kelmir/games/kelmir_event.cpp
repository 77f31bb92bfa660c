/*
 * Keeps the spot where the hero should walk in automatic play; a spot set by StayHere holds
 * against WalkTo until NextChoice.
 */
#include "modes/kelmir/games/kelmir_event.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/local/local_saving.h"

bool Kelmir_Event::IsAuto()
{
    return GameManager::outData()._autoPack && LocalSaving::GetOption().autoKelmir;
}

std::optional<Vec2> Kelmir_Event::GetErrand() const
{
    // The errand is kept while automatic play is off, and counts again once it is on.
    return IsAuto() ? errand : std::nullopt;
}

void Kelmir_Event::StayHere()
{
    errand = UnitManager::GetHeroPosition();
    isLed = true;
}

void Kelmir_Event::WalkTo(Vec2 place)
{
    if (!isLed)
        errand = place;
}
