#pragma once

#include "service/actions/action.h"

// What the running week would pay the player if it ended now; nothing without a place.
std::vector<Reward> GetRunningWeekRewards(Player& player);
