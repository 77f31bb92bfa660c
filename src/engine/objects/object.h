// Object: a node of the scene tree with a name, a place and components.
//
// - Any hook may create, destroy, move or switch off anything, itself included. Destroy empties every Ref at once;
//   the memory is freed at the end of the frame, so code that runs inside a destroyed object may finish.
// - Activating and deactivating run the hooks of the whole sub-tree inside the call.
// - A place is kept relative to the parent; the world place is worked out when asked for.
#pragma once

#include "engine/math/transform.h"
#include "engine/objects/ref.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Component;
class Object;
class TypeInfo;
template <class T>
const TypeInfo& TypeOf();

// Told when an object is switched off (also by a parent) or destroyed: for what ends with it, as a running task does.
class ObjectWatcher
{
public:
    virtual void OnObjectStopped(Object& object, bool destroyed) = 0;

protected:
    ~ObjectWatcher() = default;
};

struct Spawn;

class Object final : public Referable
{
public:
    std::string name;
    std::string tag;

    // ---- Tree. Inactive children count everywhere.
    Object* Parent() const { return parent; }
    const std::vector<Object*>& Children() const { return children; }
    Object* Child(int index) const; // none when there is no such child
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // 0 is first (drawn below the others); beyond the end is last
    void SetAsLast() { SetSiblingIndex(1 << 30); }
    enum class Keep
    {
        WorldPlace,
        LocalPlace
    };
    void SetParent(Object* newParent, Keep keep = Keep::WorldPlace); // as last child; none = the scene
    bool IsBelow(const Object& ancestor) const;                      // true for itself

    // ---- Activity
    void SetActive(bool active);
    bool ActiveSelf() const { return activeSelf; }
    bool ActiveInHierarchy() const { return activeInHierarchy; }

    // ---- Place
    Vec2 LocalPosition() const { return local.position; }
    float LocalRotation() const { return local.rotation; }
    Vec2 LocalScale() const { return local.scale; }
    bool Mirrored() const { return local.mirrored; } // a half turn about the vertical axis; leaves the scale alone
    void SetLocalPosition(Vec2 position) { Change(local.position, position); }
    void SetLocalRotation(float degrees) { Change(local.rotation, degrees); }
    void SetLocalScale(Vec2 scale) { Change(local.scale, scale); }
    void SetLocalScale(float scale) { SetLocalScale(Vec2{scale, scale}); }
    void SetMirrored(bool mirrored) { Change(local.mirrored, mirrored); }

    const Transform& World() const; // maps points of this object to the world
    Vec2 Position() const { return World().origin; }
    float Rotation() const { return World().Rotation(); }
    Vec2 Scale() const { return World().Scale(); }
    void SetPosition(Vec2 position);
    void SetRotation(float degrees);
    void LookAlong(Vec2 direction); // turns +x onto a world direction

    int Layer() const { return layer; } // 0 to 31
    void SetLayer(int newLayer);

    // ---- Components
    template <class T>
    T& Add()
    {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    Component& Add(const TypeInfo& type);
    template <class T>
    T& GetOrAdd()
    {
        T* existing = Get<T>();
        return existing ? *existing : Add<T>();
    }
    const std::vector<Component*>& Components() const { return components; }
    uint16_t Hooks() const { return hooks; } // TypeInfo::Hook: every hook that a component of it has, or had

    // ---- Search, in tree order. T is a component class or any interface that components have.
    template <class T>
    T* Get() const;
    template <class T>
    T* GetBelow() const; // itself included
    template <class T>
    T* GetAbove() const; // itself included
    template <class T>
    std::vector<T*> AllBelow(bool activeOnly = false) const; // `activeOnly` looks at own flags from here down
    Object* Find(std::string_view path) const;               // "child/grandchild"
    Object* FindBelow(std::string_view exactName);           // first of that name, itself included

    void AddWatcher(ObjectWatcher& watcher) { watchers.push_back(&watcher); }
    void RemoveWatcher(ObjectWatcher& watcher) { std::erase(watchers, &watcher); }

    // For parts that keep a copy of the world place, as colliders do: while set, the object is listed in
    // World::TakeMoved() when its place, layer or parent may have changed. Whoever takes the list reads World().
    bool reportsMotion = false;

    // This and all below it is drawn by an overlay, as the UI is, and not by the cameras.
    bool drawnByOverlay = false;

private:
    friend class World;
    friend class Component;
    friend class TemplateReader;
    friend Ref<Object> Instantiate(const Object& source, Object* parent, const Spawn& spawn);
    friend Object& NewObject(std::string name, Object* parent);
    friend void Destroy(Object* object);
    friend void Remove(Component* component);

    struct Place
    {
        Vec2 position;
        Vec2 scale{1, 1};
        float rotation = 0;
        bool mirrored = false;
    };

    explicit Object(std::string newName) : name(std::move(newName)) {}
    ~Object();

    Component& Construct(const TypeInfo& type);
    void Attach(Object* newParent);
    void Detach();
    void PlaceAs(const Transform& target);
    template <class Part>
    void Change(Part& part, Part value) // of the own place
    {
        if (part == value)
            return;
        part = value;
        PlaceChanged();
    }
    void PlaceChanged();
    void CreateComponents();
    void RefreshActivity();
    void NotifyStopped(bool destroyed);
    void ExpireTree();

    Place local;
    mutable Transform world;
    mutable bool worldKnown = false;
    bool activeSelf = true;
    bool activeInHierarchy = false;
    bool isEnding = false; // Destroy has been called
    bool isDestroyed = false;
    bool heldInactive = false; // while it is built or taken down, and in a template's prototype
    bool listedAsMoved = false;
    uint16_t hooks = 0;
    int layer = 0;
    Object* parent = nullptr;
    std::vector<Object*> children;
    std::vector<Component*> components;
    std::vector<ObjectWatcher*> watchers;
    mutable Object* copy = nullptr; // this node's counterpart, while its tree is copied
};

struct Spawn
{
    std::optional<Vec2> position{}; // in the world; else as the source has it, relative to the parent
    std::optional<bool> active{};   // else as the source has it
};

// Copies a template or a living object with all below it, puts it last under the parent (none = the scene) and runs
// its OnCreated and OnEnabled before it returns. Empty when there is no such template or a hook destroyed the copy.
Ref<Object> Instantiate(std::string_view templateName, Object* parent = nullptr, const Spawn& spawn = {});
Ref<Object> Instantiate(const Object& source, Object* parent = nullptr, const Spawn& spawn = {});

Object& NewObject(std::string name, Object* parent = nullptr); // takes the parent's layer
void Destroy(Object* object);                                  // none or a destroyed one: nothing happens
void Remove(Component* component);                             // gone at once for every Ref, search and hook
void KeepAcrossScenes(Object& object);

// ---------------------------------------------------------------------------------------------------------------------

template <class T>
T* Object::GetBelow() const
{
    if (T* found = Get<T>())
        return found;
    for (const Object* child : children)
        if (T* found = child->GetBelow<T>())
            return found;
    return nullptr;
}

template <class T>
T* Object::GetAbove() const
{
    for (const Object* at = this; at; at = at->parent)
        if (T* found = at->Get<T>())
            return found;
    return nullptr;
}

template <class T>
std::vector<T*> Object::AllBelow(bool activeOnly) const
{
    std::vector<T*> found;
    const auto collect = [&](auto& self, const Object& at) -> void {
        if (activeOnly && !at.activeSelf)
            return;
        for (Component* component : at.components)
            if (T* match = dynamic_cast<T*>(component))
                found.push_back(match);
        for (const Object* child : at.children)
            self(self, *child);
    };
    collect(collect, *this);
    return found;
}
