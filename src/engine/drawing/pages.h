// Pages: large textures that small pictures share, so that neighbours in drawing order go out in one draw call whatever
// atlas or font they come from. Pictures are placed when they are first needed and stay.
#pragma once

#include "engine/drawing/texture.h"
#include "engine/math/rect.h"

struct Picture
{
    const Texture* texture = nullptr;
    Rect uv;                  // min is the lower left corner; y of a texture goes down, so uv.min.y > uv.max.y
    bool fillsBorder = false; // it is not clear there
};

namespace Pages {

inline constexpr int kSize = 2048; // of a page, in pixels

// Copies the pixels into a page, with a margin that repeats their border, or into a texture of their own when they are
// too large to share one.
Picture Add(const Pixels& pixels);

// A spot of plain white, for what is drawn in its colour only.
const Picture& White();

} // namespace Pages
