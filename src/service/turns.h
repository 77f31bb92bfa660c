// Whose call is answered next: that of whoever has had the least of the service lately. A call waits behind its
// caller's others, and behind as much of the rest as it is long itself; so who sends hundreds, or long ones, holds up
// nobody but himself. When too many wait, the last in line is refused.
#pragma once

#include "engine/time/task.h"

#include <string>

namespace Turns {

// `who`: the player's id, or a stranger's address. Throws TaskEnded when the call is refused.
Task<> Wait(const std::string& who, size_t bytes);

} // namespace Turns
