#include "engine/input/first_look.h"

#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/time/time.h"
#include "engine/widgets/canvas.h"

#include <optional>

namespace {

constexpr double kSeconds = 0.4; // between two touches
constexpr double kNotices = 1.5; // by then it has seen what has opened
constexpr float kNear = 100;     // a thumb is no needle,
constexpr float kRoams = 200;    // least of all one that steers

struct Touch
{
    Vec2 place, from = place;
    double time = 0, end = time; // until it was lifted, or went on there without pressing anything
    Ref<Object> object{};        // that was pressed
    std::vector<Ref<Object>> path{};
    Ref<Object> world{World::PersistentRoot()}; // that one may be gone, in tests
    std::optional<bool> isTap{};                // else a stroke; none until it was lifted
    float width = kNear;

    bool IsNear(Vec2 other) const { return world && std::min(Distance(place, other), Distance(from, other)) < width; }
    bool IsOnTop() const // still: neither gone nor covered
    {
        const std::vector<Object*> under = UiUnder(place);
        return object && !under.empty() && under.front()->IsBelow(*object);
    }
};
std::optional<Touch> last;     // that pressed something
std::optional<Touch> steering; // that has pressed nothing since
std::optional<Touch> latest;   // on something to press, heard or not; no object once he has strayed from the first
bool tapsOn = false;

std::vector<Ref<Object>> patient; // who taps on there risks nothing

struct Change
{
    Ref<Object> part;
    double begin, end;
    bool everywhere; // not only near the last press
};
std::vector<Change> changes;

void Add(Object& part, double seconds, bool everywhere)
{
    const double now = Time::RealNow();
    std::erase_if(changes, [now](const Change& old) { return std::max(old.end, old.begin + kNotices) <= now; });
    changes.push_back({part, now, now + seconds, everywhere});
}

// He taps on without pressing anything.
void GoOn(Vec2 place)
{
    const double now = Time::RealNow();
    if (latest && latest->IsNear(place) && now < latest->end + FirstLook::kToRead)
        latest->end = now;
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

void FirstLook::LetTapOn(Object& part)
{
    std::erase_if(patient, [&part](const Ref<Object>& old) { return !old || old == &part; });
    patient.emplace_back(part);
}

bool FirstLook::IsLookOnly(const Object& part)
{
    return std::ranges::any_of(changes, [&part, now = Time::RealNow()](const Change& change) {
        return change.everywhere && now < change.end && change.part && part.IsBelow(*change.part);
    });
}

bool FirstLook::TapsOn()
{
    return tapsOn && Time::RealNow() < latest->time + kToRead;
}

void FirstLook::Heard()
{
    tapsOn = false;
}

void FirstLook::Steers(Vec2 place)
{
    const double now = Time::RealNow();
    GoOn(place);
    if (last && last->IsNear(place) && now < last->time + kSeconds)
        last->time = now; // while the answer is waited for
    const bool goesOn = steering && steering->IsNear(place) && now < steering->end + kToRead;
    steering = Touch{.place = place, .time = goesOn ? steering->time : now, .end = now, .width = kRoams};
}

bool FirstLook::Steered(Vec2 from, Vec2 to, bool isTap)
{
    if (!steering || !steering->IsNear(from) || (isTap && !steering->isTap.value_or(true)))
        return false;
    if (!steering->isTap)
        steering->isTap = isTap;
    steering->from = from;
    steering->place = to;
    steering->end = Time::RealNow();
    return !*steering->isTap;
}

void FirstLook::Stops(Vec2 place)
{
    GoOn(place);
    last = Touch{.place = place, .time = Time::RealNow()};
}

bool FirstLook::Means(Vec2 place, Object& object, const std::vector<Ref<Object>>& path)
{
    const double now = Time::RealNow();
    const auto holdsPath = [&path](const Object* part) { return Contains(path, part, &Ref<Object>::Get); };
    const auto isNew = [&](const Change& change) {
        return change.part && change.begin >= latest->time && holdsPath(change.part);
    };
    tapsOn = latest && latest->IsNear(place) && now < latest->end + kToRead &&
             (!latest->object || !object.IsBelow(*latest->object) || std::ranges::any_of(changes, isNew));
    latest = Touch{.place = place, .time = now, .object = tapsOn ? Ref<Object>() : Ref<Object>(object)};
    const bool isSecond = last && last->IsNear(place), isSteering = steering && steering->IsNear(place);
    const bool goesOn = steering && now < steering->end + kToRead;
    const auto isUnseen = [&](const Change& change) {
        const Object* part = change.part;
        const auto holds = [part](const auto& places) { return Contains(places, part, &Ref<Object>::Get); };
        const bool isStroke = isSteering && goesOn && change.begin >= steering->time && now < change.begin + kNotices;
        return part && (now < change.end || isStroke) &&
               ((isSecond && holds(last->path)) || ((isSecond || isSteering || change.everywhere) && holds(path)));
    };
    // Who has only met a frame finds what is in it.
    if (isSecond && now < last->time + kSeconds && !(last->object && object.IsBelow(*last->object))) {
        const auto holds = [&object](const Ref<Object>& part) { return part && object.IsBelow(*part); };
        if (!last->IsOnTop() && std::ranges::none_of(patient, holds))
            last->time = now;
        return false;
    }
    if (std::ranges::any_of(changes, isUnseen))
        return false;
    last = Touch{.place = place, .time = now, .object = object, .path = path};
    if (!goesOn || steering->isTap.value_or(true))
        steering.reset();
    std::erase_if(changes, [](const Change& seen) { return !seen.everywhere; });
    return true;
}
