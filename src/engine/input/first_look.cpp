#include "engine/input/first_look.h"

#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/time/time.h"

namespace {

constexpr double kSeconds = 0.4;
constexpr float kNear = 100; // a thumb is no needle

struct
{
    Vec2 place;
    std::vector<Ref<Object>> path;
    Ref<Object> world; // that one may be gone, in tests
} last;

struct Change // since then
{
    Ref<Object> part;
    double end;
};
std::vector<Change> changes;

const Subscription newScenes = Scene::Loaded.Add([](const std::string&) { FirstLook::Begin(World::SceneRoot()); });

} // namespace

void FirstLook::Begin(Object& part)
{
    const double now = Time::RealNow();
    std::erase_if(changes, [now](const Change& old) { return old.end <= now; });
    changes.push_back({part, now + kSeconds});
}

bool FirstLook::IsOver(Vec2 place, const std::vector<Ref<Object>>& path)
{
    const auto isUnseen = [&](const Change& change) {
        const Object* part = change.part;
        return part && Time::RealNow() < change.end &&
               (Contains(path, part, &Ref<Object>::Get) || Contains(last.path, part, &Ref<Object>::Get));
    };
    return !last.world || Distance(place, last.place) >= kNear || std::ranges::none_of(changes, isUnseen);
}

void FirstLook::Pressed(Vec2 place, const std::vector<Ref<Object>>& path)
{
    last = {place, path, World::PersistentRoot()};
    changes.clear();
}
