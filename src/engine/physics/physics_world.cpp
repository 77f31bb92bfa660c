/*
 * Holds the colliders' state in two places: the entries of Overlaps, which Update refreshes before
 * a question or a step, and Box2D's bodies and fixtures, which UpdateSolids refreshes only within
 * a step. Changes wait in lists, and a flag on each listed collider or body keeps it from being
 * listed twice. A step brings Box2D up to date, lets it move the bodies, writes their positions
 * back to the objects and takes those in again. Only then are bumps and contacts reported, since
 * the hooks may change anything.
 */
#include "engine/physics/physics_world.h"

#include "engine/objects/world.h"
#include "engine/time/loop.h"

#include <box2d/box2d.h>

namespace {

constexpr auto kStep = static_cast<float>(Time::kPhysicsStep);
constexpr int kVelocityRounds = 6, kPositionRounds = 2;
constexpr float kSamePlace = 1e-5f, kSameShape = 1e-4f; // less is the rounding of world positions

std::optional<b2World> world;
std::vector<Object*> moved;
std::vector<Ref<Collider>> unread;                        // changed since the last Update
std::vector<Ref<Collider>> changedSolids, movedColliders; // since the last step, by their first change
std::vector<Ref<Body>> movedBodies;

b2Vec2 ToBox2D(Vec2 v)
{
    return {v.x, v.y};
}
Vec2 FromBox2D(b2Vec2 v)
{
    return {v.x, v.y};
}
bool IsFinite(Vec2 v)
{
    return std::isfinite(v.x) && std::isfinite(v.y);
}

// T must be the type that was stored: a fixture carries its Collider, a Box2D body its Body, or
// null when it belongs to an obstacle.
template <class T>
T* OwnerOf(auto* thing)
{
    return reinterpret_cast<T*>(thing->GetUserData().pointer);
}

// A new touch of two solid colliders, noted while Box2D is stepping and told afterwards by
// ReportBumps. Both sides get the same points, each with the normal that points towards itself.
struct Bump
{
    Collider* a;
    Collider* b;
    std::vector<BumpPoint> onA, onB;
};
std::vector<Bump> bumps;

class Rules final : public b2ContactFilter, public b2ContactListener
{
public:
    // Solid colliders follow the same rule as Overlaps, so layers and owners count alike for both.
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override
    {
        return PhysicsWorld::MayMeet(*OwnerOf<Collider>(a), *OwnerOf<Collider>(b));
    }
    void BeginContact(b2Contact* contact) override
    {
        Collider* a = OwnerOf<Collider>(contact->GetFixtureA());
        Collider* b = OwnerOf<Collider>(contact->GetFixtureB());
        if (!Hears(*a, TypeInfo::Bumped) && !Hears(*b, TypeInfo::Bumped))
            return;
        b2WorldManifold where;
        contact->GetWorldManifold(&where);
        const Vec2 fromAToB = FromBox2D(where.normal);
        Bump& bump = bumps.emplace_back(Bump{a, b, {}, {}});
        for (int i = 0; i < contact->GetManifold()->pointCount; ++i) {
            bump.onA.push_back({FromBox2D(where.points[i]), -fromAToB});
            bump.onB.push_back({FromBox2D(where.points[i]), fromAToB});
        }
    }
} rules;

b2Body* NewSolid(b2BodyType type, Vec2 position, Body* owner)
{
    // Begun anew whenever it is empty, so that a battle doesn't depend on the one before.
    if (!world || world->GetBodyCount() == 0) {
        // Replacing the world destroys the old one. With no bodies left in it, no Body or Collider
        // can still point into it. The filter and the listener belong to the world and have to be
        // set again.
        world.emplace(b2Vec2_zero);
        world->SetAllowSleeping(false);
        world->SetContactFilter(&rules);
        world->SetContactListener(&rules);
    }
    b2BodyDef definition;
    definition.type = type;
    definition.position = ToBox2D(position);
    definition.fixedRotation = true;
    definition.allowSleep = false;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(owner);
    return world->CreateBody(&definition);
}

// Writes a shape into Box2D's form, relative to `origin`. False when it held the same already.
bool Write(const Shape& shape, Vec2 origin, b2CircleShape& circle)
{
    const b2Vec2 center = ToBox2D(shape.points[0] - origin);
    if (b2Distance(center, circle.m_p) < kSameShape && std::abs(shape.radius - circle.m_radius) < kSameShape)
        return false;
    circle.m_p = center;
    circle.m_radius = shape.radius;
    return true;
}
bool Write(const Shape& shape, Vec2 origin, b2PolygonShape& polygon)
{
    bool same = polygon.m_count == shape.count;
    for (int i = 0; i < shape.count && same; ++i)
        same = b2Distance(ToBox2D(shape.points[i] - origin), polygon.m_vertices[i]) < kSameShape;
    // An unchanged shape is left alone, which spares Solidify from moving the fixture in the broad
    // phase.
    if (same)
        return false;
    polygon.m_count = shape.count;
    polygon.m_centroid.SetZero();
    // Filled in by hand: b2PolygonShape::Set may start at another corner, and the comparison above
    // goes index by index. The normals point outwards only if the corners run counterclockwise: a
    // bottom side along (1, 0) gets (0, -1).
    for (int i = 0; i < shape.count; ++i) {
        const Vec2 side = shape.points[(i + 1) % shape.count] - shape.points[i];
        polygon.m_vertices[i] = ToBox2D(shape.points[i] - origin);
        polygon.m_normals[i] = ToBox2D(Vec2{side.y, -side.x}.Normalized());
        polygon.m_centroid += 1.f / static_cast<float>(shape.count) * polygon.m_vertices[i];
    }
    return true;
}

// The casts rely on `into` being of the shape's own kind; Solidify removes a fixture of the other
// kind beforehand.
bool Write(const Shape& shape, Vec2 origin, b2Shape* into)
{
    return shape.IsCircle() ? Write(shape, origin, static_cast<b2CircleShape&>(*into))
                            : Write(shape, origin, static_cast<b2PolygonShape&>(*into));
}

const bool addedToLoop = Loop::Add(Loop::Stage::Physics, &PhysicsWorld::Step);

} // namespace

void PhysicsWorld::Step()
{
    UpdateSolids();
    MoveBodies();
    // Once more, because MoveBodies has moved objects: FindContacts must see the colliders where
    // they are now.
    UpdateSolids();
    Overlaps::FindContacts();
    ReportBumps();
    Overlaps::Report();
}

// ---- Keeping up

void PhysicsWorld::ListChanged(Collider& collider)
{
    // Two flags, because the lists are emptied at different times: a question between two steps
    // clears `unread`, but Box2D still has to hear of the change.
    if (!std::exchange(collider.unread, true))
        unread.push_back(collider);
    if (!std::exchange(collider.changed, true))
        changedSolids.push_back(collider);
}

void PhysicsWorld::Update()
{
    for (const Ref<Collider>& collider : unread) // first: a moved one may have lost its body
        if (collider)
            Bind(*collider);
    World::TakeMoved(moved);
    for (Object* object : moved) {
        object->World(); // so that its next move is listed
        for (Component* component : object->Components())
            if (&component->Type() == &TypeOf<Body>()) {
                auto& body = static_cast<Body&>(*component);
                // Only listed here: Box2D must not hear of the move before the next step.
                if (!std::exchange(body.moved, true))
                    movedBodies.push_back(body);
            } else if (&component->Type() == &TypeOf<Collider>()) {
                auto& collider = static_cast<Collider&>(*component);
                Refresh(collider);
                if (!collider.trigger && !std::exchange(collider.moved, true))
                    movedColliders.push_back(collider);
            }
    }
    // Now those that changed, whether they moved or not. Bind has run for them above, and Refresh
    // needs the `isolated` that it sets.
    for (const Ref<Collider>& collider : unread)
        if (collider) {
            collider->unread = false;
            Refresh(*collider);
        }
    unread.clear();
}

void PhysicsWorld::UpdateSolids()
{
    Update();
    // For example, when a Body is switched on above an obstacle, the fixture's owner is null but
    // BodyOf gives the Body. The fixture goes, and Solidify below makes a new one on the Body.
    for (const Ref<Collider>& collider : changedSolids) // first: a moved one may have lost its body
        if (collider && collider->fixture && OwnerOf<Body>(collider->fixture->GetBody()) != BodyOf(*collider))
            RemoveFixture(*collider);
    // Bodies come before their colliders, since Solidify writes shapes relative to the object's
    // position and leaves the Box2D body where it stands.
    for (const Ref<Body>& body : movedBodies)
        if (body) {
            body->moved = false;
            Follow(*body);
        }
    for (const Ref<Collider>& collider : movedColliders)
        if (collider) {
            collider->moved = false;
            Solidify(*collider);
        }
    for (const Ref<Collider>& collider : changedSolids)
        if (collider) {
            collider->changed = false;
            Solidify(*collider);
        }
    movedBodies.clear();
    movedColliders.clear();
    changedSolids.clear();
}

// A Body that is switched off counts as none, so its colliders are treated as obstacles.
Body* PhysicsWorld::BodyOf(const Collider& collider)
{
    Body* body = collider.object->GetAbove<Body>();
    return body && body->ActiveAndEnabled() ? body : nullptr;
}

void PhysicsWorld::Bind(Collider& collider)
{
    if (collider.slot < 0)
        return;
    const Body* body = BodyOf(collider);
    Overlaps::Entry& entry = Overlaps::At(collider.slot);
    entry.trigger = collider.trigger;
    entry.isolated = body && !body->simulated;
    // Colliders under one Body share its id and so don't touch each other; without a Body, those
    // on the same object do.
    entry.owner = body ? body->Id() : collider.object->Id();
}

void PhysicsWorld::Refresh(Collider& collider)
{
    if (collider.slot < 0)
        return;
    Overlaps::Entry& entry = Overlaps::At(collider.slot);
    const int layer = collider.object->Layer();
    // Layer 3 gives the bit 8. An isolated collider gets no bit, so that IsIn fails for any mask.
    entry.layer = entry.isolated ? 0 : 1u << layer;
    entry.meets = collider.Meets().bits;
    Overlaps::SetShape(entry, collider.InWorld());
}

// Gives Box2D what Overlaps knows.
void PhysicsWorld::Solidify(Collider& collider)
{
    if (collider.slot < 0)
        return;
    const Overlaps::Entry& entry = Overlaps::At(collider.slot);
    if (collider.trigger || entry.isolated || !entry.shape.count)
        return RemoveFixture(collider);
    // A fixture can't change its kind of shape, so going from circle to polygon takes a new one.
    const b2Shape::Type type = entry.shape.IsCircle() ? b2Shape::e_circle : b2Shape::e_polygon;
    if (collider.fixture && collider.fixture->GetType() != type)
        RemoveFixture(collider);
    const bool sameRules = collider.solidLayer == entry.layer && collider.solidMeets == entry.meets;
    collider.solidLayer = entry.layer;
    collider.solidMeets = entry.meets;
    if (!collider.fixture)
        return AddFixture(collider, entry);
    // Makes Box2D ask ShouldCollide again; contacts that exist already would otherwise keep the
    // old answer.
    if (!sameRules)
        collider.fixture->Refilter();
    collider.fixture->SetRestitution(collider.bounce);

    // The Box2D body of an obstacle stands in its middle. That of a Body may still have to follow its object.
    b2Body* solid = collider.fixture->GetBody();
    const Body* body = OwnerOf<Body>(solid);
    const Vec2 origin = body ? body->object->Position() : entry.center;
    // An obstacle that only moves keeps its corners relative to its center, so nothing is reshaped
    // and the difference in position alone triggers the SetTransform.
    const bool reshaped = Write(entry.shape, origin, collider.fixture->GetShape());
    if (reshaped || (!body && FromBox2D(solid->GetPosition()) != origin))
        solid->SetTransform(body ? solid->GetPosition() : ToBox2D(origin), 0); // tells the broad phase, too
}

void PhysicsWorld::AddFixture(Collider& collider, const Overlaps::Entry& entry)
{
    const Body* body = BodyOf(collider);
    const Vec2 origin = body ? body->object->Position() : entry.center;
    // These may live on the stack, because CreateFixture copies the shape.
    b2CircleShape circle;
    b2PolygonShape polygon;
    b2Shape* shape = entry.shape.IsCircle() ? static_cast<b2Shape*>(&circle) : &polygon;
    Write(entry.shape, origin, shape);

    // The density stays at its default of 0, so that adding a fixture doesn't replace the mass
    // from SetMass.
    b2FixtureDef definition;
    definition.shape = shape;
    definition.friction = 0;
    definition.restitution = collider.bounce;
    // Box2D swallows the bounce of impacts slower than this threshold; with 0, slow ones bounce
    // too.
    definition.restitutionThreshold = 0;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
    // Solidify has turned isolated colliders away, so a Body found here is a simulated one, for
    // which Add creates the Box2D body.
    b2Body* solid = body ? body->solid : NewSolid(b2_staticBody, origin, nullptr);
    collider.fixture = solid->CreateFixture(&definition);
}

void PhysicsWorld::RemoveFixture(Collider& collider)
{
    b2Fixture* fixture = std::exchange(collider.fixture, nullptr);
    if (!fixture)
        return;
    b2Body* solid = fixture->GetBody();
    if (Body* body = OwnerOf<Body>(solid)) {
        solid->DestroyFixture(fixture);
        // DestroyFixture works the mass out anew from the densities, which are 0 here, so it has
        // to be set again.
        SetMass(*body);
    } else
        world->DestroyBody(solid);
}

const Shape* PhysicsWorld::ShapeOf(const Collider& collider)
{
    const Shape* shape = collider.slot >= 0 ? &Overlaps::At(collider.slot).shape : nullptr;
    return shape && shape->count ? shape : nullptr;
}

bool PhysicsWorld::MayMeet(const Collider& a, const Collider& b)
{
    return Overlaps::MayMeet(Overlaps::At(a.slot), Overlaps::At(b.slot));
}

// ---- Bodies

void PhysicsWorld::Add(Body& body)
{
    // A body that isn't simulated gets no Box2D body, but its colliders are still listed, so that
    // Bind marks them as isolated.
    if (body.simulated) {
        body.known = body.object->Position();
        body.solid = NewSolid(b2_dynamicBody, IsFinite(body.known) ? body.known : Vec2{}, &body);
        SetMass(body);
    }
    ListColliders(body);
}

void PhysicsWorld::Remove(Body& body)
{
    if (b2Body* solid = std::exchange(body.solid, nullptr)) {
        // DestroyBody takes the fixtures with it, so the colliders have to let go of them first.
        // Being listed below, they get new ones in the next step if they are still on and solid.
        for (b2Fixture* fixture = solid->GetFixtureList(); fixture; fixture = fixture->GetNext())
            OwnerOf<Collider>(fixture)->fixture = nullptr;
        world->DestroyBody(solid);
    }
    ListColliders(body);
}

void PhysicsWorld::ListColliders(Body& body)
{
    for (Collider* collider : body.object->AllBelow<Collider>())
        ListChanged(*collider);
}

void PhysicsWorld::SetMass(Body& body)
{
    // No inertia is needed, as the rotation is fixed. Box2D takes a mass of 0 or less as 1 for a
    // dynamic body.
    const b2MassData mass{body.mass, b2Vec2_zero, 0};
    if (body.solid)
        body.solid->SetMassData(&mass);
}

// Code, a tween or a clip has put the object elsewhere.
void PhysicsWorld::Follow(Body& body)
{
    const Vec2 position = body.object->Position();
    // `known` is where Box2D and the object last agreed, so a position that MoveBodies itself
    // wrote isn't sent back.
    if (!body.solid || position == body.known || !IsFinite(position))
        return;
    body.known = position;
    body.solid->SetTransform(ToBox2D(position), 0);
}

void PhysicsWorld::MoveBodies()
{
    if (!world)
        return;
    for (b2Body* solid = world->GetBodyList(); solid; solid = solid->GetNext())
        if (const Body* body = OwnerOf<Body>(solid)) {
            // `step` is a distance for this one step. If kStep were 0.02, a step of 0.1 would
            // become a velocity of 5, and collisions can still cut it short.
            const Vec2 velocity = body->step ? *body->step / kStep : body->velocity;
            solid->SetLinearVelocity(IsFinite(velocity) ? ToBox2D(velocity) : b2Vec2_zero);
        }
    world->Step(kStep, kVelocityRounds, kPositionRounds);
    for (b2Body* solid = world->GetBodyList(); solid; solid = solid->GetNext()) {
        Body* body = OwnerOf<Body>(solid);
        if (!body)
            continue;
        // After a `step`, the body's own velocity stays as it was, since Box2D's was only made up
        // for that distance. Otherwise the body takes over what collisions have left of it.
        if (!std::exchange(body->step, std::nullopt))
            body->velocity = FromBox2D(solid->GetLinearVelocity());
        const Vec2 position = FromBox2D(solid->GetPosition());
        // Small moves aren't lost, because `known` stays put: at 4e-6 a step, the third one
        // reaches 1.2e-5 and is written.
        if (Distance(position, body->known) < kSamePlace)
            continue;
        body->object->SetPosition(position);
        // Read back instead of using `position`: rounding may have altered it, and the exact
        // comparison in Follow would take that for a move.
        body->known = body->object->Position();
    }
}

void PhysicsWorld::ReportBumps()
{
    // Sorted by age, so that the order of the hooks doesn't hang on the order in which Box2D found
    // the contacts.
    std::ranges::sort(bumps, {}, [](const Bump& bump) { return Creation(*bump.a, *bump.b); });
    for (const Bump& bump : bumps) {
        // The hook of an earlier bump may have switched one of the two off.
        if (bump.a->slot < 0 || bump.b->slot < 0)
            continue;
        Tell(*bump.a, TypeInfo::Bumped, [&](Component& hearer) { hearer.OnBumped(*bump.a, *bump.b, bump.onA); });
        Tell(*bump.b, TypeInfo::Bumped, [&](Component& hearer) { hearer.OnBumped(*bump.b, *bump.a, bump.onB); });
    }
    bumps.clear();
}
