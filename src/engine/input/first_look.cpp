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
    double time = -kSeconds;
    Ref<Object> object; // that was pressed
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

bool FirstLook::Means(Vec2 place, Object& object, const std::vector<Ref<Object>>& path)
{
    const double now = Time::RealNow();
    const auto isUnseen = [&](const Change& change) {
        const Object* part = change.part;
        return part && now < change.end &&
               (Contains(path, part, &Ref<Object>::Get) || Contains(last.path, part, &Ref<Object>::Get));
    };
    const bool isSecond = last.world && Distance(place, last.place) < kNear;
    if (isSecond &&
        ((last.object != &object && now < last.time + kSeconds) || std::ranges::any_of(changes, isUnseen)))
        return false;
    last = {place, now, object, path, World::PersistentRoot()};
    changes.clear();
    return true;
}
