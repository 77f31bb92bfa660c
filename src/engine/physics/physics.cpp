/*
 * Answers questions about colliders from the entries of Overlaps, without asking Box2D. Area
 * questions share Touching; rays and circle casts share CastEach, which hands each hit to a
 * callback that keeps what its caller needs. Both call PhysicsWorld::Update first, so that a move
 * made just before the question counts.
 */
#include "engine/physics/physics.h"

#include "engine/physics/physics_world.h"

namespace {

std::vector<Collider*> Touching(const Shape& area, LayerMask layers)
{
    PhysicsWorld::Update();
    const Rect bounds = area.Bounds();
    std::vector<Collider*> found;
    // The tests go from cheap to costly: layer, bounds, then the exact distance, where 0 counts as
    // touching.
    for (const Overlaps::Entry& entry : Overlaps::All())
        if (entry.IsIn(layers) && entry.bounds.Touches(bounds) && Distance(entry.shape, area) <= 0)
            found.push_back(entry.collider);
    std::ranges::sort(found, {}, &Collider::Id);
    return found;
}

// Calls `found` for each collider that a moving circle touches.
template <class Found>
void CastEach(Vec2 from, float radius, Vec2 direction, float length, LayerMask layers, const Found& found)
{
    PhysicsWorld::Update();
    direction = direction.Normalized();
    const Vec2 to = from + direction * length, reach{radius, radius};
    const Rect way{Min(from, to) - reach, Max(from, to) + reach};
    Impact impact;
    // The hit point lies on the circle's rim: from (0, 0) to the right with radius 1, distance 4
    // and normal (-1, 0), the center is at (4, 0) and the point at (5, 0).
    for (const Overlaps::Entry& entry : Overlaps::All())
        if (entry.IsIn(layers) && entry.bounds.Touches(way) &&
            Cast(entry.shape, from, radius, direction, length, impact))
            found(Physics::Hit{entry.collider, impact.distance,
                               from + direction * impact.distance - impact.normal * radius, impact.normal});
}

// Equal distances are settled by id, so the result doesn't depend on the order of the slots.
bool IsNearer(const Physics::Hit& a, const Physics::Hit& b)
{
    return a.distance != b.distance ? a.distance < b.distance : a.collider->Id() < b.collider->Id();
}

} // namespace

std::vector<Collider*> Physics::At(Vec2 point, LayerMask layers)
{
    return Touching(Shape::Circle(point, 0), layers);
}

std::vector<Collider*> Physics::InCircle(Vec2 center, float radius, LayerMask layers)
{
    return Touching(Shape::Circle(center, radius), layers);
}

std::vector<Collider*> Physics::InBox(const Rect& box, LayerMask layers)
{
    return Touching(Shape::Box(box), layers);
}

std::optional<Physics::Hit> Physics::Ray(Vec2 from, Vec2 direction, float length, LayerMask layers)
{
    std::optional<Hit> first;
    CastEach(from, 0, direction, length, layers, [&](const Hit& hit) {
        if (!first || IsNearer(hit, *first))
            first = hit;
    });
    return first;
}

int Physics::CastCircle(std::span<Hit> hits, Vec2 from, float radius, Vec2 direction, float length, LayerMask layers,
                        bool triggers)
{
    size_t count = 0;
    CastEach(from, radius, direction, length, layers, [&](const Hit& hit) {
        if (hit.collider->IsTrigger() && !triggers)
            return;
        // Keeps `hits` sorted. With room for 2 and distances 3 and 5 in it, a hit at 4 replaces
        // the 5, while one at 6 finds its place at the end and is dropped. An empty span drops
        // everything.
        const auto place = std::upper_bound(hits.begin(), hits.begin() + count, hit, IsNearer);
        if (place == hits.end())
            return;
        count = std::min(count + 1, hits.size());
        std::move_backward(place, hits.begin() + count - 1, hits.begin() + count);
        *place = hit;
    });
    return static_cast<int>(count);
}

std::optional<float> Physics::Distance(const Collider& a, const Collider& b)
{
    PhysicsWorld::Update();
    const Shape *shapeA = PhysicsWorld::ShapeOf(a), *shapeB = PhysicsWorld::ShapeOf(b);
    if (!shapeA || !shapeB)
        return std::nullopt;
    return ::Distance(*shapeA, *shapeB);
}
