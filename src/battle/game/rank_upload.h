// RankUpload: sends a record to its leaderboard and tells the player when that fails. Without an account, as in a
// battle that the command line began, nothing is sent.
#pragma once

#include "engine/time/task.h"
#include "rules/shared/rank_data.h"

#include <functional>

struct GameResult;

namespace RankUpload {

// The backend's status: 204 when the record was taken, 428 while the board is being counted; below 0 it never will be.
using Board = std::function<Task<int>(RankType board, RankTier tier, RankData data)>;
void SetBoard(Board board); // for tests: in the place of API::UpdateRank

// After a battle: a new best goes to the map's board; one of a guest for the top ten waits until he has an account.
void Submit(const GameResult& result);
void Keep(const GameResult& result); // during a battle, in case it is cut off

Task<> UpdateRank(RankType board, RankTier tier, RankData data, std::function<void()> onSuccess = {});

} // namespace RankUpload
