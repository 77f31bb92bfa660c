// The games service as the game uses it: signing in, achievements of quests, the ranking of cleared stages. Nothing
// here is fatal: what fails is logged and answered with false. Every step leaves a line in the log, area "PlayGames".
//
// The settings asset "PlayGames" holds the ids that the service knows.
#pragma once

#include "engine/time/task.h"

#include <string>

class PlayGamesManager
{
public:
    static bool IsAuthenticated();

    static Task<bool> Authenticate();         // without asking the player
    static Task<bool> ManuallyAuthenticate(); // may ask him

    static Task<bool> UnlockAchievement(int questType); // some quests have one
    static Task<bool> UnlockAchievement(std::string achievementId);
    static Task<bool> IncrementAchievement(std::string achievementId, int steps);
    static Task<bool> SubmitStageClearScore(int64_t score);
    static Task<bool> SubmitScore(std::string leaderboardId, int64_t score); // signs in first when that is needed

    // The service's own screens. The player is asked to sign in first.
    static Task<> ShowAchievementsUI();
    static Task<> ShowStageClearLeaderboardUI();
    static Task<> ShowLeaderboardUI(std::string leaderboardId);
};
