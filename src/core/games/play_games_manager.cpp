#include "core/games/play_games_manager.h"

#include "core/diagnostics/level_up_diagnostics.h"
#include "core/sdk/games_sdk.h"
#include "engine/assets/text_asset.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/type_name.h"

namespace {

struct Ids
{
    std::map<int, std::string> achievements; // by quest type
    std::string stageClearLeaderboard;
    RECORD(achievements, stageClearLeaderboard);

    static const Ids& Get()
    {
        static const Ids ids = ReadSettings<Ids>("PlayGames");
        return ids;
    }
};

enum class Activation
{
    None,
    Done,
    Failed // for the rest of the process
};
Activation activation{};
bool isAuthenticating = false;

template <class... T>
void Note(std::string_view message, const T&... arguments)
{
    LevelUpDiagnostics::Log("PlayGames", message, arguments...);
}

// Answers false.
template <class... T>
bool Refuse(std::string_view message, const T&... arguments)
{
    LevelUpDiagnostics::Warning("PlayGames", message, arguments...);
    return false;
}

bool Fail(const std::string& operation, const std::string& details, const std::exception& failure)
{
    const std::string fault = TypeName(typeid(failure)) + ": " + failure.what();
    Log::Warning("[PlayGames] {}: {}", operation, fault);
    return Refuse("{0}{1} {2}", operation, details, fault);
}

void Initialize()
{
    if (activation != Activation::None) {
        Note("Initialize skipped activated={0} activationFailed={1}", activation == Activation::Done,
             activation == Activation::Failed);
        return;
    }
    LevelUpDiagnostics::LogRuntime("PlayGames");
    Note("Activate start");
    const bool writesDebugLog = !Application::isStore;
    try {
        Sdk::games->Activate(writesDebugLog);
        activation = Activation::Done;
        Note("Activate success debugLog={0}", writesDebugLog);
    } catch (const std::exception& failure) {
        activation = Activation::Failed;
        Fail("Activate failed", "", failure);
    }
}

// `name` begins each line: "Authenticate" or "Manual authenticate".
void BeginSignIn(std::string_view name)
{
    Note("{0} requested {1}", name, LevelUpDiagnostics::AccountSummary());
    Initialize();
}

Task<bool> SignIn(std::string name, bool mayAsk)
{
    if (activation == Activation::Failed)
        co_return Refuse("{0} skipped activationFailed=true", name);
    try {
        if (!Sdk::games->IsConfigured()) {
            Log::Warning("[PlayGames] ApplicationId is not configured.");
            co_return Refuse("{0} skipped ApplicationId is not configured", name);
        }
        Note("{0} start", name);
        const std::string status = co_await Sdk::games->SignIn(mayAsk);
        const bool success = status == "Success";
        Note("{0} result status={1} success={2} authenticated={3}", name, status, success,
             PlayGamesManager::IsAuthenticated());
        Log::Info("[PlayGames] {} {}", name, status);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail(name + " failed", "", failure);
    }
}

} // namespace

bool PlayGamesManager::IsAuthenticated()
{
    try {
        return activation == Activation::Done && Sdk::games->IsAuthenticated();
    } catch (const std::exception& failure) {
        return Fail("IsAuthenticated failed", "", failure);
    }
}

Task<bool> PlayGamesManager::Authenticate()
{
    RunToEnd(); // or nobody could sign in again
    BeginSignIn("Authenticate");
    if (isAuthenticating) {
        Note("Authenticate skipped alreadyAuthenticating=true currentAuthenticated={0}", IsAuthenticated());
        co_return IsAuthenticated();
    }
    isAuthenticating = true;
    const bool success = co_await SignIn("Authenticate", false);
    isAuthenticating = false;
    co_return success;
}

Task<bool> PlayGamesManager::ManuallyAuthenticate()
{
    BeginSignIn("Manual authenticate");
    return SignIn("Manual authenticate", true);
}

Task<bool> PlayGamesManager::UnlockAchievement(int questType)
{
    Note("UnlockAchievement requested questType={0}", questType);
    const auto* id = FindValue(Ids::Get().achievements, questType);
    if (!id)
        co_return Refuse("UnlockAchievement skipped no mapping questType={0}", questType);
    Note("UnlockAchievement mapped questType={0} achievementId={1}", questType, *id);
    co_return co_await UnlockAchievement(*id);
}

Task<bool> PlayGamesManager::UnlockAchievement(std::string achievementId)
{
    if (achievementId.empty())
        co_return Refuse("UnlockAchievement skipped achievementId empty");
    if (!IsAuthenticated())
        co_return Refuse("UnlockAchievement skipped not authenticated achievementId={0}", achievementId);
    Note("UnlockAchievement submit achievementId={0}", achievementId);
    try {
        const bool success = co_await Sdk::games->ReportProgress(achievementId, 100);
        Note("UnlockAchievement result achievementId={0} success={1}", achievementId, success);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail("UnlockAchievement failed", " achievementId=" + achievementId, failure);
    }
}

Task<bool> PlayGamesManager::IncrementAchievement(std::string achievementId, int steps)
{
    const std::string details = Format(" achievementId={0} steps={1}", achievementId, steps);
    if (steps < 1 || achievementId.empty())
        co_return Refuse("IncrementAchievement skipped{0}", details);
    if (!IsAuthenticated())
        co_return Refuse("IncrementAchievement skipped not authenticated{0}", details);
    Note("IncrementAchievement submit{0}", details);
    try {
        const bool success = co_await Sdk::games->Increment(achievementId, steps);
        Note("IncrementAchievement result{0} success={1}", details, success);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail("IncrementAchievement failed", details, failure);
    }
}

Task<bool> PlayGamesManager::SubmitStageClearScore(int64_t score)
{
    Note("SubmitStageClearScore requested score={0}", score);
    const std::string& id = Ids::Get().stageClearLeaderboard;
    if (id.empty())
        co_return Refuse("SubmitStageClearScore skipped StageClear leaderboard mapping missing");
    Note("SubmitStageClearScore mapped leaderboardId={0} score={1}", id, score);
    co_return co_await SubmitScore(id, score);
}

Task<bool> PlayGamesManager::SubmitScore(std::string leaderboardId, int64_t score)
{
    const std::string details = Format(" leaderboardId={0} score={1}", leaderboardId, score);
    if (score < 1 || leaderboardId.empty())
        co_return Refuse("SubmitScore skipped{0}", details);
    if (!IsAuthenticated()) {
        Note("SubmitScore authenticating first{0}", details);
        const bool success = co_await Authenticate();
        Note("SubmitScore auth result success={0}{1}", success, details);
        if (!success || !IsAuthenticated())
            co_return false;
    }
    Note("SubmitScore submit{0}", details);
    try {
        const bool success = co_await Sdk::games->ReportScore(leaderboardId, score);
        Note("SubmitScore result{0} success={1}", details, success);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail("SubmitScore failed", details, failure);
    }
}

Task<> PlayGamesManager::ShowAchievementsUI()
{
    Note("ShowAchievementsUI requested authenticated={0}", IsAuthenticated());
    const bool isAsked = !IsAuthenticated();
    if (isAsked) {
        const bool success = co_await ManuallyAuthenticate();
        Note("ShowAchievementsUI manual auth result success={0}", success);
        if (!success)
            co_return;
    }
    Note("ShowAchievementsUI open{0}", isAsked ? " after manual auth" : "");
    try {
        Sdk::games->ShowAchievements();
    } catch (const std::exception& failure) {
        Fail("ShowAchievementsUI failed", "", failure);
    }
}

Task<> PlayGamesManager::ShowStageClearLeaderboardUI()
{
    const std::string& id = Ids::Get().stageClearLeaderboard;
    if (id.empty())
        Refuse("ShowStageClearLeaderboardUI skipped StageClear leaderboard mapping missing");
    else
        co_await ShowLeaderboardUI(id);
}

Task<> PlayGamesManager::ShowLeaderboardUI(std::string leaderboardId)
{
    if (leaderboardId.empty()) {
        Refuse("ShowLeaderboardUI skipped leaderboardId empty");
        co_return;
    }
    Note("ShowLeaderboardUI requested leaderboardId={0} authenticated={1}", leaderboardId, IsAuthenticated());
    const bool isAsked = !IsAuthenticated();
    if (isAsked) {
        const bool success = co_await ManuallyAuthenticate();
        Note("ShowLeaderboardUI manual auth result success={0} leaderboardId={1}", success, leaderboardId);
        if (!success)
            co_return;
    }
    Note("ShowLeaderboardUI open{0} leaderboardId={1}", isAsked ? " after manual auth" : "", leaderboardId);
    try {
        Sdk::games->ShowLeaderboard(leaderboardId);
    } catch (const std::exception& failure) {
        Fail("ShowLeaderboardUI failed", " leaderboardId=" + leaderboardId, failure);
    }
}
