/*
 * Leads each request to the games service through the same guarded steps and turns a failure into
 * a logged false. Both ways of signing in go through BeginSignIn, which activates the service, and
 * then SignIn; reports go through Send and screens through Open. The shared state is `activation`:
 * until a sign-in has set it to Done, nobody counts as authenticated and Send refuses.
 */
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
        // Read at the first use and kept for the rest of the process.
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
// Guards Authenticate only; a manual sign-in neither sets nor checks it.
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
    // The answer lets a caller log and leave in one statement.
    LevelUpDiagnostics::Warning("PlayGames", message, arguments...);
    return false;
}

bool Fail(const std::string& operation, const std::string& details, const std::exception& failure)
{
    const std::string fault = TypeName(typeid(failure)) + ": " + failure.what();
    Log::Warning("[PlayGames] {}: {}", operation, fault);
    // The details follow the operation without a gap, so they have to be empty or begin with a
    // space, as in " achievementId=x steps=2".
    return Refuse("{0}{1} {2}", operation, details, fault);
}

void Initialize()
{
    // A failed activation stops here as well as a successful one, so it is tried once in a
    // process.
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
    // BeginSignIn has run by now, so the state is Done or Failed and this one test is enough.
    if (activation == Activation::Failed)
        co_return Refuse("{0} skipped activationFailed=true", name);
    try {
        if (!Sdk::games->IsConfigured()) {
            Log::Warning("[PlayGames] ApplicationId is not configured.");
            co_return Refuse("{0} skipped ApplicationId is not configured", name);
        }
        Note("{0} start", name);
        const std::string status = co_await Sdk::games->SignIn(mayAsk);
        // Any status but this exact text counts as not signed in. The text itself goes to the log,
        // where the reason can be read.
        const bool success = status == "Success";
        Note("{0} result status={1} success={2} authenticated={3}", name, status, success,
             PlayGamesManager::IsAuthenticated());
        Log::Info("[PlayGames] {} {}", name, status);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail(name + " failed", "", failure);
    }
}

// Reports something of the signed-in player.
Task<bool> Send(std::string operation, std::string details, std::function<Task<bool>()> report)
{
    // Reports don't sign in by themselves. SubmitScore does so before it comes here; for
    // achievements the player has to be signed in already.
    if (!PlayGamesManager::IsAuthenticated())
        co_return Refuse("{0} skipped not authenticated{1}", operation, details);
    Note("{0} submit{1}", operation, details);
    try {
        // The report is made only now, after the check, because the caller passes a function and
        // not a task that is already under way.
        const bool success = co_await report();
        Note("{0} result{1} success={2}", operation, details, success);
        co_return success;
    } catch (const std::exception& failure) {
        co_return Fail(operation + " failed", details, failure);
    }
}

// One of the service's own screens.
Task<> Open(std::string operation, std::string details, std::function<void()> show)
{
    const bool isAsked = !PlayGamesManager::IsAuthenticated();
    Note("{0} requested{1} authenticated={2}", operation, details, !isAsked);
    if (isAsked) {
        const bool success = co_await PlayGamesManager::ManuallyAuthenticate();
        Note("{0} manual auth result success={1}{2}", operation, success, details);
        // Whoever declines or fails to sign in doesn't get the screen. Nothing is returned to the
        // caller, only the log tells.
        if (!success)
            co_return;
    }
    Note("{0} open{1}{2}", operation, isAsked ? " after manual auth" : "", details);
    try {
        show();
    } catch (const std::exception& failure) {
        Fail(operation + " failed", details, failure);
    }
}

} // namespace

bool PlayGamesManager::IsAuthenticated()
{
    try {
        // The order matters: before activation the service isn't asked at all. A throw also counts
        // as not authenticated.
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
        // A second caller doesn't wait for the sign-in that is under way. It gets the state of
        // this moment, which can still be false.
        Note("Authenticate skipped alreadyAuthenticating=true currentAuthenticated={0}", IsAuthenticated());
        co_return IsAuthenticated();
    }
    isAuthenticating = true;
    const bool success = co_await SignIn("Authenticate", false);
    // Reached after a failed sign-in too, since SignIn answers false to the service's exceptions
    // instead of passing them on.
    isAuthenticating = false;
    co_return success;
}

Task<bool> PlayGamesManager::ManuallyAuthenticate()
{
    BeginSignIn("Manual authenticate");
    // This method is no coroutine, so its frame is gone while the sign-in still runs. SignIn
    // therefore takes the name as a string of its own.
    return SignIn("Manual authenticate", true);
}

Task<bool> PlayGamesManager::UnlockAchievement(int questType)
{
    Note("UnlockAchievement requested questType={0}", questType);
    const auto* id = FindValue(Ids::Get().achievements, questType);
    // A quest type without an entry in the settings ends here with a warning and false.
    if (!id)
        co_return Refuse("UnlockAchievement skipped no mapping questType={0}", questType);
    Note("UnlockAchievement mapped questType={0} achievementId={1}", questType, *id);
    co_return co_await UnlockAchievement(*id);
}

Task<bool> PlayGamesManager::UnlockAchievement(std::string achievementId)
{
    if (achievementId.empty())
        co_return Refuse("UnlockAchievement skipped achievementId empty");
    // Captures achievementId by reference, which holds because this coroutine awaits Send and so
    // keeps its parameters until the report is done. Returning Send's task directly would leave
    // the reference dangling.
    const std::function<Task<bool>()> report = [&] { return Sdk::games->ReportProgress(achievementId, 100); };
    co_return co_await Send("UnlockAchievement", " achievementId=" + achievementId, report);
}

Task<bool> PlayGamesManager::IncrementAchievement(std::string achievementId, int steps)
{
    const std::string details = Format(" achievementId={0} steps={1}", achievementId, steps);
    // Zero or negative steps never reach the service.
    if (steps < 1 || achievementId.empty())
        co_return Refuse("IncrementAchievement skipped{0}", details);
    const std::function<Task<bool>()> report = [&] { return Sdk::games->Increment(achievementId, steps); };
    co_return co_await Send("IncrementAchievement", details, report);
}

Task<bool> PlayGamesManager::SubmitStageClearScore(int64_t score)
{
    Note("SubmitStageClearScore requested score={0}", score);
    // The ids live as long as the process, so this reference stays valid across the wait below.
    const std::string& id = Ids::Get().stageClearLeaderboard;
    if (id.empty())
        co_return Refuse("SubmitStageClearScore skipped StageClear leaderboard mapping missing");
    Note("SubmitStageClearScore mapped leaderboardId={0} score={1}", id, score);
    co_return co_await SubmitScore(id, score);
}

Task<bool> PlayGamesManager::SubmitScore(std::string leaderboardId, int64_t score)
{
    const std::string details = Format(" leaderboardId={0} score={1}", leaderboardId, score);
    // Scores start at 1: a score of 0 is refused before any sign-in is tried.
    if (score < 1 || leaderboardId.empty())
        co_return Refuse("SubmitScore skipped{0}", details);
    if (!IsAuthenticated()) {
        Note("SubmitScore authenticating first{0}", details);
        // The quiet way, so that a score sent in the background doesn't bring up a question to the
        // player. Send then checks once more that he is signed in.
        const bool success = co_await Authenticate();
        Note("SubmitScore auth result success={0}{1}", success, details);
        if (!success)
            co_return false;
    }
    const std::function<Task<bool>()> report = [&] { return Sdk::games->ReportScore(leaderboardId, score); };
    co_return co_await Send("SubmitScore", details, report);
}

Task<> PlayGamesManager::ShowAchievementsUI()
{
    // The function captures nothing, so the task can be handed straight to the caller.
    return Open("ShowAchievementsUI", "", [] { Sdk::games->ShowAchievements(); });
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
    // Refers to the parameter, so Open has to be awaited here and not returned as in
    // ShowAchievementsUI: the manual sign-in may take a while before the function is called.
    const std::function<void()> show = [&] { Sdk::games->ShowLeaderboard(leaderboardId); };
    if (leaderboardId.empty())
        Refuse("ShowLeaderboardUI skipped leaderboardId empty");
    else
        co_await Open("ShowLeaderboardUI", " leaderboardId=" + leaderboardId, show);
}
