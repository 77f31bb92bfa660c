// Whose call is answered next. Each player's wait for one another, and the players take turns: who sends hundreds at
// once holds up nobody but himself. All strangers of a kind are one player.
#pragma once

#include "engine/time/task.h"

#include <string>

namespace Turns {

Task<> Wait(const std::string& who, size_t most); // throws TaskEnded when so many of his wait already

} // namespace Turns
