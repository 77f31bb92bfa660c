/*
 * Keeps the two object trees, the current scene and the lists that hooks add to while a frame
 * runs. List puts an enabled component in line; Run starts the waiting ones, merges the newcomers
 * into a sorted list and calls one stage's hook. Destroy and Remove expire things at once, but
 * their memory goes in FreeDestroyed, after OnRemoved. Instantiate copies a tree, redirects its
 * inner references and then brings it to life. ChangeScene ends the old tree before it creates the
 * requested one.
 */
#include "engine/objects/world.h"

#include "engine/device/log.h"
#include "engine/templates/template.h"
#include "engine/time/clocks.h"

#include <array>

namespace {

constexpr uint8_t kWaitsForStart = 8; // beside the Stage bits in Component::listedHooks

struct StageList
{
    World::Stage stage;
    TypeInfo::Hook hook;
    void (Component::*call)();
    std::vector<Component*> components{}; // sorted
    std::vector<Component*> joining{};    // from the next walk on
};
std::array stages{
    StageList{World::Stage::Frame, TypeInfo::Frame, &Component::OnFrame},
    StageList{World::Stage::LateFrame, TypeInfo::LateFrame, &Component::OnLateFrame},
    StageList{World::Stage::PhysicsStep, TypeInfo::PhysicsStep, &Component::OnPhysicsStep},
};
uint64_t stageNumber = 1;
std::vector<Component*> waiting; // for OnFirstFrame
std::vector<Object*> movedObjects;
std::vector<Object*> destroyedObjects;
std::vector<Component*> removedComponents;

Object* sceneRoot = nullptr;
Object* persistentRoot = nullptr;
std::string currentScene;
std::optional<std::string> requestedScene;

// Ids count up, so the lower id is the older component. No two components tie, so the result does
// not depend on how a list was filled: order 0 with id 7, then order 0 with id 9, then order 5
// with id 3.
bool RunsBefore(const Component* a, const Component* b)
{
    const int orderA = a->Type().order, orderB = b->Type().order;
    return orderA != orderB ? orderA < orderB : a->Id() < b->Id();
}

} // namespace

// ---- Walks

void World::List(Component& component)
{
    // Marks it as too new for a walk in progress, even if that walk's list still holds it from
    // before.
    component.enabledInStage = stageNumber;
    const TypeInfo& type = component.Type();
    if (type.Has(TypeInfo::FirstFrame) && !component.started && !(component.listedHooks & kWaitsForStart)) {
        component.listedHooks |= kWaitsForStart;
        waiting.push_back(&component);
    }
    for (StageList& list : stages) {
        const auto bit = static_cast<uint8_t>(list.stage);
        if (type.Has(list.hook) && !(component.listedHooks & bit)) {
            component.listedHooks |= bit;
            list.joining.push_back(&component);
        }
    }
}

void World::StartWaiting()
{
    // OnFirstFrame may enable more components; they land in the emptied waiting list and get their
    // turn in the next round.
    while (!waiting.empty()) {
        std::vector<Component*> starting;
        starting.swap(waiting);
        std::ranges::sort(starting, RunsBefore);
        for (Component* component : starting) {
            // Cleared before the test, so that List can enter a skipped component again.
            component->listedHooks &= ~kWaitsForStart;
            if (!component->running || component->started)
                continue; // it comes back when it is enabled again
            component->started = true;
            RunHook(*component, [=] { component->OnFirstFrame(); });
        }
    }
}

void World::Run(Stage stage)
{
    StartWaiting();
    StageList& list = *std::ranges::find(stages, stage, &StageList::stage);
    // What was enabled before this line has a smaller number and runs; what a hook of this walk
    // enables gets the new number and is passed over. Enabled at 4, it runs in walk 5; enabled
    // during 5, it waits for 6.
    ++stageNumber;

    const auto bit = static_cast<uint8_t>(stage);
    // Components that were turned off leave the list here and not at once, since that may happen
    // in the middle of a walk over it.
    std::erase_if(list.components, [bit](Component* component) {
        if (!component->running)
            component->listedHooks &= ~bit;
        return !component->running;
    });
    std::ranges::sort(list.joining, RunsBefore);
    const auto middle = list.components.insert(list.components.end(), list.joining.begin(), list.joining.end());
    std::inplace_merge(list.components.begin(), middle, list.components.end(), RunsBefore);
    list.joining.clear();

    for (Component* component : list.components)
        if (component->running && component->enabledInStage < stageNumber)
            RunHook(*component, [&] { (component->*list.call)(); });
}

void World::Pause(bool paused)
{
    for (Object* root : {&SceneRoot(), &PersistentRoot()})
        for (Component* component : root->AllBelow<Component>())
            if (component->running && component->Type().Has(TypeInfo::Paused))
                RunHook(*component, [=] { component->OnPaused(paused); });
}

void World::Quit()
{
    for (Object* root : {&SceneRoot(), &PersistentRoot()})
        for (Component* component : root->AllBelow<Component>())
            if (component->running && component->Type().Has(TypeInfo::Quit))
                RunHook(*component, [=] { component->OnQuit(); });
}

// ---- Copying

Object* World::Copy(const Object& source)
{
    auto* object = new Object(source.name);
    object->tag = source.tag;
    object->local = source.local;
    object->layer = source.layer;
    object->activeSelf = source.activeSelf;
    // Stays on the source until ForgetCopies: PointInside looks here for the copy that replaces a
    // target.
    source.copy = object;

    object->components.reserve(source.components.size());
    for (const Component* component : source.components) {
        Component& made = object->Construct(component->Type());
        made.enabled = component->enabled;
        component->Type().CopyFields(*component, made);
    }
    object->children.reserve(source.children.size());
    for (const Object* child : source.children)
        Copy(*child)->Attach(object);
    return object;
}

// References to parts of the source now point to the copy's own parts.
void World::PointInside(const Object& source)
{
    // Needs the whole tree copied, as a reference may point to a parent or a later sibling.
    // Targets outside the source have no copy and stay as they are.
    for (Component* component : source.copy->components)
        component->Type().VisitReferences(*component, [](const ReferenceSlot& slot) {
            if (const Object* target = slot.Target(); target && target->copy)
                slot.Bind(target->copy);
        });
    for (const Object* child : source.children)
        PointInside(*child);
}

void World::ForgetCopies(const Object& source)
{
    source.copy = nullptr;
    for (const Object* child : source.children)
        ForgetCopies(*child);
}

Ref<Object> Instantiate(const Object& source, Object* parent, const Spawn& spawn)
{
    Object* object = World::Copy(source);
    World::PointInside(source);
    // With the marks left in place, a later copy of another tree that refers to this one would be
    // bound to these objects.
    World::ForgetCopies(source);

    // Held inactive until the position is set and CreateComponents is through; RefreshActivity
    // then applies the activity in one go.
    object->heldInactive = true;
    object->Attach(parent ? parent : &World::SceneRoot());
    if (spawn.active)
        object->activeSelf = *spawn.active;
    if (spawn.position)
        object->SetPosition(*spawn.position);

    // Hooks run by CreateComponents may destroy the object; the Ref notices that, a plain pointer
    // would not. The Get at the end covers RefreshActivity in the same way.
    const Ref<Object> made = object;
    object->CreateComponents();
    if (!made)
        return nullptr;
    object->heldInactive = false;
    object->RefreshActivity();
    return made.Get();
}

Ref<Object> Instantiate(std::string_view templateName, Object* parent, const Spawn& spawn)
{
    const Object* prototype = Templates::Find(templateName);
    return prototype ? Instantiate(*prototype, parent, spawn) : nullptr;
}

Object& NewObject(std::string name, Object* parent)
{
    auto* object = new Object(std::move(name));
    object->Attach(parent ? parent : &World::SceneRoot());
    object->layer = object->parent->layer;
    object->RefreshActivity();
    return *object;
}

// ---- Ending

void Destroy(Object* object)
{
    if (!object || object->isDestroyed || object->isEnding)
        return;
    // isEnding stops a hook that destroys the object again. RefreshActivity comes before
    // ExpireTree, so Refs into the tree still work while it is turned off.
    object->isEnding = object->heldInactive = true;
    object->RefreshActivity();
    object->Detach();
    object->ExpireTree();
    destroyedObjects.push_back(object);
}

void Remove(Component* component)
{
    if (!component || component->Expired())
        return;
    component->SetEnabled(false);
    // A hook run by SetEnabled may have removed it already; listed twice, it would be deleted
    // twice.
    if (component->Expired())
        return;
    component->Expire();
    std::erase(component->object->components, component);
    removedComponents.push_back(component);
}

void KeepAcrossScenes(Object& object)
{
    object.SetParent(&World::PersistentRoot());
}

// Runs OnRemoved, children first, and lists the nodes, whose memory goes later.
void World::RemoveTree(Object& object, std::vector<Object*>& removed)
{
    object.ExpireTree(); // children added after the destruction still live
    // By index, since OnRemoved may add children and so move the vector's storage.
    for (size_t i = 0; i < object.children.size(); ++i)
        RemoveTree(*object.children[i], removed);
    object.children.clear();
    for (Component* component : object.components)
        if (component->created)
            RunHook(*component, [=] { component->OnRemoved(); });
    removed.push_back(&object);
}

void World::FreeDestroyed()
{
    // OnRemoved may destroy more. All memory stays until every hook has run: hooks look at their neighbours.
    std::vector<Object*> objects;
    std::vector<Component*> components;
    while (!destroyedObjects.empty() || !removedComponents.empty()) {
        // The list is emptied before its hooks run, so what they remove lands in the next round.
        for (Component* component : std::exchange(removedComponents, {})) {
            if (component->created)
                RunHook(*component, [=] { component->OnRemoved(); });
            components.push_back(component);
        }
        for (Object* object : std::exchange(destroyedObjects, {}))
            RemoveTree(*object, objects);
    }
    if (objects.empty() && components.empty())
        return;

    const auto gone = [](const Component* component) { return component->Expired(); };
    // The tests read the things themselves, so the lists are cleaned before the memory goes.
    for (StageList& list : stages) {
        std::erase_if(list.components, gone);
        std::erase_if(list.joining, gone);
    }
    std::erase_if(waiting, gone);
    std::erase_if(movedObjects, [](const Object* object) { return object->isDestroyed; });

    for (Component* component : components)
        delete component;
    for (Object* object : objects)
        delete object;
}

// ---- Scenes

Object& World::SceneRoot()
{
    if (!sceneRoot) {
        sceneRoot = new Object("Scene");
        sceneRoot->activeInHierarchy = true;
    }
    return *sceneRoot;
}

Object& World::PersistentRoot()
{
    if (!persistentRoot) {
        persistentRoot = new Object("Persistent");
        persistentRoot->activeInHierarchy = true;
    }
    return *persistentRoot;
}

bool World::ChangeScene()
{
    if (!requestedScene)
        return false;
    // Taken out first, so that a Scene::Load from a hook below stays as the request for the next
    // change.
    currentScene = *std::exchange(requestedScene, std::nullopt);
    // The pointer is null before the hooks run: one that asks for SceneRoot gets a fresh root,
    // which the new scene then shares, and not the dying one.
    Destroy(std::exchange(sceneRoot, nullptr));
    FreeDestroyed();
    Clocks::SceneEnded();
    if (!Instantiate(currentScene))
        Log::Error("The scene \"{}\" cannot be created", currentScene);
    Scene::Loaded.Raise(currentScene);
    return true;
}

void World::Clear()
{
    requestedScene.reset();
    Destroy(std::exchange(sceneRoot, nullptr));
    Destroy(std::exchange(persistentRoot, nullptr));
    FreeDestroyed();
    movedObjects.clear();
    currentScene.clear();
}

void World::ListMoved(Object& object)
{
    object.listedAsMoved = true;
    movedObjects.push_back(&object);
}

void World::TakeMoved(std::vector<Object*>& moved)
{
    // The swap leaves the caller's old buffer as the new list. Once the flag is cleared, an object
    // can be listed again.
    moved.clear();
    moved.swap(movedObjects);
    for (Object* object : moved)
        object->listedAsMoved = false;
    std::erase_if(moved, [](const Object* object) { return object->isDestroyed; });
}

void Scene::Load(std::string name)
{
    requestedScene = std::move(name);
}

const std::string& Scene::Current()
{
    return currentScene;
}
