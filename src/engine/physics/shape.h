// Shape: what a collider covers in the world, and the geometry of two such things. Every shape is a convex core, a
// single point for a circle, grown by a radius.
#pragma once

#include "engine/math/rect.h"
#include "engine/math/transform.h"

#include <array>
#include <span>

struct Shape
{
    static constexpr int kMostPoints = 8;

    std::array<Vec2, kMostPoints> points; // counter-clockwise
    int count = 0;                        // none: touches nothing
    float radius = 0;

    static Shape Circle(Vec2 center, float radius);
    static Shape Box(const Rect& box);
    // Convex points of a thing that stands so in the world; no shape when they enclose nothing.
    static Shape Polygon(std::span<const Vec2> points, const Transform& place);

    bool IsCircle() const { return count == 1; }
    Rect Bounds() const;
    bool operator==(const Shape&) const = default;
};

struct Gap
{
    float distance; // below 0 inside
    Vec2 normal;    // from the shape to the point
};
Gap Measure(const Shape& shape, Vec2 point);

// Between two surfaces, 0 or less when they touch. Both must have points.
float Distance(const Shape& a, const Shape& b);

// How a circle that moves along `direction` (of length 1) meets a shape. False when it doesn't within the length.
struct Impact
{
    float distance;
    Vec2 normal; // of the shape's surface
};
bool Cast(const Shape& shape, Vec2 from, float radius, Vec2 direction, float length, Impact& impact);
