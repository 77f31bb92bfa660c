/*
 * Calculates with colours part by part, alpha included and without clamping, so sums and products
 * may leave 0 to 1; the default, opaque white, changes nothing when multiplied.
 */
#pragma once

// Straight (not premultiplied) colour, each part from 0 to 1.
struct Color
{
    float r = 1, g = 1, b = 1, a = 1;

    constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    constexpr Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    constexpr Color operator-(Color o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    constexpr bool operator==(const Color&) const = default;
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
