/*
 * Sends the friend calls to the service by one of two ways and turns every outcome into a
 * FriendReply. Lists, settings and requests are plain posts through RunFriendUserAction; gifts run
 * as game actions through RunFriendGameAction, because they change the save. Both ways note the
 * user before they wait and compare him afterwards. The public functions just pick the way, the
 * path, the body and the type of the result.
 */
#include "session/friends/friend_calls.h"

#include "core/account/account.h"
#include "engine/crypto/crypto.h"
#include "session/backend/backend.h"
#include "session/cloud/cloud_manager.h"

using namespace Shared;

namespace {

constexpr int kConflict = 409;

// Only a refusal says what is wrong. The names of all other failures are for reports.
OVError ErrorOf(bool isRefused, const std::string& name)
{
    return isRefused ? OVError(name) : OVErrors::NetworkError;
}

// An answer that arrives after another player has signed in is dropped.
template <class T>
Task<FriendReply<T>> RunFriendUserAction(std::string path, JsonObject body = {})
{
    // Kept as a copy from before the wait, since the account may be another one when the answer
    // comes.
    const std::string userId = Orvane::UserId();
    CloudResult<T> reply = co_await CloudManager::OrvanePost<T>(std::move(path), std::move(body));
    if (userId != Orvane::UserId())
        co_return FriendReply<T>{.error = OVErrors::NetworkError};
    // Comes before the look at the result, so that a conflict isn't reported as a network error.
    // The caller gets DuplicatedLogin, and whoever listens to Troubled hears of it as well.
    if (reply.status == kConflict) {
        Backend::Troubled.Raise(Backend::Trouble::OtherDevice);
        co_return FriendReply<T>{.error = OVErrors::DuplicatedLogin};
    }
    // The status isn't needed here: a refusal, silence and an unreadable reply all lack a result.
    // A refusal passes on its name, while a 503 becomes NetworkError.
    if (!reply.result)
        co_return FriendReply<T>{.error = ErrorOf(reply.isRefused, reply.errorName)};
    co_return FriendReply<T>{.result = std::move(reply.result)};
}

// Unlike the plain post, an action hands back its result as JSON text, which is parsed into T
// here. It has the same check for a change of player.
template <class T>
Task<FriendReply<T>> RunFriendGameAction(std::string path, JsonObject body = {})
{
    const std::string userId = Orvane::UserId();
    body.emplace_back("actionId", Crypto::NewGuid());
    const ApiCallBack done = co_await API::TryRunOrvaneGameAction(std::move(path), std::move(body));
    if (userId != Orvane::UserId())
        co_return FriendReply<T>{.error = OVErrors::NetworkError};
    if (!done.success)
        co_return FriendReply<T>{.error = ErrorOf(done.isRefused, done.errorName)};
    // A done action whose text doesn't fit T still ends as an error, so that a reply without a
    // result always names one.
    FriendReply<T> reply{.result = Json::Parse<T>(done.result)};
    if (!reply.result)
        reply.error = OVErrors::NetworkError;
    co_return reply;
}

// The id is copied into the body before the caller returns its task, so the task doesn't depend on
// the caller's parameter.
JsonObject To(const std::string& targetUserId)
{
    return {{"targetUserId", targetUserId}};
}

} // namespace

Task<FriendReply<FriendHomeResult>> API::GetFriendHome()
{
    return RunFriendUserAction<FriendHomeResult>("getfriendhome");
}
Task<FriendReply<FriendSettingsResult>> API::SetFriendSettings(bool rejectFriendRequests)
{
    return RunFriendUserAction<FriendSettingsResult>("setfriendsettings",
                                                     {{"rejectFriendRequests", rejectFriendRequests}});
}
Task<FriendReply<API::FriendCandidates>> API::GetFriendRecommendations()
{
    return RunFriendUserAction<FriendCandidates>("getfriendrecommendations");
}
Task<FriendReply<API::FriendCandidates>> API::SearchFriend(std::string nickname)
{
    return RunFriendUserAction<FriendCandidates>("searchfriend", {{"nickname", nickname}});
}

Task<FriendReply<FriendActionResult>> API::SendFriendRequest(std::string targetUserId)
{
    return RunFriendUserAction<FriendActionResult>("sendfriendrequest", To(targetUserId));
}
Task<FriendReply<FriendActionResult>> API::CancelFriendRequest(std::string targetUserId)
{
    return RunFriendUserAction<FriendActionResult>("cancelfriendrequest", To(targetUserId));
}
Task<FriendReply<FriendActionResult>> API::AcceptFriendRequest(std::string targetUserId)
{
    return RunFriendUserAction<FriendActionResult>("acceptfriendrequest", To(targetUserId));
}
Task<FriendReply<FriendActionResult>> API::RejectFriendRequest(std::string targetUserId)
{
    return RunFriendUserAction<FriendActionResult>("rejectfriendrequest", To(targetUserId));
}
Task<FriendReply<FriendActionResult>> API::DeleteFriend(std::string targetUserId)
{
    return RunFriendUserAction<FriendActionResult>("deletefriend", To(targetUserId));
}

Task<FriendReply<FriendGiftResult>> API::SendFriendGift(std::string targetUserId)
{
    return RunFriendGameAction<FriendGiftResult>("sendfriendgift", To(targetUserId));
}
// No target is named; the body holds nothing but the action's id.
Task<FriendReply<FriendSendAllResult>> API::SendAllFriendGifts()
{
    return RunFriendGameAction<FriendSendAllResult>("sendallfriendgifts");
}
Task<FriendReply<FriendClaimResult>> API::ClaimFriendGift(std::string targetUserId)
{
    return RunFriendGameAction<FriendClaimResult>("claimfriendgift", To(targetUserId));
}
Task<FriendReply<FriendClaimResult>> API::ClaimAllFriendGifts()
{
    return RunFriendGameAction<FriendClaimResult>("claimallfriendgifts");
}
