/*
 * Runs a game action from request to result. TryRunOrvaneGameAction sends it and has Take put the
 * returned save in place while the reply is handled; Follow then passes on the guild proofs and
 * the weekly score. Answers that arrive after their caller has gone take the same two steps
 * through TakeLate, which also shows their rewards where the action calls for it. Both ways read
 * the weekly score before Take, because the new save replaces it.
 */
#include "core/account/account.h"
#include "core/analytics/error_report.h"
#include "core/diagnostics/level_up_diagnostics.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/text/strings.h"
#include "engine/text/type_name.h"
#include "engine/time/loop.h"
#include "rules/save/server_data.h"
#include "session/api/api.h"
#include "session/api/guilds.h"
#include "session/api/shop_actions.h"
#include "session/api/weekly_rank.h"
#include "session/backend/backend.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/special_action.h"
#include "session/guild/pending_proofs.h"
#include "session/user/user.h"

namespace {

constexpr int kConflict = 409;

int64_t WeeklyScore()
{
    return ServerData::HasCurrent() ? ServerData::Current().QuestData.weeklyRank.ts : 0;
}

// Called when the new save is in place: an unreadable result must not cost the player that.
void ReadResult(const Shared::GameActionResult& reply, ApiCallBack& done)
{
    done.etc = reply.Etc;
    done.result = reply.Result;
    // The result may be a list of rewards or an object that holds one under either spelling.
    // Anything else leaves the list of rewards empty, while the raw text stays in `result`.
    const std::optional<JsonValue> result = Json::Parse<JsonValue>(reply.Result);
    if (result && result->IsList())
        ReadValue(*result, done.listRewards);
    else if (result)
        for (const char* name : {"rewards", "Rewards"})
            if ((*result)[name].IsList())
                ReadValue((*result)[name], done.listRewards);
}

// Waits until the screen has shown its own message, such as "Purchased".
Task<> TellOfRest()
{
    constexpr float kPause = 1;
    co_await Delay(kPause, Clock::Real);
    Toast("Str_RestByMail");
}

ApiCallBack Take(const std::string& path, const GameActionReply& reply, DateTime serverTime)
{
    // Without an area, the action writes no diagnostics.
    const char* area = SpecialAction::Of(path).area;
    if (area)
        LevelUpDiagnostics::Log(area, "response code={0} error={1} dataLength={2} resultLength={3}",
                                Http::StatusName(reply.status), LevelUpDiagnostics::Clean(reply.errorName),
                                reply.result ? Length16(reply.result->Data) : 0,
                                reply.result ? Length16(reply.result->Result) : 0);
    ApiCallBack done;
    // Comes before the check for missing data, so that a conflict is reported as a login on
    // another device and not as an empty reply.
    if (reply.status == kConflict) {
        if (area)
            LevelUpDiagnostics::Warning(area, "conflict duplicated login");
        done.errorName = "DuplicatedLogin";
        Backend::Troubled.Raise(Backend::Trouble::OtherDevice);
        return done;
    }
    // A save can only be applied to a loaded user. Without one, or without data, the local save
    // stays as it was and the reply's own error is handed on.
    if (!reply.result || reply.result->Data.empty() || !Orvane::User) {
        done.errorName = reply.errorName.empty() ? "MissingServerData" : reply.errorName;
        done.isRefused = reply.isRefused;
        return done;
    }
    try {
        Orvane::User->ApplyServerData(reply.result->Data, serverTime);
        // Set as soon as the save is in place. If reading the result throws after this, the action
        // still counts as done, and the error name stands beside the success.
        done.success = true;
        if (area)
            LevelUpDiagnostics::Log(area, "server data applied {0}",
                                    LevelUpDiagnostics::ServerDataSummary(Orvane::User->Data()));
        // Not awaited, so the pause in it doesn't hold up the result.
        if (reply.result->RestByMail)
            TellOfRest();
        ReadResult(*reply.result, done);
    } catch (const std::exception& failure) {
        done.errorName = TypeName(typeid(failure));
        if (area)
            LevelUpDiagnostics::Warning(area, "exception {0}: {1}", done.errorName, failure.what());
        ErrorLog::Send("API.Take", CloudManager::DescribeException(failure));
    }
    return done;
}

// Passes on what an action has brought beside the save. False when the guild could not be told yet.
Task<bool> Follow(std::string path, Shared::GameActionResult result, int64_t scoreBefore)
{
    // Only the contribution is awaited, since the return value depends on it. The arguments are
    // copies because TakeLate doesn't wait for this task, and its own reply may be gone before the
    // task ends.
    const bool isProven = co_await API::ApplyGuildContributionProof(result.GuildContributionProof);
    API::ApplyGuildCollectionRewardsProof(result.GuildCollectionProof);
    if (SpecialAction::Of(path).submitsScore)
        API::NotifyWeeklyRankScoreChanged(scoreBefore);
    co_return isProven;
}

// ---- Answers that come late: nobody waits for them any more

void TakeLate(const std::string& path, const JsonValue&, const GameActionReply& reply)
{
    const int64_t scoreBefore = WeeklyScore();
    // The time of sending isn't known here, so the present one is used.
    ApiCallBack done = Take(path, reply, ServerClock::Now());
    if (!done.success)
        return;
    Follow(path, *reply.result, scoreBefore);
    // The late action may have changed the nickname or the guild, and no caller is left to show
    // that.
    API::RefreshNickname();
    API::RefreshGuildCache();
    if (SpecialAction::Of(path).isShownLate)
        API::ShowLate(std::move(done.listRewards));
}
const Subscription late = CloudManager::AnsweredLate.Add(&TakeLate);

} // namespace

Task<ApiCallBack> API::TryRunOrvaneGameAction(std::string path, JsonValue body)
{
    RunToEnd();
    const DateTime serverTime = ServerClock::Now();
    ApiCallBack done;
    int64_t scoreBefore = 0;
    const std::function<void(const GameActionReply&)> take = [&](const GameActionReply& reply) {
        // Read when the reply is handled, not when the request is sent, so that a score changed in
        // between isn't counted as this action's.
        scoreBefore = WeeklyScore();
        done = Take(path, reply, serverTime);
    };
    const GameActionReply reply = co_await CloudManager::GameAction(path, std::move(body), take);
    // Take builds a new ApiCallBack, which would wipe a path set earlier.
    done.path = path;
    if (IsUpdateCountMismatch(done.errorName)) // else every later action would be refused, too
        co_await RefreshOrvaneUserData();
    // Awaited, because TellFailure picks its text by whether a guild is still in the cache.
    if (done.errorName == Shared::OVErrors::NotGuildMember)
        co_await RefreshGuildCache();
    if (done.errorName == Shared::OVErrors::ChartsChanged)
        ShowNewPrices();
    if (!done.success)
        co_return done;
    const bool isProven = co_await Follow(path, *reply.result, scoreBefore);
    // The action itself stays a success; the name only tells that the contribution's proof is
    // still queued.
    if (!isProven)
        done.errorName = "BackndProofFailed";
    co_return done;
}

Task<> API::ShowLate(std::vector<Reward> rewards)
{
    if (rewards.empty())
        co_return;
    // Kept to compare after the waits, so that one player's rewards aren't shown to another who
    // has signed in since.
    const std::string user = Orvane::UserId();
    co_await CloudManager::Turn();
    // The scene is looked at only after the popups are done, as it may have changed meanwhile.
    // Outside the lobby the wait begins again.
    do
        co_await PopUpManager::UntilIdle();
    while (SceneManager::Current() != eSceneType::Lobby);
    if (user == Orvane::UserId())
        ShopHelper::ShowRewardPopup(Reward::Combine(std::move(rewards)));
}

void API::ShowNewPrices()
{
    Post([] { // after the message of the window that sent the action
        PopUpManager::HideAll();
        SceneManager::ChangeScene_Sync(eSceneType::Lobby); // loads the new tables, and removes earlier messages
        Toast("Str_PricesChanged");
    });
}

// Takes the bare name or the name with a detail after a colon, but not a longer name that merely
// begins alike.
bool API::IsUpdateCountMismatch(std::string_view errorName)
{
    return errorName == Shared::OVErrors::UpdateCountMismatch || errorName.starts_with("UpdateCountMismatch:");
}

Task<bool> API::RefreshOrvaneUserData()
{
    const DateTime now = ServerClock::Now();
    if (Orvane::User)
        co_return co_await Orvane::User->EnsureOrvaneUserData(now);
    co_return co_await Orvane::GetUserData(now);
}
