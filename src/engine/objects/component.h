// Component: the base of all behaviour. A class overrides the hooks it needs, in public; the engine calls no others,
// so an idle component costs nothing a frame.
#pragma once

#include "engine/objects/object.h"

class Collider;
struct BumpPoint;
template <class T>
class Task;

class Component : public Referable
{
public:
    virtual ~Component() = default;

    Object* const object; // never empty

    // Life. OnCreated runs inside Instantiate or Add, on inactive objects too; OnFirstFrame once, before the first
    // frame or physics hook; OnRemoved at the end of the frame in which it was destroyed.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnFirstFrame() {}
    virtual void OnDisabled() {}
    virtual void OnRemoved() {}

    // Every frame, every physics step.
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnPhysicsStep() {}

    // Contacts; delivered after a physics step, when everything may be changed again.
    virtual void OnTriggerEnter(Collider& /*own*/, Collider& /*other*/) {}
    virtual void OnTriggerStay(Collider& /*own*/, Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*own*/, Collider& /*other*/) {}
    virtual void OnBumped(Collider& /*own*/, Collider& /*other*/, const std::vector<BumpPoint>& /*points*/) {}

    virtual void OnParentChanged() {}
    virtual void OnPaused(bool /*paused*/) {}
    virtual void OnQuit() {}

    bool Enabled() const { return enabled; }
    void SetEnabled(bool enable);
    bool ActiveAndEnabled() const { return running; } // and all its parents are active

    // Binds a task to this component's object: it ends when the object is switched off, or else only with it.
    // Include engine/time/task.h to use it.
    enum TaskLife
    {
        WhileActive,
        Alive
    };
    template <class T>
    Task<T> Run(Task<T> task, TaskLife life = WhileActive);

    const TypeInfo& Type() const { return *typeInfo; }

protected:
    Component();

private:
    friend class Object;
    friend class World;
    friend class TemplateReader;
    friend void Remove(Component* component);

    void Create();
    void RefreshRunning();

    const TypeInfo* typeInfo;
    uint64_t enabledInStage = 0; // the hooks of the stage in which it was enabled pass it by
    bool enabled = true;
    bool created = false;
    bool running = false;    // OnEnabled has run and no OnDisabled since
    bool started = false;    // OnFirstFrame has run
    uint8_t listedHooks = 0; // the per-frame lists that hold it
};

template <class T>
T* Object::Get() const
{
    for (Component* component : components) {
        if constexpr (std::is_final_v<T>) {
            if (&component->Type() == &TypeOf<T>())
                return static_cast<T*>(component);
        } else if (T* found = dynamic_cast<T*>(component))
            return found;
    }
    return nullptr;
}

// Calls a hook. One that throws, as for a part that a broken template lacks, is logged and costs the others nothing;
// false then.
void HookFailed(const Component& component, const std::exception& failure);
template <class Call>
bool RunHook(const Component& component, Call call)
{
    try {
        call();
        return true;
    } catch (const std::exception& failure) {
        HookFailed(component, failure);
        return false;
    }
}

// The one component of its class in a scene, for a static `instance`: OnCreated calls instance.Set(this).
// It reads as empty once the component is gone; a newer one that took the place meanwhile stays.
template <class T>
class SceneInstance
{
public:
    void Set(T* newest) { current = newest; }
    operator T*() const { return current.Get(); }
    T* operator->() const { return current.operator->(); }

private:
    Ref<T> current;
};

#include "engine/templates/type.h" // every component class is also a described type: Add<T> needs it
