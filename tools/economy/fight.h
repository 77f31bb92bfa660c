// Real battles with what the player has built up; hero and offers play by themselves.
#pragma once

#include "rules/save/game_result.h"
#include "rules/save/server_data.h"

void PrepareFights();

// None for a battle that finds no end.
std::optional<GameResult> Fight(ServerData& save, UserEquipped& equipped, int mapId);
