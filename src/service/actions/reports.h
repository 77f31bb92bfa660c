// What the service believes of a battle. The client fights alone and reports; that counts only as far as the tables and
// the time that has passed allow it.
#pragma once

#include "rules/save/game_result.h"
#include "service/actions/action.h"

// A match has begun when both players were there, which used up their entries. Waiting for a partner is no battle.
bool HasBegun(const Player& player, int mapId);

// How long the running battle can have lasted by its own clock, which may run faster. The player is believed when the
// service's clock was set back meanwhile, and developers are, as they can call waves early.
int64_t GetMostSeconds(const Player& player);
int64_t GetMostSeconds(int mapId, double passed); // since its start

GameResult GetPlausible(Player& player, GameResult told);
int64_t GetHighestRecordYet(Player& player); // of the running battle
