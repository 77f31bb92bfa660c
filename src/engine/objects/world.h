// World: the living tree and the walks over it that make a frame. Loop::Step calls them in order; game code needs
// only Scene, below.
#pragma once

#include "engine/objects/component.h"
#include "engine/time/event.h"

class World
{
public:
    enum class Stage : uint8_t
    {
        Frame = 1,
        LateFrame = 2,
        PhysicsStep = 4
    };

    // Starts what waits for its first frame, then runs the stage's hook on every component that has it: by the
    // class's order number, then by age. What is enabled during the walk joins at the next stage.
    static void Run(Stage stage);
    static void StartWaiting();

    // OnPaused and OnQuit reach every active component that has them.
    static void Pause(bool paused);
    static void Quit();

    // End of the frame: OnRemoved, children first, then the memory.
    static void FreeDestroyed();
    // After that: the old scene goes and the requested one is created. False when none was asked for.
    static bool ChangeScene();

    // Objects with `reportsMotion` that may have moved since the last call.
    static void TakeMoved(std::vector<Object*>& moved);

    static Object& SceneRoot();      // goes with its scene
    static Object& PersistentRoot(); // stays

    // Everything goes, persistent objects too: the end of the program or of a test.
    static void Clear();

private:
    friend class Object;
    friend class Component;
    friend Ref<Object> Instantiate(const Object& source, Object* parent, const Spawn& spawn);
    friend Object& NewObject(std::string name, Object* parent);
    friend void Destroy(Object* object);
    friend void Remove(Component* component);
    friend class TemplateReader;

    static void List(Component& component);
    static void ListMoved(Object& object);
    static Object* Copy(const Object& source);
    static void PointInside(const Object& source);
    static void ForgetCopies(const Object& source);
    static void RemoveTree(Object& object, std::vector<Object*>& removed);
};

// Scenes are templates. The change happens at the end of the frame; of several requests the last one wins.
namespace Scene {

void Load(std::string name);
const std::string& Current();
inline Event<const std::string&> Loaded; // when every OnCreated and OnEnabled of the new scene has run

} // namespace Scene
