// The player's mail. What he bought lies in his save until he takes it; the makers' mail lies with the game's service;
// posts of the makers, of players and for places in rankings lie with the backend.
//
// A post of the backend is first marked there as received, and then claimed, which takes it off the list. The claim is
// stored on this device before it is sent, until the service has granted it or refused it for good: neither a broken
// line nor the end of the program loses anything. A post can also be claimed by a proof that the bridge signs. Such
// claims wait in the same queue.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/post_data.h"
#include "rules/shared/replies.h"
#include "session/api/api.h"

namespace API {

// The posts of one kind: Admin, User or Rank. None when the backend did not answer.
Task<std::optional<JsonList>> TryListBackndPosts(PostType postType, int limit);
Task<std::optional<bool>> TryHasBackndPost(); // of any kind

Task<std::optional<std::vector<Shared::Mail>>> GetOrvaneMails();

// `rewards` is what the player chose, where the mail lets him; else it is empty.
inline constexpr Operation<std::string, Chosen> ReceivePrivatePost{"receiveprivatepost", "inDate", "rewards"};
inline constexpr Operation<std::string, Chosen> ClaimOrvaneGameMail{"claimorvanegamemail", "mailId", "rewards"};

struct PendingBackndPostClaim
{
    std::string id; // with which the service pays it once only
    PostType postType{};
    std::string inDate;
    RankType rankType{};
    int rank = 0;
    std::vector<Reward> rewards{};
    int64_t createdAtUnixMs = 0;
    int attempts = 0;
    std::string lastError{};
    std::string proof{}; // empty for a post that was received directly
    RECORD(id, postType, inDate, rankType, rank, rewards, createdAtUnixMs, attempts, lastError, proof);
};
inline constexpr size_t MaxPendingBackndPostClaimCount = 50; // the oldest are lost first
inline constexpr int MaxPendingBackndPostClaimAttempts = 3;  // when the service rejects the signature

// None when the backend did not answer: the post may or may not have been received.
Task<std::optional<ApiCallBack>> ReceiveAndClaimBackndPost(PendingBackndPostClaim claim);

// Claims a post by a proof. When the bridge gives none, nothing is queued, and the post stays on its list.
Task<ApiCallBack> ClaimBackndPostReward(PostType postType, std::string inDate, std::vector<Reward> rewards = {});
bool BackndPostProofContainsSelectReward(std::string_view proof); // true also when that is unclear

std::vector<PendingBackndPostClaim> LoadPendingBackndPostClaims(); // the signed-in player's

// Sends the claims that still wait, oldest first, and returns the rewards of each. One that is refused for now stays in
// the queue and holds up no other.
Task<std::vector<std::vector<Reward>>> DrainPendingBackndPostClaims();

} // namespace API
