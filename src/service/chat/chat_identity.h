// The token by which the hubs know a player. It dies with his present access key, so with the session that it was made
// in.
#pragma once

#include "engine/storage/database.h"

#include <optional>
#include <string>
#include <string_view>

namespace ChatTokens {

std::optional<std::string> UserOf(Database& database, std::string_view token); // none: not valid any more

} // namespace ChatTokens
