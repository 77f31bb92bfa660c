// Tells the game's service of a new nickname, in the background and as often as it takes. The service reads the name
// from the account; what comes with the call only says that it changed.
#pragma once

namespace ProfileSync {

void Queue(); // takes the place of a running one; nothing without a session, whose beginning tells the name anyway

} // namespace ProfileSync
