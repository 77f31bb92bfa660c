// Tells the game's service of a new nickname, in the background and as often as it takes. The service reads the name
// from the account; what comes with the call only says that it changed.
#pragma once

namespace ProfileSync {

void Queue(); // replaces a running one. Without a session there is nothing to do: signing in tells the name

} // namespace ProfileSync
