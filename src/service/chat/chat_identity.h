// The token by which the hubs know a player. It is valid as long as the access key that he had when it was made, so
// only in one session.
#pragma once

#include "engine/storage/database.h"

#include <optional>
#include <string>
#include <string_view>

namespace ChatTokens {

std::optional<std::string> UserOf(Database& database, std::string_view token); // none: not valid any more

} // namespace ChatTokens
