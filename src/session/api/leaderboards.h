// Leaderboards of the ranked maps. Each ranking has a board for each tier. A player has one row in the ranking's table,
// which puts him on the board of his tier.
//
// A guest enters no board's top ten: his record waits on this device until he has an account
// (core/local/pending_ranks.h).
#pragma once

#include "engine/time/task.h"
#include "rules/quests/quest_types.h"
#include "rules/shared/boards.h"
#include "rules/shared/rank_data.h"

#include <optional>
#include <string>
#include <vector>

namespace API {

using RankEntry = Shared::BoardEntry; // `extraData` is the JSON of a RankData::Lite
using RankReward = Shared::BoardReward;

std::string GetTableName(RankType ranking, RankTier tier); // the board's id

// From `start` up to `end`, and after them the player's own entry, when he isn't among them. None when the board can't
// be read.
Task<std::optional<std::vector<RankEntry>>> GetRank(RankType ranking, RankTier tier, int start, int end);
Task<std::vector<RankEntry>> GetMyRank(RankType ranking, RankTier tier); // one, or none without an entry
Task<int64_t> GetTop10MinScore(RankType ranking, RankTier tier);         // 0 while fewer than ten are on the board
Task<std::optional<std::vector<RankReward>>> GetRankReward(RankType ranking);

bool IsValidRankScore(RankType ranking, int64_t score);
bool IsValidRankData(RankType ranking, const RankData& data);

// Gives the backend's status: 204 when the record was taken, 428 while the board is being counted, below 0 when the
// record will never be taken.
Task<int> UpdateRank(RankType ranking, RankTier tier, RankData data);

Task<> UploadPendingRank(); // once a guest has an account

} // namespace API
