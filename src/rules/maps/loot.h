// What lies in a barrel, in percent. Battles draw it, and the service judges by it how much a player may have found.
#pragma once

#include "rules/maps/map_types.h"

namespace Loot {

constexpr float kGold = 37, kDia = 8, kItem = 6, kExp = 40.5f, kPotion = 8, kBox = 0.5f;
constexpr int kGoldPiece = 50;

// Items that are better than what lies around on the map: so many percent of a mode's prizes by so many grades, and all
// in the boxes of red rooms.
struct Better
{
    int chance = 0;
    int grades = 0;
};
constexpr Better GetBetterPrizes(MapType mode)
{
    return mode == MapType::Strategy ? Better{20, 1} : mode == MapType::Tarkov ? Better{33, 2} : Better{};
}
constexpr int kBoxGrades = 1;

} // namespace Loot
