#pragma once

#include "service/service.h"

namespace Boards {

// Sends the gifts of seasons that have ended, and empties their boards: the first who looks afterwards does it for all.
void CloseSeasons(Call& call);

} // namespace Boards
