/*
 * Builds convex shapes in world coordinates and finds how far a point is from one, how far two are
 * apart, and where a moving circle first meets one. Measure is the base of the rest: Distance uses
 * it whenever one side is a circle and leaves pairs of polygons to Box2D, and Cast asks it whether
 * the circle touches from the start. The side normals point outwards only for counter-clockwise
 * points, so Polygon reverses any others.
 */
#include "engine/physics/shape.h"

#include <box2d/b2_distance.h>

namespace {

constexpr float kLeastArea = 1e-8f;
constexpr float kTouching = 1e-6f; // the precision of b2Distance

// The proxy keeps a pointer to `points`, not a copy, so the caller's array must outlive it.
b2DistanceProxy Core(const Shape& shape, std::array<b2Vec2, Shape::kMostPoints>& points)
{
    for (int i = 0; i < shape.count; ++i)
        points[i].Set(shape.points[i].x, shape.points[i].y);
    b2DistanceProxy proxy;
    proxy.Set(points.data(), shape.count, 0);
    return proxy;
}

} // namespace

Shape Shape::Circle(Vec2 center, float radius)
{
    return {.points = {center}, .count = 1, .radius = radius};
}

Shape Shape::Box(const Rect& box)
{
    return {
        .points = {box.min, Vec2{box.max.x, box.min.y}, box.max, Vec2{box.min.x, box.max.y}}, .count = 4, .radius = 0};
}

Shape Shape::Polygon(std::span<const Vec2> points, const Transform& place)
{
    Shape shape;
    float area = 0; // below 0 when the points run clockwise
    for (Vec2 point : points.first(std::min<size_t>(points.size(), kMostPoints))) {
        const int i = shape.count++;
        shape.points[i] = place.Apply(point);
        // Sums triangles that fan out from the first point, so fewer than three points leave 0.
        // For (0,0), (0,1), (1,0) the sum is -0.5, and the order gets reversed.
        if (i > 1)
            area += Cross(shape.points[i - 1] - shape.points[0], shape.points[i] - shape.points[0]) * 0.5f;
    }
    if (area < 0)
        std::reverse(shape.points.begin(), shape.points.begin() + shape.count);
    // Asked this way round, a NaN area fails as well.
    if (!(std::abs(area) > kLeastArea && std::isfinite(area)))
        shape.count = 0;
    return shape;
}

Rect Shape::Bounds() const
{
    const Rect bounds = Around(std::span(points).first(static_cast<size_t>(std::max(count, 1))));
    const Vec2 reach{radius, radius};
    return {bounds.min - reach, bounds.max + reach};
}

Gap Measure(const Shape& shape, Vec2 point)
{
    if (shape.IsCircle()) {
        const Vec2 away = point - shape.points[0];
        return {away.Length() - shape.radius, away.Normalized()};
    }
    // Inside, the nearest side line counts; outside, the nearest point of a side.
    Gap inside{-INFINITY, {}}, outside{INFINITY, {}};
    // For a box from (0,0) to (2,2), the point (1.5,1) has its largest depth, -0.5, at the right
    // side. The point (3,3) is only 1 beyond the side lines, but 1.41 from the corner, so outside
    // needs the clamped distance.
    for (int i = 0; i < shape.count; ++i) {
        const Vec2 start = shape.points[i];
        const Vec2 side = shape.points[(i + 1) % shape.count] - start;
        const Vec2 normal = Vec2{side.y, -side.x}.Normalized();
        if (const float depth = Dot(normal, point - start); depth > inside.distance)
            inside = {depth, normal};
        const float along = std::clamp(Dot(point - start, side) / side.LengthSquared(), 0.f, 1.f);
        const Vec2 away = point - (start + side * along);
        if (const float length = away.Length(); length < outside.distance)
            outside = {length, length > 1e-5f ? away / length : normal};
    }
    Gap gap = inside.distance <= 0 ? inside : outside;
    gap.distance -= shape.radius;
    return gap;
}

float Distance(const Shape& a, const Shape& b)
{
    if (b.IsCircle())
        return Measure(a, b.points[0]).distance - b.radius;
    if (a.IsCircle())
        return Measure(b, a.points[0]).distance - a.radius;

    std::array<b2Vec2, Shape::kMostPoints> pointsA, pointsB;
    b2DistanceInput input{Core(a, pointsA), Core(b, pointsB), {}, {}, false};
    // The points are in world coordinates already. Overlapping polygons give 0 here, not a depth.
    input.transformA.SetIdentity();
    input.transformB.SetIdentity();
    b2SimplexCache cache{};
    b2DistanceOutput output;
    b2Distance(&output, &cache, &input);
    return output.distance <= kTouching ? 0 : output.distance;
}

bool Cast(const Shape& shape, Vec2 from, float radius, Vec2 direction, float length, Impact& impact)
{
    // A circle that touches at the start hits at 0; without a usable normal, the impact faces
    // against the movement.
    if (const Gap gap = Measure(shape, from); gap.distance <= radius) {
        impact = {0, gap.normal == Vec2{} ? -direction : gap.normal};
        return true;
    }
    // The circle's centre enters the shape grown by the circle: at a moved-out side or at the round of a corner.
    const float reach = shape.radius + radius;
    // Stays infinite when nothing is hit, which fails the comparison with a finite length at the
    // end.
    impact.distance = INFINITY;
    for (int i = 0; i < shape.count; ++i) {
        const Vec2 corner = shape.points[i];
        const Vec2 toStart = from - corner;
        if (!shape.IsCircle()) {
            const Vec2 side = shape.points[(i + 1) % shape.count] - corner;
            const Vec2 normal = Vec2{side.y, -side.x}.Normalized();
            // With the box from (0,0) to (2,2), radius 0.5, start (5,1) and direction (-1,0), the
            // right side gives (3 - 0.5) / 1 = 2.5. A parallel path divides by 0 here, but the
            // test of `approach` drops it.
            const float approach = -Dot(direction, normal);
            const float distance = (Dot(toStart, normal) - reach) / approach;
            const float along = Dot(toStart + direction * distance, side);
            if (approach > 0 && distance >= 0 && distance < impact.distance && along >= 0 &&
                along <= side.LengthSquared())
                impact = {distance, normal};
        }
        // From (5,2.3) instead, the path passes beyond the right side, and the corner (2,2)
        // decides: middle is 3, square 0.16, so the hit is at 2.6 with normal (0.8,0.6).
        const float middle = -Dot(toStart, direction);
        const float square = middle * middle - toStart.LengthSquared() + reach * reach;
        if (reach <= 0 || square < 0)
            continue;
        const float distance = middle - std::sqrt(square);
        if (distance >= 0 && distance < impact.distance)
            impact = {distance, (toStart + direction * distance) / reach};
    }
    return impact.distance <= length;
}
