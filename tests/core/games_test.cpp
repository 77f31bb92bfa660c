/*
 * Checks the play games calls against the local service, and the one-line summaries written for
 * diagnostics. Answer steps the loop until a call has had time to finish, and fails the test if no
 * answer came. The first test relies on its order, because sign-in happens once per process; the
 * second builds an account and a save by hand and compares the text.
 */
#include "core/account/account.h"
#include "core/diagnostics/level_up_diagnostics.h"
#include "core/games/play_games_manager.h"
#include "core/player_files.h"
#include "core/sdk/games_sdk.h"
#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"

#include <gtest/gtest.h>

namespace {

// The answer of a call, some frames later.
bool Answer(Task<bool> call)
{
    // Empty until the call is answered, so that a missing answer differs from the answer false.
    std::optional<bool> answer;
    [](Task<bool> awaited, std::optional<bool>* result) -> Task<> { *result = co_await awaited; }(call, &answer);
    for (int i = 0; i < 5; ++i)
        Loop::Step();
    EXPECT_TRUE(answer);
    return answer.value_or(false);
}

// One activation serves the process, so this is one story.
TEST(PlayGames, SignsInWhenNeededAndAnswersAlways)
{
    SetAssetRoot(GAME_ASSETS);
    const PlayerFiles files;
    // Throws if another service is installed, which ends the test before anything is sent.
    auto& service = dynamic_cast<LocalGames&>(*Sdk::games);
    std::string log;
    Log::SetHook([&log](Log::Kind, const std::string& line) { log += line + "\n"; });

    EXPECT_FALSE(PlayGamesManager::IsAuthenticated());
    // Neither call succeeds before the sign-in, and neither starts the activation, as the log
    // shows.
    EXPECT_FALSE(Answer(PlayGamesManager::SubmitScore("board", 0)));
    EXPECT_FALSE(Answer(PlayGamesManager::UnlockAchievement(702)));
    EXPECT_FALSE(log.find("Activate start") != std::string::npos);

    // The stage score does sign in by itself. If that fails, the answer is false and no score
    // reaches the service; the same call works once the sign-in does.
    service.signInFails = true;
    EXPECT_FALSE(Answer(PlayGamesManager::SubmitStageClearScore(12)));
    EXPECT_TRUE(service.scores.empty());
    service.signInFails = false;
    EXPECT_TRUE(Answer(PlayGamesManager::SubmitStageClearScore(12)));
    EXPECT_EQ(service.scores.size(), 1u);

    // While the first request is under way, a second one is answered at once and doesn't wait for
    // it.
    const Task<bool> first = PlayGamesManager::Authenticate();
    const Task<bool> second = PlayGamesManager::Authenticate();
    EXPECT_TRUE(!first.IsDone() && second.IsDone());

    EXPECT_TRUE(Answer(PlayGamesManager::UnlockAchievement(702)));
    // This number has no achievement, so the call is refused with a line in the log and the
    // progress still has one entry.
    EXPECT_FALSE(Answer(PlayGamesManager::UnlockAchievement(715)));
    EXPECT_EQ(service.progress.size(), 1u);
    EXPECT_NE(log.find("[LevelUp][PlayGames] UnlockAchievement skipped no mapping questType=715\n"), std::string::npos);
    Log::SetHook(nullptr);
    Loop::Reset();
}

TEST(Diagnostics, SummariesFitOnOneLine)
{
    const PlayerFiles files;
    EXPECT_EQ(LevelUpDiagnostics::AccountSummary(), "account=null");
    Orvane::Account.emplace().UserId = "u1";
    // Each of the two line-break characters becomes a blank, hence the two blanks between a and b.
    Orvane::Account->Nickname = "a\r\nb";
    EXPECT_TRUE(LevelUpDiagnostics::AccountSummary().ends_with("nickname=a  b"));
    Orvane::Account.reset();
    EXPECT_EQ(LevelUpDiagnostics::Clean(""), "(empty)");

    ServerData save;
    save.Version = "1.6.7";
    // Three maps with 0, 2 and 5 wins give count=3 and wins=7 in the line below.
    for (const auto& [id, wins] : {std::pair(10, 0), {11, 2}, {12, 5}}) {
        MapData::Map& map = save.MapData.l_maps.emplace_back();
        map.id = id;
        map.w = wins;
    }
    // Only the boss mission is present; the others are written as 0.
    save.QuestData.l_m = {{Act::KillBoss, 3}};
    EXPECT_EQ(LevelUpDiagnostics::ServerDataSummary(&save),
              "serverData version=1.6.7 joinVersion=(empty) updateCount=0 join=(empty) quest(p=0,w=0,l=0) "
              "missions(kill=0,boss=3,clear=0) maps(count=3,wins=7,highestClear=12,last=0/0) "
              "gameStart(map=0,ticks=0) option=False equipped=False");
    EXPECT_EQ(LevelUpDiagnostics::ServerDataSummary(nullptr), "serverData=null");
}

} // namespace
