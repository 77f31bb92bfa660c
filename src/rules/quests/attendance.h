#pragma once

#include "rules/shop/reward.h"

#include <vector>

// For looking in on a day, on one of the two tracks: at most seven, then it begins anew.
std::vector<Reward> GetAttendanceGifts(int track);
