// Mail that the account service keeps. Receiving a post takes it off the list; its gifts are then owed, and the game
// action "claimbackndpostdirect" grants them once.
#pragma once

#include "engine/json/record.h"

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

} // namespace Shared
