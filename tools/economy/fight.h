// Real battles with what the player has built up; hero and offers play by themselves.
#pragma once

#include "battle/session/game_manager.h"
#include "rules/save/server_data.h"

void PrepareFights();

struct Fought
{
    GameResult result;
    EndResult end{};
    int levels = 0;               // that the hero has gained
    float monsters = 0, calm = 0; // see BattleMeter
};

// None for a battle that finds no end.
std::optional<Fought> Fight(ServerData& save, UserEquipped& equipped, int mapId);
