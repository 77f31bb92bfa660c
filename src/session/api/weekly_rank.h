// The weekly ranking of spending: what the player has spent goes to the board by itself, at most once a minute and
// never out of a battle. Places are paid for four weeks after the ranking has ended.
#pragma once

#include "rules/shared/rank_data.h"
#include "rules/shared/replies.h"
#include "session/api/api.h"

namespace API {

void NotifyWeeklyRankScoreChanged(int64_t previousScore); // after an action
// `force` sends without regard to the last time. True when the board knows the score or will hear of it.
Task<bool> TrySubmitWeeklyRankScore(bool force);
Task<bool> TrySubmitPendingWeeklyRankScore(); // a score that waited for the end of a battle

RankData GetWeeklyRankEntry(); // what the board shows of the player

inline Task<std::optional<Shared::LeaderboardResult>> GetWeeklyRank()
{
    return RunFor<Shared::LeaderboardResult>("getweeklyrank");
}

struct WeeklyRankRewardPreview
{
    std::string seasonId;
    int rank = 0;
    std::vector<Reward> rewards;
    RECORD(seasonId, rank, rewards);
};
// What the oldest week pays that he can still claim. Without rewards when there is nothing to claim; none when the
// service couldn't be asked.
Task<std::optional<WeeklyRankRewardPreview>> GetWeeklyRankRewardPreview();
inline constexpr Operation<std::string, Chosen> ClaimWeeklyRankReward{"claimweeklyrankreward", "seasonId", "rewards"};
inline constexpr Operation<int, Chosen> WeeklyRankShopBuy{"weeklyrankshopbuy", "id", "rewards"};

// Reads the prizes that a leaderboard lists: "type/id/e/e2/e3" and a count each. Unreadable ones are left out.
std::vector<Reward> ToWeeklyRankRewards(const std::vector<Shared::Item>& items);

bool IsGuest();
bool IsWeeklyRankGuestBlocked();

} // namespace API
