/*
 * Keeps a collider's settings and builds its Shape in the world on demand. The setters for size,
 * offset, bounce and layers end in Changed, which lists the collider with PhysicsWorld while it is
 * on. OnEnabled takes a slot in Overlaps and OnDisabled gives it back; a slot of -1 means off.
 */
#include "engine/physics/collider.h"

#include "engine/device/log.h"
#include "engine/physics/physics_world.h"

namespace {

float LargerScale(const Object& object)
{
    const Vec2 scale = object.Scale();
    return std::max(scale.x, scale.y);
}

// From world to own units: 3 at scale 2 is 1.5. A scale of 0 gives 0 instead of a division by it.
float Part(float whole, float scale)
{
    return scale > 0 ? whole / scale : 0;
}

} // namespace

void Collider::Describe(TypeBuilder<Collider>& type)
{
    FIELDS(type, circle, box, polygon, offset, trigger, bounce, excludes);
    OPTIONAL_FIELDS(type, receiver);
}

// ---- Settings

void Collider::Changed()
{
    if (slot >= 0)
        PhysicsWorld::ListChanged(*this);
}

void Collider::SetTrigger(bool isTrigger)
{
    if (trigger == isTrigger)
        return;
    trigger = isTrigger;
    if (slot < 0)
        return;
    // Off and on again gives it another slot, so old contacts end and new ones begin.
    OnDisabled(); // its contacts are of another kind from here on
    OnEnabled();
}

void Collider::SetBounce(float newBounce)
{
    bounce = newBounce;
    Changed();
}

void Collider::SetExcludes(LayerMask layers)
{
    excludes = layers;
    Changed();
}

void Collider::SetRadius(float radius)
{
    // InWorld takes a polygon first, then a box, so both must go before the circle counts.
    polygon.clear();
    box = {};
    circle = radius;
    Changed();
}

void Collider::SetSize(Vec2 size)
{
    polygon.clear();
    circle = 0;
    box = size;
    Changed();
}

void Collider::SetOffset(Vec2 newOffset)
{
    offset = newOffset;
    Changed();
}

// ---- In the world

Vec2 Collider::WorldCenter() const
{
    return object->World().Apply(offset);
}

float Collider::WorldRadius() const
{
    return circle * LargerScale(*object);
}

void Collider::SetWorldRadius(float radius)
{
    SetRadius(Part(radius, LargerScale(*object)));
}

void Collider::SetWorldSize(Vec2 size)
{
    const Vec2 scale = object->Scale();
    SetSize({Part(size.x, scale.x), Part(size.y, scale.y)});
}

Shape Collider::InWorld() const
{
    if (polygon.empty() && box == Vec2{}) {
        const float radius = WorldRadius();
        const Vec2 center = WorldCenter();
        // One NaN or infinite part spoils the sum, so a single test covers all three.
        return radius > 0 && std::isfinite(center.x + center.y + radius) ? Shape::Circle(center, radius) : Shape();
    }
    Transform place = object->World();
    // The offset is in the origin now, and the corners lie around it: a box of 2,1 spans -1 to 1
    // and -0.5 to 0.5.
    place.origin = WorldCenter();
    return polygon.empty() ? Shape::Polygon(Rect{box * -0.5f, box * 0.5f}.Corners(), place)
                           : Shape::Polygon(polygon, place);
}

std::vector<Collider*> Collider::Contacts() const
{
    return Overlaps::ContactsOf(*this);
}

// ---- Life

void Collider::OnCreated()
{
    if (polygon.size() > Shape::kMostPoints)
        Log::Error("The collider of \"{}\" has more than {} corners", object->name, Shape::kMostPoints);
}

void Collider::OnEnabled()
{
    object->reportsMotion = true;
    slot = Overlaps::Add(*this);
    PhysicsWorld::ListChanged(*this);
}

void Collider::OnDisabled()
{
    Overlaps::Remove(std::exchange(slot, -1));
    PhysicsWorld::RemoveFixture(*this);
}

void Collider::OnRemoved()
{
    // Ends its contacts while the collider still exists; FreeDestroyed deletes it after the hooks.
    Overlaps::ReportRemoved();
}

void Collider::OnParentChanged()
{
    PhysicsWorld::ListChanged(*this);
}
