#include "engine/input/first_look.h"

#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/time/clocks.h"
#include "engine/widgets/canvas.h"

#include <optional>

namespace {

constexpr double kPause = 0.44; // seconds from one touch to the next, for a look
constexpr double kNotices = 2;  // by then he has seen what is new, also while he taps on
constexpr double kAims = 0.25;  // who touches it sooner has aimed at what was there before
constexpr float kNear = 100;    // a thumb is no needle,
constexpr float kRoams = 200;   // least of all one that steers

// A frame may take long, as when it loads what the last tap has opened. What is tapped meanwhile is heard after it, and
// was meant for the picture before. So such a frame counts as a short one.
double Now()
{
    return Clocks::Now(Clock::Real);
}

struct Touch
{
    Vec2 place;
    float width = kNear;
    double time = Now(), first = time; // of the taps that came one after another there, without a pause
    bool isTap = true;
    Ref<Object> object{}; // that was pressed
    FirstLook::Path path{};
    Ref<Object> world{World::PersistentRoot()}; // that one may be gone, in tests

    bool IsNear(Vec2 other) const { return world && Distance(place, other) < width; }
    bool IsOnTop() const // still: neither gone nor covered
    {
        const std::vector<Object*> under = UiUnder(place);
        return object && !under.empty() && under.front()->IsBelow(*object);
    }
};
std::optional<Touch> latest; // heard or not
std::optional<Touch> other;  // the one before it elsewhere, as of another thumb
std::optional<Touch> heard;  // the last one that pressed something
std::optional<Touch> stroke; // of a thumb that steers, when it was lifted

FirstLook::Path patient; // who taps on there risks nothing

struct Change
{
    Ref<Object> part;
    double begin, seconds;
    bool everywhere; // not only near the last touch
};
std::vector<Change> changes;

bool Holds(const FirstLook::Path& path, const Ref<Object>& part)
{
    return part && Contains(path, part.Get(), &Ref<Object>::Get);
}

void Add(Object& part, double seconds, bool everywhere)
{
    const double now = Now();
    std::erase_if(changes, [now](const Change& old) { return now >= old.begin + std::max(old.seconds, kNotices); });
    changes.push_back({part, now, seconds, everywhere});
}

// Whether the same thumb was there before.
bool Note(Touch touch)
{
    if (latest && !latest->IsNear(touch.place))
        std::swap(latest, other);
    const bool isNear = latest && latest->IsNear(touch.place);
    if (isNear && latest->isTap && touch.time < latest->time + kPause)
        touch.first = latest->first;
    latest = std::move(touch);
    return isNear;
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

bool FirstLook::IsLookOnly(const Object& part)
{
    return std::ranges::any_of(changes, [&part, now = Now()](const Change& change) {
        return change.everywhere && now < change.begin + change.seconds && change.part && part.IsBelow(*change.part);
    });
}

void FirstLook::LetTapOn(Object& part)
{
    std::erase_if(patient, [&part](const Ref<Object>& old) { return !old || old == &part; });
    patient.emplace_back(part);
}

bool FirstLook::TapsOn()
{
    return latest && latest->first < latest->time;
}

bool FirstLook::Means(Vec2 place, Object& object, const Path& path)
{
    const bool isSecond = heard && heard->IsNear(place), isNear = Note({.place = place}) || isSecond;
    const double now = latest->time;
    const bool isPatient = std::ranges::any_of(patient, [&path](const Ref<Object>& part) { return Holds(path, part); });
    const auto isUnseen = [&](const Change& change) {
        const auto& [part, begin, seconds, everywhere] = change;
        return now < begin + (latest->first < begin + kAims && !isPatient ? kNotices : seconds) &&
               ((isSecond && Holds(heard->path, part)) || ((isNear || everywhere) && Holds(path, part)));
    };
    if (std::ranges::any_of(changes, isUnseen))
        return false;
    // Something else lies there than he has pressed, and nobody has told since when. Who has only met a frame finds
    // what is in it.
    if (isSecond && latest->first <= heard->time && !(heard->object && object.IsBelow(*heard->object)) &&
        now < heard->time + (isPatient || heard->IsOnTop() ? kPause : kNotices))
        return false;
    heard = Touch{.place = place, .time = now, .object = object, .path = path};
    std::erase_if(changes, [&path](const Change& seen) { return !seen.everywhere || Holds(path, seen.part); });
    return true;
}

bool FirstLook::HasChanged(const Path& path, double since)
{
    return std::ranges::any_of(changes,
                               [&](const Change& change) { return change.begin >= since && Holds(path, change.part); });
}

void FirstLook::Steers(Vec2 place)
{
    Note({.place = place, .width = kRoams});
}

void FirstLook::Stops(Vec2 place)
{
    Note({.place = place});
    heard = latest;
}

bool FirstLook::Lifted(Vec2 from, Vec2 to, bool wasHeard)
{
    Touch& touch = other && other->place == from ? *other : *latest;
    touch.isTap = Distance(from, to) <= kRoll;
    const bool steersOn = stroke && stroke->IsNear(from) && touch.time < stroke->time + kPause;
    if (!touch.isTap)
        touch.width = kRoams;
    if (steersOn || (!touch.isTap && !wasHeard))
        stroke = Touch{.place = Lerp(from, to, 0.5f), .width = kRoams};
    return steersOn && !touch.isTap;
}
