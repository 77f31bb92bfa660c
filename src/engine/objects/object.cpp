/*
 * Keeps the scene tree and runs the hooks that follow from changes to it. Components are
 * constructed, then created, then switched on by RefreshRunning, which compares what should run
 * with what does. Activity spreads downwards from RefreshActivity, while world places are cached,
 * dropped by PlaceChanged and worked out again by World. Since a hook may change the tree in the
 * middle of a walk, the walks that run hooks go over copies or search afresh, and check the flags
 * after each call.
 */
#include "engine/objects/object.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/templates/type.h"

#include <cassert>

namespace {
// Hands the object to Component's constructor, which takes no arguments, so derived classes
// needn't pass it on.
Object* constructingFor = nullptr; // the object whose component is being constructed
const TypeInfo* constructingType = nullptr;
} // namespace

Component::Component() : object(constructingFor), typeInfo(constructingType)
{
    assert(object && "components are made by Object::Add or a template");
}

void Component::SetEnabled(bool enable)
{
    enabled = enable;
    RefreshRunning();
}

void Component::Create()
{
    created = true;
    if (!RunHook(*this, [this] { OnCreated(); }))
        enabled = false; // half made: it doesn't take part
}

void Component::RefreshRunning()
{
    // An expired component can't start again, whatever its flags say.
    const bool shouldRun = enabled && created && object->activeInHierarchy && !Expired();
    if (running == shouldRun)
        return;
    // Set before the hook runs, so that a nested call from inside it sees the new state and
    // doesn't run the same hook twice.
    running = shouldRun;
    if (running) {
        World::List(*this);
        RunHook(*this, [this] { OnEnabled(); });
    } else
        RunHook(*this, [this] { OnDisabled(); });
}

void HookFailed(const Component& component, const std::exception& failure)
{
    static std::string last; // it may fail again in every frame
    const std::string text =
        fmt::format("{} of \"{}\": {}", component.Type().name, component.object->name, failure.what());
    // Only an unbroken repeat is held back; two failures that take turns are logged each time.
    if (std::exchange(last, text) != text)
        Log::Mistake("{}", text);
}

// ---- Components

Object::~Object()
{
    for (Component* component : components)
        delete component;
    for (Object* child : children)
        delete child;
}

Component& Object::Construct(const TypeInfo& type)
{
    assert(type.create && "an abstract component class cannot be created");
    // The outer values are put back afterwards, as a constructor may itself lead to another
    // component being constructed.
    Object* const outerObject = std::exchange(constructingFor, this);
    const TypeInfo* const outerType = std::exchange(constructingType, &type);
    Component* component = type.create();
    constructingFor = outerObject;
    constructingType = outerType;
    components.push_back(component);
    hooks |= type.hooks;
    return *component;
}

Component& Object::Add(const TypeInfo& type)
{
    Component& component = Construct(type);
    component.Create();
    component.RefreshRunning();
    return component;
}

void Object::CreateComponents()
{
    // A hook may add components and children, which are then created already, and may remove or destroy any of them.
    for (;;) {
        // Searches from the start each time, because the last hook may have changed the list.
        // Create sets `created` before its hook, so a hook that throws isn't tried again.
        const auto* next = FindEntry(components, false, &Component::created);
        if (!next)
            break;
        (*next)->Create();
        if (isDestroyed)
            return;
    }
    const std::vector<Object*> snapshot = children;
    for (Object* child : snapshot) {
        child->CreateComponents();
        if (isDestroyed)
            return;
    }
}

// ---- Tree

Object* Object::Child(int index) const
{
    return index >= 0 && index < static_cast<int>(children.size()) ? children[index] : nullptr;
}

int Object::SiblingIndex() const
{
    return parent ? static_cast<int>(std::ranges::find(parent->children, this) - parent->children.begin()) : 0;
}

void Object::SetSiblingIndex(int index)
{
    if (!parent)
        return;
    auto& siblings = parent->children;
    siblings.erase(std::ranges::find(siblings, this));
    // Clamped after the erase: among three siblings two are left, so an index of 5 becomes 2, the
    // last place.
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
}

void Object::Attach(Object* newParent)
{
    parent = newParent;
    parent->children.push_back(this);
}

// Leaves `parent` readable: code inside a destroyed object may still finish.
void Object::Detach()
{
    if (parent)
        std::erase(parent->children, this);
}

void Object::SetParent(Object* newParent, Keep keep)
{
    if (!newParent)
        newParent = &World::SceneRoot();
    // IsBelow is true for the object itself too, so neither it nor a descendant can become its
    // parent and close a loop.
    if (isDestroyed || newParent->IsBelow(*this))
        return;
    // Must be read before Attach, while the place still follows from the old parent.
    const Transform before = World();
    const bool moved = newParent != parent;
    Detach();
    Attach(newParent);
    if (moved && keep == Keep::WorldPlace)
        PlaceAs(before);
    // Needed when the local place is kept as well, since the world place then changes with the
    // parent.
    PlaceChanged();
    RefreshActivity();
    if (!moved)
        return;
    // The list is gathered before the first hook; `running` is read at each turn, so one that an
    // earlier hook switched off is passed over.
    for (Component* component : AllBelow<Component>())
        if (component->running && component->typeInfo->Has(TypeInfo::ParentChanged))
            RunHook(*component, [=] { component->OnParentChanged(); });
}

// Finds the local place that puts this at a world place; keeps the signs of the scale.
void Object::PlaceAs(const Transform& target)
{
    const Transform& above = parent->World();
    // Adding the origin makes Inverse cancel the parent's offset, which leaves the target's axes
    // as directions in the parent's space.
    const Vec2 right = above.Inverse(above.origin + target.x);
    const Vec2 up = above.Inverse(above.origin + target.y);
    local.position = above.Inverse(target.origin);
    // Each mirroring or negative scale swaps the handedness, so an odd number of them flips. If
    // the target disagrees, toggling `mirrored` corrects it and leaves the scale's signs alone.
    const bool flips = local.mirrored ^ (local.scale.x < 0) ^ (local.scale.y < 0);
    if (flips != (Cross(right, up) < 0))
        local.mirrored = !local.mirrored;
    // World negates the x axis when exactly one of these holds. Mirrored with scale 2 and rotation
    // 0, the axis is (-2, 0); turned back, it gives angle 0 again.
    const bool backwards = local.mirrored != (local.scale.x < 0);
    local.rotation = (backwards ? -right : right).Angle();
    local.scale = {std::copysign(right.Length(), local.scale.x), std::copysign(up.Length(), local.scale.y)};
}

bool Object::IsBelow(const Object& ancestor) const
{
    for (const Object* at = this; at; at = at->parent)
        if (at == &ancestor)
            return true;
    return false;
}

Object* Object::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    // Siblings may share a name: for "a/b", a first `a` without a `b` doesn't end the search.
    for (Object* child : children)
        if (child->name == first)
            if (Object* found = slash == std::string_view::npos ? child : child->Find(path.substr(slash + 1)))
                return found;
    return nullptr;
}

Object* Object::FindBelow(std::string_view exactName)
{
    if (name == exactName)
        return this;
    for (Object* child : children)
        if (Object* found = child->FindBelow(exactName))
            return found;
    return nullptr;
}

// ---- Activity

void Object::SetActive(bool active)
{
    if (activeSelf == active)
        return;
    activeSelf = active;
    RefreshActivity();
}

// Brings the sub-tree in line with the flags. A hook may change them again: the nested call then does the whole
// work and the outer ones stop.
void Object::RefreshActivity()
{
    const bool active = activeSelf && !heldInactive && parent && parent->activeInHierarchy;
    if (activeInHierarchy == active)
        return;
    activeInHierarchy = active;
    // Watchers hear of it before the components get OnDisabled.
    if (!active)
        NotifyStopped(false);
    const std::vector<Component*> ownComponents = components;
    for (Component* component : ownComponents) {
        component->RefreshRunning();
        if (activeInHierarchy != active)
            return;
    }
    const std::vector<Object*> ownChildren = children;
    for (Object* child : ownChildren) {
        // A child that a hook moved elsewhere was already refreshed by SetParent.
        if (child->parent == this)
            child->RefreshActivity();
        if (activeInHierarchy != active)
            return;
    }
}

void Object::NotifyStopped(bool destroyed)
{
    // A watcher may remove others while it is told; those are looked up in the live list and
    // skipped, as their pointers may no longer be valid.
    const std::vector<ObjectWatcher*> snapshot = watchers;
    for (ObjectWatcher* watcher : snapshot)
        if (Contains(watchers, watcher))
            watcher->OnObjectStopped(*this, destroyed);
}

void Object::ExpireTree()
{
    if (isDestroyed)
        return;
    // Set before the watchers are told, so a nested call returns at once.
    isDestroyed = true;
    NotifyStopped(true);
    for (Component* component : components)
        component->Expire();
    for (Object* child : children)
        child->ExpireTree();
    Expire();
}

// ---- Place

void Object::PlaceChanged()
{
    if (reportsMotion && !listedAsMoved)
        World::ListMoved(*this);
    // World works out the parent's place before its own, so a known place doesn't stand below an
    // unknown one.
    if (!worldKnown) // then none below is known either, and all of them have been reported
        return;
    worldKnown = false;
    for (Object* child : children)
        child->PlaceChanged();
}

const Transform& Object::World() const
{
    if (!worldKnown) {
        const Vec2 right = Vec2::FromAngle(local.rotation);
        const Vec2 up{-right.y, right.x};
        const Transform own{right * (local.mirrored ? -local.scale.x : local.scale.x), up * local.scale.y,
                            local.position};
        world = parent ? parent->World() * own : own;
        worldKnown = true;
    }
    return world;
}

void Object::SetPosition(Vec2 position)
{
    SetLocalPosition(parent ? parent->World().Inverse(position) : position);
}

void Object::SetRotation(float degrees)
{
    if (!parent)
        return SetLocalRotation(degrees);
    const Transform& above = parent->World();
    // A flipped parent reverses the sense of turning: with the parent at 30, a wanted 50 gives -20
    // locally instead of 20.
    SetLocalRotation(above.Flipped() ? above.Rotation() - degrees : degrees - above.Rotation());
}

void Object::LookAlong(Vec2 direction)
{
    // Mirroring points +x against the rotation's angle, hence the half turn.
    SetRotation(World().Flipped() ? direction.Angle() + 180 : direction.Angle());
}

void Object::SetLayer(int newLayer)
{
    if (layer == newLayer)
        return;
    layer = newLayer;
    if (reportsMotion && !listedAsMoved)
        World::ListMoved(*this);
}
