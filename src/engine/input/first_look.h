// FirstLook: a finger that taps twice means what it saw at first. Whoever opens, closes or replaces a part of the UI
// tells it here. For a moment, a press where the last one was then reaches neither what has come nor what has been
// uncovered. A button that stays, other places and drags answer at once.
#pragma once

#include "engine/objects/object.h"

#include <vector>

namespace FirstLook {

void Begin(Object& part); // it has come, gone or changed

// For presses, with what lies on top there and all above it in the tree.
bool IsOver(Vec2 place, const std::vector<Ref<Object>>& path);
void Pressed(Vec2 place, const std::vector<Ref<Object>>& path); // and somebody heard it

} // namespace FirstLook
