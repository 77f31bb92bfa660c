// What a frame shows: the cameras' views of the world in their order, then the overlays, as the UI.
#pragma once

#include "engine/drawing/painter.h"
#include "engine/objects/object.h"

#include <functional>

namespace Drawing {

// Called each frame after the cameras, by ascending order, with the space set to UI units (y up, from the lower left
// corner of the window). Objects that an overlay draws have `drawnByOverlay` set on the root of their tree.
void AddOverlay(int order, std::function<void(Painter&)> paint);

// Gathers the frame for a window of so many pixels.
void Paint(Painter& painter, Vec2 screenPixels);

// Paints all that is to be seen below an object, sorted as in the world.
void PaintBelow(Painter& painter, const Object& object);

} // namespace Drawing
