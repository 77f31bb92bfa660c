// Colours that carry a meaning, such as a grade's, may be too dark for the ground they are written on.
#pragma once

#include "engine/math/color.h"

#include <algorithm>

// The same hue, light enough for a dark ground.
constexpr Color OnDark(Color color)
{
    constexpr float kDarkest = 0.68f; // brightness that still reads well in small letters
    const auto brightnessOf = [](Color c) { return 0.3f * c.r + 0.59f * c.g + 0.11f * c.b; };
    const float before = brightnessOf(color);
    if (before >= kDarkest)
        return color;
    // Brighter first, then paler: a mere mixture with white would be grey.
    const float strongest = std::max({color.r, color.g, color.b, 0.01f});
    const Color strong = (color * std::min(1 / strongest, kDarkest / std::max(before, 0.01f))).WithAlpha(color.a);
    const float brightness = brightnessOf(strong);
    const float white = std::max(kDarkest - brightness, 0.0f) / (1 - brightness);
    return (strong + (Color{} - strong) * white).WithAlpha(color.a);
}
