// Letters on the shared pages, drawn once for each size in screen pixels that texts have.
#pragma once

#include "engine/drawing/pages.h"
#include "engine/text/face.h"

struct GlyphPicture
{
    Picture picture; // no texture for blanks
    Vec2 corner;     // of its lower left corner, in pixels from the letter's origin
    Vec2 size;       // in pixels
};

// The nearest pixel size there are pictures for: letters are drawn at steps of half a pixel.
float PictureSize(float pixelSize);

// `x` is where the letter stands, in pixels, and becomes whole. Small letters have pictures for quarters of a pixel, so
// that the gaps between them stay even. With a rim, in pixels, it is the shape behind the letter.
const GlyphPicture& GetGlyphPicture(const Face& face, uint32_t glyph, float pixelSize, bool italic, float& x,
                                    float rim = 0);
