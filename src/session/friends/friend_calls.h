// Friends, as the game's service keeps them: who they are, who asked whom, and the daily gifts. Gifts change the save,
// which is in place when the call returns. `error` is the service's own name for a refusal, or NetworkError.
//
//     const FriendReply<Shared::FriendHomeResult> home = co_await API::GetFriendHome();
//     if (home.result)
//         Show(*home.result);
#pragma once

#include "rules/shared/errors.h"
#include "rules/shared/friends.h"
#include "session/api/api.h"

#include <optional>

template <class T>
struct FriendReply
{
    std::optional<T> result{}; // none after an error
    Shared::OVError error{};
};

namespace API {

using FriendCandidates = std::vector<Shared::FriendCandidate>;

Task<FriendReply<Shared::FriendHomeResult>> GetFriendHome();
Task<FriendReply<Shared::FriendSettingsResult>> SetFriendSettings(bool rejectFriendRequests);
Task<FriendReply<FriendCandidates>> GetFriendRecommendations();
Task<FriendReply<FriendCandidates>> SearchFriend(std::string nickname);

Task<FriendReply<Shared::FriendActionResult>> SendFriendRequest(std::string targetUserId);
Task<FriendReply<Shared::FriendActionResult>> CancelFriendRequest(std::string targetUserId);
Task<FriendReply<Shared::FriendActionResult>> AcceptFriendRequest(std::string targetUserId);
Task<FriendReply<Shared::FriendActionResult>> RejectFriendRequest(std::string targetUserId);
Task<FriendReply<Shared::FriendActionResult>> DeleteFriend(std::string targetUserId);

Task<FriendReply<Shared::FriendGiftResult>> SendFriendGift(std::string targetUserId);
Task<FriendReply<Shared::FriendSendAllResult>> SendAllFriendGifts();
Task<FriendReply<Shared::FriendClaimResult>> ClaimFriendGift(std::string targetUserId);
Task<FriendReply<Shared::FriendClaimResult>> ClaimAllFriendGifts();

// ---- Invitations

// `nickname`: of the friend who invited the player. Both get their gifts at once, the friend by a letter.
inline constexpr Operation<std::string> InviteCode{"invitecode", "nickname"};
inline constexpr Operation<int, Chosen> GetInviteReward{"getinvitereward", "id", "rewards"};

} // namespace API
