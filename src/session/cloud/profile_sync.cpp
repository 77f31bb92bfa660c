/*
 * Posts the account's nickname from a background task until a final status comes back. Queue and
 * the end of a session raise one counter, and a run that no longer holds the newest number stops
 * at its next turn. The name is read afresh for every attempt.
 */
#include "session/cloud/profile_sync.h"

#include "core/account/account.h"
#include "session/cloud/cloud_manager.h"

namespace {

constexpr float kFirstWait = 2, kWait = 30;

int newest = 0;

bool IsFinal(int status)
{
    return status == 200 || status == 401 || status == 409 || status == 426;
}

Task<> SyncNicknameWithRetry(int generation, std::string uid)
{
    static AsyncLock queue;
    for (int attempt = 0;; ++attempt) {
        {
            const AsyncLock::Guard turn = co_await queue.Enter();
            // The key isn't compared with the first one: it may have been renewed in the same session.
            if (generation != newest || CloudManager::AccessKey().empty() || uid != Orvane::Account->UserId)
                co_return;
            const JsonObject body{{"userId", uid}, {"nickname", Orvane::Account->Nickname}};
            const auto reply = co_await CloudManager::OrvanePost<JsonValue>("/user/syncbackndprofile", body);
            if (reply.status == 200)
                CloudManager::RefreshChatProfile_Game();
            if (IsFinal(reply.status))
                co_return;
        }
        // The turn is given back before this wait, so a newer run isn't held up for 2 or 30
        // seconds by an older one.
        co_await Delay(attempt == 0 ? kFirstWait : kWait, Clock::Real);
    }
}

} // namespace

void ProfileSync::Queue()
{
    static const Subscription endsWithSession = CloudManager::SessionCleared.Add([] { ++newest; });
    if (!CloudManager::AccessKey().empty())
        SyncNicknameWithRetry(++newest, Orvane::Account->UserId);
}
