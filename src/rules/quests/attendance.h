#pragma once

#include "rules/shop/reward.h"

#include <vector>

// Gifts for opening the game on a day, on one of the two tracks: one for each of seven days, which then begin anew.
std::vector<Reward> GetAttendanceGifts(int track);
