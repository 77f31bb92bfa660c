// One battle after another on the same map, with the loadout of assets/settings/Data.json.
#pragma once

#include "core/popups/popup_state.h"

#include <cstdint>

// Without a player the hero and the offers play by themselves, and the first battle's end ends the program.
void StartBattles(int map, uint32_t seed, bool withoutPlayer);
// Plays a few seconds of the battle, then fills the screen with this popup.
void OpenPopup(PopUpState popup);
// One line of JSON about the battle on standard output.
void PrintBattle();
