#pragma once

#include "service/actions/action.h"

// What the running week would pay the player if it ended now; nothing without a place.
std::vector<Reward> GetRunningWeekRewards(Player& player);

// The board follows what he spends: his game, which says how he looks there, comes at most once a minute and never out
// of a battle, and he may be gone before the next time.
void FollowWeeklySpending(Player& player);
