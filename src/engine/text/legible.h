// Colours that carry a meaning, such as a grade's, may be too dark for the ground they are written on.
#pragma once

#include "engine/math/color.h"

// The same hue, light enough for a dark ground.
constexpr Color OnDark(Color color)
{
    constexpr float kDarkest = 0.6f; // brightness that still reads well in small letters
    const float brightness = 0.3f * color.r + 0.59f * color.g + 0.11f * color.b;
    if (brightness >= kDarkest)
        return color;
    const float white = (kDarkest - brightness) / (1 - brightness);
    return (color + (Color{} - color) * white).WithAlpha(color.a);
}
