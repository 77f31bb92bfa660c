// What this layer tells the layers above it, and asks of them.
#pragma once

#include "engine/time/event.h"

#include <functional>
#include <string>

namespace SessionHooks {

inline Event<std::string> ChatStatus; // key of the text that the chat shows in place of its lines

// Whether the player is in a lesson: the chat is off then.
inline std::function<bool()> isPlayerTaught;

} // namespace SessionHooks
