/*
 * Copies pixels into a texture and keeps one rectangle around what was written.
 */
#include "engine/drawing/texture.h"

#include <algorithm>
#include <cassert>

Texture::Texture(int width, int height) : pixels(width, height) {}

Texture::Texture(Pixels newPixels) : pixels(std::move(newPixels))
{
    dirtyRight = pixels.width;
    dirtyBottom = pixels.height;
}

void Texture::Write(int x, int y, const Pixels& part)
{
    assert(x >= 0 && y >= 0 && x + part.width <= pixels.width && y + part.height <= pixels.height);
    for (int row = 0; row < part.height; ++row)
        std::copy_n(&part.data[size_t(row) * part.width], part.width, &pixels.At(x, y + row));
    // Equal left and right mean an empty rectangle, which starts afresh at this part. Otherwise it
    // grows: columns 0 to 4 and then 10 to 12 give 0 to 12, gap included.
    const bool clean = dirtyRight == dirtyLeft;
    dirtyLeft = clean ? x : std::min(dirtyLeft, x);
    dirtyTop = clean ? y : std::min(dirtyTop, y);
    dirtyRight = clean ? x + part.width : std::max(dirtyRight, x + part.width);
    dirtyBottom = clean ? y + part.height : std::max(dirtyBottom, y + part.height);
}
