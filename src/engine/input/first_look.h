// FirstLook: a finger that taps twice means what it saw at first. For a moment, a press where the last one was reaches
// nothing but what that one has pressed. A part of the UI that comes, goes or changes later, as when the service has
// answered, is told of here: then the moment begins anew for it. Other places and drags answer at once.
#pragma once

#include "engine/objects/object.h"

#include <vector>

namespace FirstLook {

void Begin(Object& part); // it has come, gone or changed

// Whether a press at this place may have meant this object. The path is what lies on top there and all above it in the tree.
bool Means(Vec2 place, Object& object, const std::vector<Ref<Object>>& path);

} // namespace FirstLook
