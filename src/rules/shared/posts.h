// Mail that the account service keeps. A post that was received is claimed by the game action "claimbackndpostdirect",
// which grants its gifts once and takes it off the list. Or the bridge proves by its signature that a post is the
// player's, and "claimbackndpostreward" does the same for the proof.
#pragma once

#include "engine/json/json.h"

#include <string>

namespace Shared {

struct PostRequest
{
    static constexpr const char* kList = "/account/posts"; // to {"postList"}
    static constexpr const char* kReceive = "/account/post-receive";
    static constexpr const char* kDelete = "/account/post-delete"; // one that was received

    int kind = 0; // 0 of the makers, 1 of a player, 2 for a place in a ranking
    int limit = 10;
    std::string inDate; // the post's key
    RECORD(kind, limit, inDate);

    // By which it is claimed.
    std::string ClaimId() const { return "direct:" + std::to_string(kind) + ":" + inDate; }
};

struct PostProof
{
    static constexpr const char* kInvalid = "BackndPostProofInvalid";
    static constexpr const char* kJsonInvalid = "BackndPostProofJsonInvalid";
    static constexpr const char* kMissingField = "BackndPostProofMissingField";
    static constexpr const char* kExpired = "BackndPostProofExpired";
    static constexpr const char* kSignatureMismatch = "BackndPostProofSignatureMismatch";

    std::string userId;
    int postType = 0;
    std::string inDate;
    std::string postJson; // the post as it is listed
    int64_t receivedAtUnixMs = 0;
    std::string nonce, signature;
    RECORD(userId, postType, inDate, postJson, receivedAtUnixMs, nonce, signature);

    // The name of what is wrong with the text; empty when it was read.
    std::string Read(std::string_view text)
    {
        if (!text.starts_with('{'))
            return kInvalid;
        if (Json::Read(text, *this) != JsonRead::Done)
            return kJsonInvalid;
        const bool isWhole =
            !userId.empty() && !inDate.empty() && !postJson.empty() && !nonce.empty() && !signature.empty();
        return isWhole ? "" : kMissingField;
    }
};

} // namespace Shared
