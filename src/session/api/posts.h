// The player's mail. What he bought lies in his save until he takes it; the makers' mail lies with the game's service;
// posts of the makers, of players and for places in rankings lie with the backend.
//
// A post of the backend is first received there and then claimed here, which takes it off its list. The claim stays on
// this device from before it is sent until the service has granted it or refused it for good: a broken line or the end
// of the program loses nothing. A post can also be claimed by a proof that the bridge signs; it waits in the same
// queue.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/post_data.h"
#include "rules/shared/replies.h"
#include "session/api/api.h"

namespace API {

// Of one kind: Admin, User or Rank. None when the backend did not answer.
Task<std::optional<JsonList>> TryListBackndPosts(PostType postType, int limit);
Task<std::optional<bool>> TryHasBackndPost(); // of any kind

Task<std::optional<std::vector<Shared::Mail>>> GetOrvaneMails();

// `rewards` is what the player chose, where the mail lets him; else it is empty.
inline constexpr Operation<std::string, Chosen> ReceivePrivatePost{"receiveprivatepost", "inDate", "rewards"};
inline constexpr Operation<std::string, Chosen> ClaimOrvaneGameMail{"claimorvanegamemail", "mailId", "rewards"};

struct PendingBackndPostClaim
{
    std::string id; // by which the service knows it: granted once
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
inline constexpr int MaxPendingBackndPostClaimAttempts = 3;  // with a signature that the service doesn't accept

// None when the backend did not answer: nobody knows whether it was handed out.
Task<std::optional<ApiCallBack>> ReceiveAndClaimBackndPost(PendingBackndPostClaim claim);

// By a proof. Without one nothing is queued, and the post is still on its list.
Task<ApiCallBack> ClaimBackndPostReward(PostType postType, std::string inDate, std::vector<Reward> rewards = {});
bool BackndPostProofContainsSelectReward(std::string_view proof); // also when it cannot be told

std::vector<PendingBackndPostClaim> LoadPendingBackndPostClaims(); // the signed-in player's

// Sends what is still waiting, oldest first, and answers what it brought. What is refused for now stays behind and
// holds up nobody.
Task<std::vector<std::vector<Reward>>> DrainPendingBackndPostClaims();

} // namespace API
