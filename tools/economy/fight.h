// Real battles with what the player has built up. The hero fights by himself, and offers are taken automatically.
#pragma once

#include "battle/game/battle_meter.h"
#include "rules/save/server_data.h"

void PrepareFights();

struct Fought
{
    GameResult result;
    BattleFeel feel;
};

// None for a battle that doesn't end.
std::optional<Fought> Fight(ServerData& save, UserEquipped& equipped, int mapId);
