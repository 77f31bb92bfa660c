// What this layer tells those that are built upon it.
#pragma once

#include "engine/time/event.h"

#include <string>

namespace SessionHooks {

inline Event<std::string> ChatStatus; // key of the text that the chat shows in place of its lines

// The player is signed in to the chat's identity service as this nickname and with this guild; empty: none. It comes
// again whenever they were asked for anew. CloudManager::SessionCleared ends it.
inline Event<std::string, std::string> ChatIdentified;

} // namespace SessionHooks
