// Line-ups of the arena: where a side has placed its units and its hero, as they are saved and laid out again.
#pragma once

#include "engine/math/vec2.h"
#include "field/records/team.h"
#include "rules/save/map_data.h"

class BattleEntity;

namespace ArenaLineUp {

Vec2 PlaceOf(const ArenaData::Unit& unit);
int GetPoints();                    // what the player's units on the field add up to
ArenaData Read(BattleEntity& hero); // the player's side as it stands

// Puts cards that wait, in their order, on the places of the line-up's units; places without such a card stay free.
void Place(Team team, const ArenaData& lineUp);
void PlaceOpponent(const ArenaData& lineUp); // in place of the one before, with new cards, also for his hero

} // namespace ArenaLineUp
