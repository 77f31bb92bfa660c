// Who the players are: logins, nicknames, and the access keys that all other calls are made with.
//
// A login gives the device a token; with it the player asks for an access key. Both are random, kept only as digests,
// and replaced by the next login or key of the same player, so that one device plays at a time.
#pragma once

#include "service/service.h"

namespace Accounts {

inline constexpr std::string_view kPath = "/account/"; // of its calls

void CreateTables(Database& database);
HttpReply Answer(Call& call);

// The player whose key came with the call. Throws Unauthorised when there is none.
std::string FindByKey(const Call& call);

std::string GetNickname(Database& database, std::string_view userId);

} // namespace Accounts
