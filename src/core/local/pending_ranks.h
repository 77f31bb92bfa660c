// Leaderboard records that wait on the device, a guest's until he has an account, and others that could not be sent:
// the best one of the week for each board and player.
#pragma once

#include "rules/shared/rank_data.h"

#include <string_view>
#include <vector>

namespace PendingRanks {

bool Store(RankDataSave record); // of the player that it names; false when a better one waits
std::vector<RankDataSave> Of(std::string_view userId);
void Delete(std::string_view userId, RankType board);

} // namespace PendingRanks
