// Who is in which guild, as all else in the service asks it.
#pragma once

#include "engine/storage/database.h"
#include "engine/time/event.h"

#include <string>

namespace Guilds {

std::string Of(Database& database, std::string_view userId); // empty: in none

// A player has joined or left; the guild is empty when he is in none now. Raised once it is on the disk.
inline Event<std::string, std::string> Moved;

} // namespace Guilds
