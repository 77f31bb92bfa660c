// What this layer tells those that are built upon it.
#pragma once

#include "engine/time/event.h"

#include <functional>
#include <string>

namespace SessionHooks {

inline Event<std::string> ChatStatus; // key of the text that the chat shows in place of its lines

// Whether a lesson keeps the player busy, in which the chat is quiet.
inline std::function<bool()> isPlayerTaught;

} // namespace SessionHooks
