#pragma once

#include "service/actions/action.h"

// What the running week would pay the player if it ended now; nothing without a place.
std::vector<Reward> GetRunningWeekRewards(Player& player);

// Brings the player's score on the board up to date with what he has spent. His game submits it, too, but at most once
// a minute and never during a battle, and he may quit before the next time.
void FollowWeeklySpending(Player& player);
