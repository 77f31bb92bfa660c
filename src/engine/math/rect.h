#pragma once

#include "engine/math/vec2.h"

#include <array>
#include <initializer_list>
#include <iterator>

// An upright rectangle from its lower left corner to its upper right one.
struct Rect
{
    Vec2 min, max;

    constexpr Vec2 Size() const { return max - min; }
    constexpr Vec2 Center() const { return (min + max) * 0.5f; }
    constexpr std::array<Vec2, 4> Corners() const { return {min, {max.x, min.y}, max, {min.x, max.y}}; }
    constexpr bool Contains(Vec2 p) const { return p.x >= min.x && p.y >= min.y && p.x < max.x && p.y < max.y; }
    constexpr bool Touches(const Rect& o) const // a shared edge is enough
    {
        return min.x <= o.max.x && min.y <= o.max.y && o.min.x <= max.x && o.min.y <= max.y;
    }
    constexpr bool operator==(const Rect&) const = default;
};

constexpr Rect Intersect(const Rect& a, const Rect& b) // without width or height where they don't meet
{
    const Vec2 min = Max(a.min, b.min);
    return {min, Max(min, Min(a.max, b.max))};
}

template <class Points = std::initializer_list<Vec2>>
constexpr Rect Around(const Points& points) // one at least
{
    Rect around{*std::begin(points), *std::begin(points)};
    for (const Vec2 point : points)
        around = {Min(around.min, point), Max(around.max, point)};
    return around;
}

// Room kept free inside (padding) or cut off (slices) at each side.
struct Insets
{
    float left = 0, right = 0, top = 0, bottom = 0;

    constexpr bool operator==(const Insets&) const = default;
};
