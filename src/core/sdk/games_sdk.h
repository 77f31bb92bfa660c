// The platform's games service: sign-in, achievements, leaderboards and its own screens for them. The program chooses
// one at its start; until it does, a local one stands in, which signs anybody in and keeps the values in memory.
#pragma once

#include "engine/time/task.h"

#include <map>
#include <memory>
#include <string>

// Tasks answer once, in a later frame. Any call may throw what went wrong.
class GamesSdk
{
public:
    virtual ~GamesSdk() = default;

    virtual bool IsConfigured() = 0; // has an application id
    virtual void Activate(bool writesDebugLog) = 0;
    virtual bool IsAuthenticated() = 0;
    virtual Task<std::string> SignIn(bool mayAsk) = 0; // the status: "Success" or what hindered it
    virtual Task<bool> ReportProgress(std::string achievementId, double percent) = 0;
    virtual Task<bool> Increment(std::string achievementId, int steps) = 0;
    virtual Task<bool> ReportScore(std::string leaderboardId, int64_t score) = 0;
    virtual void ShowAchievements() = 0;
    virtual void ShowLeaderboard(const std::string& leaderboardId) = 0;
};

class LocalGames : public GamesSdk
{
public:
    // Tests tell it what goes wrong.
    bool activationFails = false;
    bool signInFails = false;

    std::map<std::string, double> progress; // by achievement
    std::map<std::string, int64_t> scores;  // by leaderboard

    bool IsConfigured() override { return true; }
    void Activate(bool writesDebugLog) override;
    bool IsAuthenticated() override { return isAuthenticated; }
    Task<std::string> SignIn(bool mayAsk) override;
    Task<bool> ReportProgress(std::string achievementId, double percent) override;
    Task<bool> Increment(std::string achievementId, int steps) override;
    Task<bool> ReportScore(std::string leaderboardId, int64_t score) override;
    void ShowAchievements() override;
    void ShowLeaderboard(const std::string& leaderboardId) override;

private:
    bool isAuthenticated = false;
};

namespace Sdk {

extern std::unique_ptr<GamesSdk> games;

} // namespace Sdk
