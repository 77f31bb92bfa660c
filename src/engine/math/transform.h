#pragma once

#include "engine/math/vec2.h"

// Where a thing's own axes lie in the world: a point p of the thing is at origin + x * p.x + y * p.y.
struct Transform
{
    Vec2 x{1, 0}, y{0, 1}, origin;

    constexpr Vec2 Apply(Vec2 p) const { return origin + x * p.x + y * p.y; }
    constexpr Vec2 ApplyDirection(Vec2 d) const { return x * d.x + y * d.y; }

    // A point given in the world, in the thing's own axes; the origin when the thing is scaled to nothing.
    constexpr Vec2 Inverse(Vec2 p) const
    {
        const float area = Cross(x, y);
        if (area == 0)
            return {};
        const Vec2 d = p - origin;
        return {Cross(d, y) / area, Cross(x, d) / area};
    }

    constexpr Transform operator*(const Transform& inner) const
    {
        return {ApplyDirection(inner.x), ApplyDirection(inner.y), Apply(inner.origin)};
    }

    constexpr bool Flipped() const { return Cross(x, y) < 0; } // mirrored an odd number of times
    Vec2 Scale() const { return {x.Length(), y.Length()}; }
    float Rotation() const { return Flipped() ? (-x).Angle() : x.Angle(); }
    constexpr bool operator==(const Transform&) const = default;
};
