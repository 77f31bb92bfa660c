// The weekly ranking of spending: what the player has spent goes to the board by itself, at most once a minute and
// never out of a battle.
#pragma once

#include "engine/time/task.h"

#include <cstdint>

namespace API {

void NotifyWeeklyRankScoreChanged(int64_t previousScore); // after an action
// `force` sends without regard to the last time. True when the board knows the score or will hear of it.
Task<bool> TrySubmitWeeklyRankScore(bool force);
Task<bool> TrySubmitPendingWeeklyRankScore(); // what a battle held back

bool IsGuest();
bool IsWeeklyRankGuestBlocked();

} // namespace API
