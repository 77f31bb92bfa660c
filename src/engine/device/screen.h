// The game's window, or a picture of the same kind without any display.
//
// One UI unit is the same for layout, pointer positions and Screen::Size(): the design area of 1080 × 1920 is scaled to
// fit the window, and the longer side shows more. Pixels are of interest to the renderer only.
#pragma once

#include "engine/math/vec2.h"

#include <string>

namespace Screen {

inline constexpr Vec2 kDesignSize{1080, 1920};

Vec2 Size();           // in UI units
Vec2 Pixels();         // in pixels
float PixelsPerUnit(); // pixels of one UI unit
void SetResolution(int width, int height);

} // namespace Screen
