/*
 * Each frame RunAll takes every enabled animator with a clip through Advance, which takes ways,
 * runs the events that are due, poses the figure and goes on to the next state. Pose samples the
 * current clip and hands the values to the figure's properties, which combine them with the
 * template's own or give those back. Events, end handlers and writes may start another clip or
 * switch the animator off in the midst of this. Start and OnDisabled therefore raise `run`, and
 * RunEvents, Pose and the end of a clip compare it before they go on.
 */
#include "engine/animation/animator.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/physics/collider.h"
#include "engine/time/clocks.h"

namespace {

std::vector<Ref<Animator>> active; // by age

} // namespace

// ---- Clips

std::string OwnClips::ReadElement(const pugi::xml_node& element)
{
    auto clip = std::make_shared<Clip>();
    std::string fault = clip->Read(element);
    if (fault.empty())
        clips.push_back(std::move(clip));
    return fault;
}

std::string OwnClips::Fault(Object& base) const
{
    const Animator& animator = *base.Get<Animator>();
    Clips all = clips;
    for (const std::string& set : animator.sets) {
        const ClipSet& shared = ClipSet::Find(set);
        // One fault in a set counts against each animator that names the set, even if it never
        // plays that clip.
        if (!shared.fault.empty())
            return set + ": " + shared.fault;
        all.insert(all.end(), shared.clips.begin(), shared.clips.end());
    }
    if (!animator.entry.empty() && !animator.Has(animator.entry))
        return "there is no state " + animator.entry;
    for (const auto& clip : all) {
        const auto fault = [&](const std::string& text) { return clip->name + ": " + text; };
        // FindClip gives the clip that wins the name, so a different pointer means that this one
        // can't be played here.
        if (animator.FindClip(clip->name) != clip)
            continue; // replaced
        if (!clip->next.empty() && !animator.Has(clip->next))
            return fault("there is no state " + clip->next);
        for (const Clip::Way& way : clip->ways)
            if (!animator.Has(way.to))
                return fault("there is no state " + way.to);
        for (const Clip::Event& event : clip->events)
            if (const std::string text = event.call.Fault(base); !text.empty())
                return fault(text);
        if (const std::string text = clip->onEnd.Fault(base); !text.empty())
            return fault(text);
        for (const Clip::Track& track : clip->tracks) {
            TrackTarget target;
            // A shared clip may move parts that this figure lacks: BindTrack leaves such a track
            // out. In an own clip it is a mistake.
            if (const std::string text = FindTarget(base, track, target); !text.empty() && !clip->shared)
                return fault(text);
            for (const Clip::Key& key : track.keys)
                if (const std::string text = ValueText<SpriteRef>::Fault(key.value.sprite); !text.empty())
                    return fault(text);
        }
    }
    return {};
}

// Own clips come before those of sets, and among sets the order of the list decides: with "Biped;
// Shooter" a state that both have is taken from Biped.
std::shared_ptr<const Clip> Animator::FindClip(const std::string& state) const
{
    for (auto clip = own.clips.rbegin(); clip != own.clips.rend(); ++clip) // the outermost template's come last
        if ((*clip)->name == state)
            return *clip;
    for (const std::string& set : sets)
        for (const auto& clip : ClipSet::Find(set).clips)
            if (clip->name == state)
                return clip;
    return nullptr;
}

std::string Animator::EntryState() const
{
    // With an empty `entry` this is reached only if there is an "Idle". Failing both, the first
    // own clip is taken, then the first one of the first set; later sets aren't asked.
    if (!entry.empty() || Has("Idle"))
        return entry.empty() ? "Idle" : entry;
    if (!own.clips.empty())
        return own.clips.front()->name;
    return sets.empty() || ClipSet::Find(sets[0]).clips.empty() ? "" : ClipSet::Find(sets[0]).clips.front()->name;
}

// ---- States

void Animator::Describe(TypeBuilder<Animator>& type)
{
    type.Field("clips", &Animator::sets).Field("Clip", &Animator::own);
    FIELDS(type, entry, speed, realTime);
    OPERATIONS(type, Play, HideObject);
}

void Animator::OnEnabled()
{
    active.emplace_back(this);
    if (const std::string state = EntryState(); !state.empty())
        Start(FindClip(state));
}

void Animator::OnDisabled()
{
    std::erase_if(active, [this](const Ref<Animator>& animator) { return animator == this; });
    // A handler or a write of this very animator may have led here; the new number tells the calls
    // still running to stop.
    ++run;
}

void Animator::HideObject()
{
    object->SetActive(false);
}

void Animator::Play(const std::string& state)
{
    if (!ActiveAndEnabled())
        return;
    if (auto clip = FindClip(state))
        Start(std::move(clip));
    else
        Log::Warning("\"{}\" has no state {}", object->name, state);
}

const std::string& Animator::Current() const
{
    static const std::string none;
    return current ? current->name : none;
}

float Animator::Parameter(const std::string& name, float otherwise) const
{
    const auto* known = FindEntry(parameters, name, &std::pair<std::string, float>::first);
    return known ? known->second : otherwise;
}

void Animator::SetFloat(const std::string& parameter, float value)
{
    FindOrAdd(parameters, parameter, &std::pair<std::string, float>::first).second = value;
}

// Poses at once, so the figure doesn't show the old state until the next stage. Events at 0 aren't
// run here but in the next Advance. A null clip leaves the animator without a state, and RunAll
// passes it by.
void Animator::Start(std::shared_ptr<const Clip> clip)
{
    current = std::move(clip);
    ++run;
    time = posed = 0;
    nextEvent = 0;
    ended = false;
    Pose(0);
}

// ---- The stage of a frame

void Animator::RunAll()
{
    // Handlers may enable and disable animators, which changes `active` during the loop; the copy
    // keeps the iteration valid.
    const std::vector<Ref<Animator>> snapshot = active;
    for (const Ref<Animator>& animator : snapshot)
        if (animator && animator->ActiveAndEnabled() && animator->current)
            animator->Advance(animator->realTime ? Time::RealDelta() : Time::Delta());
}

// A long frame or a fast clip may pass the end several times: each pass runs its events.
void Animator::Advance(float seconds)
{
    float left = seconds * speed;
    constexpr int kMostPasses = 100; // in one frame
    for (int pass = 0; pass < kMostPasses; ++pass) {
        // The time left goes on into the new state. Two states whose ways lead to each other would
        // go round forever without the limit on passes.
        if (TakeWay())
            continue;
        const std::shared_ptr<const Clip> clip = current; // a handler may let go of it
        const float pace = clip->speedParameter.empty() ? 1 : Parameter(clip->speedParameter, 1);
        // `left` is time before the clip's pace, `time` is the clip's own. A negative pace or
        // speed stands still instead of running back.
        const float until = time + std::max(left * pace, 0.0f);
        if (ended || until < clip->seconds) {
            // An ended clip is still posed each frame, so a value that code sets meanwhile becomes
            // the new base for its last key.
            if (ended || RunEvents(until)) {
                time = ended ? time : until;
                Pose(time);
            }
            return;
        }
        if (!RunEvents(clip->seconds))
            return;
        // Takes off what the rest of this clip used, in time before its pace. At pace 2, from 0.3
        // in a clip of 0.4 with 0.1 left, that is 0.05, and the next pass has 0.05.
        left -= (clip->seconds - time) / pace;
        Pose(clip->seconds);
        time = clip->seconds;
        if (clip->loop) {
            time = posed = 0;
            nextEvent = 0;
            continue;
        }
        ended = true;
        // onEnd may play another state or hide the object; `next` must not override that.
        const uint64_t thisRun = run;
        clip->onEnd.Run(*object, true);
        if (run != thisRun)
            return;
        if (clip->next.empty())
            return;
        Start(FindClip(clip->next));
        if (!current)
            return;
    }
}

// Relies on the events being sorted by time. `nextEvent` moves on before the call, so an event
// runs once per pass, and one exactly at `until` is included.
bool Animator::RunEvents(float until)
{
    const std::shared_ptr<const Clip> clip = current;
    const uint64_t thisRun = run;
    while (nextEvent < clip->events.size() && clip->events[nextEvent].at <= until) {
        const Clip::Event& event = clip->events[nextEvent++];
        Pose(event.at);                // a shot starts where the muzzle is at that moment
        event.call.Run(*object, true); // in a preview nobody may have the operation
        if (run != thisRun)
            return false;
    }
    return true;
}

// The first way in written order whose condition holds and whose state exists is taken. A
// parameter that was never set counts as 0, so "!Name" holds from the start. The loop must end
// after Start, which may let go of the clip it runs over.
bool Animator::TakeWay()
{
    for (const Clip::Way& way : current->ways) {
        const float value = Parameter(way.parameter, 0);
        if (way.comparison == '>' ? value > way.limit : value < way.limit)
            if (auto clip = FindClip(way.to)) {
                Start(std::move(clip));
                return true;
            }
    }
    return false;
}

// ---- What clips change

void Animator::Pose(float until)
{
    if (!current)
        return;
    const std::shared_ptr<const Clip> clip = current;
    const uint64_t thisRun = run;
    // Has to come before the loop, as binding a new clip may add properties.
    const std::vector<int>& tracks = TracksOf(clip);
    for (size_t i = 0; i < properties.size(); ++i) {
        Property& property = properties[i];
        // A part of the figure may be gone by now; `face` may be used only while its component is
        // there.
        if (!property.target.object || (property.target.face && !property.target.component))
            continue;
        // A table made before later clips added properties is shorter than the list. What lies
        // beyond it isn't touched by this clip and goes back to rest.
        if (i >= tracks.size() || tracks[i] < 0)
            property.Rest();
        else {
            const Clip::Track& moves = clip->tracks[tracks[i]];
            TrackValue value = moves.At(until);
            // A sample alone would miss a short hit: with "on" at 0.2 and "off" at 0.25, a step
            // from 0.18 to 0.3 reads off, yet the key at 0.2 lies between. The trigger is switched
            // on now, and off by a later pose.
            if (property.isTrigger && moves.SwitchesOnWithin(posed, until))
                value.numbers[0] = 1; // so fast that it is over already
            property.Write(value);
        }
        if (run != thisRun) // it switched this animator off
            return;
    }
    posed = until;
}

// Bound once for each clip and figure, so a part that is added later isn't picked up. The
// reference holds until another clip is bound; Pose stops when that happens during its loop.
const std::vector<int>& Animator::TracksOf(const std::shared_ptr<const Clip>& clip)
{
    if (const auto* known = FindEntry(bindings, clip, &Binding::clip))
        return known->tracks;
    std::vector<int> tracks;
    for (size_t i = 0; i < clip->tracks.size(); ++i) {
        const int property = BindTrack(clip->tracks[i]);
        if (property < 0)
            continue;
        tracks.resize(std::max(tracks.size(), properties.size()), -1);
        tracks[property] = static_cast<int>(i);
    }
    return bindings.emplace_back(Binding{clip, std::move(tracks)}).tracks;
}

// Tracks of several clips for the same thing share one property and so one `rest`. With one each,
// the second clip would take the first one's result for the template's value.
int Animator::BindTrack(const Clip::Track& track)
{
    TrackTarget target;
    if (!FindTarget(*object, track, target).empty())
        return -1;
    for (size_t i = 0; i < properties.size(); ++i)
        if (properties[i].kind == track.kind && properties[i].target.object == target.object &&
            properties[i].target.component == target.component)
            return static_cast<int>(i);
    Property& property = properties.emplace_back(Property{track.kind, target});
    // Switching an object also switches the colliders below it, so it needs the same care as a
    // collider's own `enabled`.
    if (track.kind->name == "active")
        property.isTrigger = target.object->GetBelow<Collider>();
    else if (track.kind->name == "enabled")
        property.isTrigger = dynamic_cast<Collider*>(target.component.Get());
    return static_cast<int>(properties.size()) - 1;
}

void Animator::Property::Write(const TrackValue& value)
{
    const TrackValue present = kind->read(target);
    // With rest 2 and a key of 0.5 it writes 2.5. If code then sets 4, that differs from
    // `written`, so 4 becomes the rest and the next result is 4.5.
    if (!moved || present != written)
        rest = present; // code has set it since
    TrackValue next = value;
    if (kind->mode == TrackMode::Add && target.object->Mirrored()) // a figure that looks left moves the other way
        next.numbers[0] = -next.numbers[0];
    for (size_t i = 0; i < next.numbers.size(); ++i)
        if (kind->mode == TrackMode::Add)
            next.numbers[i] += rest.numbers[i];
        else if (kind->mode == TrackMode::Multiply)
            next.numbers[i] *= rest.numbers[i];

    // A trigger that was switched on meets what is there in the next physics step, so it stays on until then.
    if (isTrigger) {
        // An unchanged physics clock means that no step has seen the trigger yet. Keeping
        // `present` leaves it on, and the next pose tries again.
        const double now = Clocks::Now(Clock::Physics);
        if (next.numbers[0] != 0 && present.numbers[0] == 0)
            switchedOn = now;
        else if (next.numbers[0] == 0 && present.numbers[0] != 0 && switchedOn == now)
            next = present;
    }
    // The write has to come last: it may run code that starts another clip and adds properties,
    // which can move this one in memory.
    moved = true;
    written = next;
    if (next != present)
        kind->write(target, next);
}

// Gives the rest back only if the animator's value still stands there; what code has set since
// stays. While a trigger waits for its step, `moved` remains true, so the next pose comes here
// again.
void Animator::Property::Rest()
{
    if (!moved)
        return;
    const TrackValue present = kind->read(target);
    if (isTrigger && rest.numbers[0] == 0 && switchedOn == Clocks::Now(Clock::Physics) && present == written)
        return; // as above
    moved = false;
    if (present == written && present != rest)
        kind->write(target, rest);
}
