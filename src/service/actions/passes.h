// Selling passes.
#pragma once

#include "service/actions/action.h"

namespace Passes {

// Opens a track. `month` is the one in which it was paid, as 202610: when that has ended, its gifts come by mail and
// the new month's stay closed. False when it brings nothing, as a track that he has already.
bool Buy(Player& player, PassKind kind, PassSort track, int month);

} // namespace Passes
