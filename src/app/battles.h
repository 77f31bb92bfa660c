// One battle after another on the same map, with the loadout of assets/settings/Data.json.
#pragma once

#include <cstdint>

// Without a player the hero and the offers play by themselves, and the first battle's end ends the program.
void StartBattles(int map, uint32_t seed, bool withoutPlayer);
// One line of JSON about the battle on standard output.
void PrintBattle();
