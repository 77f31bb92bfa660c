// What a frame shows: the cameras' views of the world in their order, then the overlays, as the UI.
#pragma once

#include "engine/drawing/painter.h"

#include <functional>

namespace Drawing {

// Called each frame after the cameras, by ascending order, with the space set to UI units (y up, from the lower left
// corner of the window). Objects that an overlay draws have `drawnByOverlay` set on the root of their tree.
void AddOverlay(int order, std::function<void(Painter&)> paint);

// Gathers the frame for a window of so many pixels; Renderer::Show puts it on the screen.
void Paint(Painter& painter, Vec2 screenPixels);

} // namespace Drawing
