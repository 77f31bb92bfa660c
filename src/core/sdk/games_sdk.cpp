/*
 * A games service in memory, whose tasks wait one frame and then change the maps of progress and
 * scores. Only Activate throws; a failed sign-in is told by its status.
 */
#include "core/sdk/games_sdk.h"

#include "engine/device/log.h"

#include <stdexcept>

std::unique_ptr<GamesSdk> Sdk::games = std::make_unique<LocalGames>();

void LocalGames::Activate(bool)
{
    if (activationFails)
        throw std::runtime_error("not available");
}

Task<std::string> LocalGames::SignIn(bool)
{
    co_await NextFrame();
    isAuthenticated = !signInFails;
    co_return isAuthenticated ? "Success" : "Canceled";
}

Task<bool> LocalGames::ReportProgress(std::string achievementId, double percent)
{
    co_await NextFrame();
    progress[achievementId] = percent;
    co_return true;
}

Task<bool> LocalGames::Increment(std::string achievementId, int steps)
{
    co_await NextFrame();
    // Adds to the old value, where ReportProgress replaces it; an unknown achievement starts at 0.
    progress[achievementId] += steps;
    co_return true;
}

Task<bool> LocalGames::ReportScore(std::string leaderboardId, int64_t score)
{
    co_await NextFrame();
    // Keeps the best: 250 after 300 leaves 300.
    scores[leaderboardId] = std::max(scores[leaderboardId], score);
    co_return true;
}

void LocalGames::ShowAchievements()
{
    Log::Info("[Games] {} achievements", progress.size());
}

void LocalGames::ShowLeaderboard(const std::string& leaderboardId)
{
    Log::Info("[Games] {}: {}", leaderboardId, scores[leaderboardId]);
}
