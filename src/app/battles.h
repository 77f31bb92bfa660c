// One battle after another on the same map, with the loadout of assets/settings/Data.json.
#pragma once

#include "app/thumb.h"
#include "rules/save/user_option.h"

#include <cstdint>
#include <functional>

enum class PopUpState : int32_t;

// Whatever decides, besides the player's input, how the battles go.
struct BattleSetting
{
    int map = 0;
    uint32_t seed = 0;
    // Offers are taken automatically, the thumb leads the hero, and the program ends with the first battle.
    bool withoutPlayer = false;
    Thumb thumb{};
    UserOption option;
    int hero = 0, skin = 0; // without a hero the one of Data.json fights
    int fighterLevel = 0;   // of the hero and all units; 0 leaves what Data.json says
    int level = 1;          // of a map that has several
    int event = 0;          // that happens in the first room of a run; 0 leaves it to chance
    RECORD(map, seed, withoutPlayer, thumb, option, hero, skin, fighterLevel, level, event);
};

void StartBattles(const BattleSetting& setting);
// From now on, battles that the game itself begins are played without a player; `then` is called after each.
void PlayByItself(Thumb thumb, std::function<void()> then);
// Opens a popup, filled as its caller would fill it. Throws when it has no template.
void OpenExample(PopUpState popup);
// The same after a few seconds of the battle.
void OpenPopup(PopUpState popup);
// One line of JSON about the battle on standard output.
void PrintBattle();
