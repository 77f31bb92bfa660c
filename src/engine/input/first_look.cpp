#include "engine/input/first_look.h"

#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/time/time.h"

namespace {

constexpr double kSeconds = 0.4; // between two touches
constexpr float kNear = 100;     // a thumb is no needle

struct
{
    Vec2 place;
    double time = -kSeconds;
    Ref<Object> object; // that was pressed
    std::vector<Ref<Object>> path;
    Ref<Object> world; // that one may be gone, in tests
} last;

Ref<Object> closing; // what any tap only closes

struct Change
{
    Ref<Object> part;
    double end;
    bool everywhere; // not only near the last press
};
std::vector<Change> changes;

void Add(Object& part, double seconds, bool everywhere)
{
    const double now = Time::RealNow();
    std::erase_if(changes, [now](const Change& old) { return old.end <= now; });
    changes.push_back({part, now + seconds, everywhere});
}

const Subscription newScenes = Scene::Loaded.Add([](const std::string&) { FirstLook::Begin(World::SceneRoot()); });

} // namespace

void FirstLook::Begin(Object& part, float seconds)
{
    Add(part, seconds, false);
}

void FirstLook::LookOnly(Object& part, float seconds)
{
    Add(part, seconds, true);
}

void FirstLook::LetClose(Object& part)
{
    closing = part;
}

bool FirstLook::IsLookOnly(const Object& part)
{
    return std::ranges::any_of(changes, [&part, now = Time::RealNow()](const Change& change) {
        return change.everywhere && now < change.end && change.part && part.IsBelow(*change.part);
    });
}

bool FirstLook::Means(Vec2 place, Object& object, const std::vector<Ref<Object>>& path)
{
    const double now = Time::RealNow();
    const bool isSecond = last.world && Distance(place, last.place) < kNear;
    const auto isUnseen = [&](const Change& change) {
        const Object* part = change.part;
        const auto holds = [part](const auto& places) { return Contains(places, part, &Ref<Object>::Get); };
        return part && now < change.end &&
               ((isSecond && holds(last.path)) || ((isSecond || change.everywhere) && holds(path)));
    };
    const bool isOther = !last.object || !object.IsBelow(*last.object); // who has only met a frame finds what is in it
    if (isSecond && isOther && now < last.time + kSeconds) {
        const bool isUncovered = !last.object || !last.object->ActiveInHierarchy();
        if (isUncovered && !(closing && object.IsBelow(*closing)))
            last.time = now;
        return false;
    }
    if (std::ranges::any_of(changes, isUnseen))
        return false;
    last = {place, now, object, path, World::PersistentRoot()};
    std::erase_if(changes, [](const Change& seen) { return !seen.everywhere; });
    return true;
}
