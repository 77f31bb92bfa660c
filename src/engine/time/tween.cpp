// Every tween, also a part of a sequence, can be put to any point of its time, forwards and backwards; loops and
// sequences are made of that. Parts belong to their sequence, all others to the list of running tweens.
#include "engine/time/tween.h"

#include "engine/time/clocks.h"

#include <limits>
#include <random>

// Seek works out the cycle and the progress within it, and Show of the derived type applies that.
// Expiring only marks a state; it is freed at the start of a later RunTweens, so a callback may
// kill its own tween.
struct TweenState : Referable
{
    TweenOwner owner;
    ::Ease ease = Ease::OutQuad;
    Clock clock = Clock::Scaled;
    double started = Clocks::Now(clock);
    float delay = 0;
    float duration;
    int loops = 1; // -1 is endless
    bool yoyo = false;
    Tween::Callback onComplete;
    const TweenState* sequence = nullptr; // that this is a part of
    std::optional<bool> swingsScale;      // a punch or shake: of the scale, or of the position

    TweenState(TweenOwner newOwner, float seconds) : owner(std::move(newOwner)), duration(std::max(seconds, 0.0f)) {}
    virtual ~TweenState() = default;

    bool Lives() const { return !Expired() && owner.thing; }
    void End() { Expire(); }

    // The delay counts once, not per loop: delay 0.5, duration 2 and 3 loops make 6.5. An endless
    // one without duration counts as a single loop, since its cycles would take no time.
    float Length() const
    {
        if (loops < 0 && duration > 0)
            return std::numeric_limits<float>::infinity();
        return delay + duration * static_cast<float>(std::max(loops, 1));
    }

    // Shows the state after so many seconds, the delay included. An endless one may run for weeks, in which a float
    // would lose single frames.
    void Seek(double to)
    {
        const double length = Length();
        to = std::min(to, length);
        if (to == time || !owner.thing)
            return;
        time = to;
        // Begin reads the start value, so it has to wait until the delay is over. Once begun,
        // going back into the delay shows progress 0.
        if (to < delay && !begun)
            return;
        if (!std::exchange(begun, true))
            Begin();

        const double passed = std::max(to - delay, 0.0);
        // With delay 0.5, duration 2 and 3 loops, second 3.5 is halfway through cycle 1. At the
        // very end 6 / 2 would give cycle 3, one too many; it is cycle 2 at progress 1.
        const int target = to == length   ? std::max(loops, 1) - 1
                           : duration > 0 ? static_cast<int>(passed / duration)
                                          : 0;
        // Cycles that a long frame jumped over are played to their end one by one, and put back to
        // 0 unless yoyo brings them back. A sequence needs this, so that its parts finish, call
        // back and rewind in each loop.
        for (; cycle < target; ++cycle) {
            ShowInCycle(1);
            if (!yoyo)
                Show(0);
        }
        cycle = target;
        ShowInCycle(to == length   ? 1
                    : duration > 0 ? std::min(static_cast<float>(passed / duration - cycle), 1.0f)
                                   : 0);

        // Asked after showing, since a part's callback may have killed the sequence. A tween of
        // its own ends before its callback; a part does not, as its sequence may go back and play
        // it again.
        const bool wasOver = std::exchange(over, to == length);
        if (!over || wasOver || IsStopped())
            return;
        if (!sequence)
            End();
        if (onComplete)
            Guarded(onComplete);
    }

    void Complete()
    {
        // An endless one gets the end of the cycle it is in: in cycle 4 it becomes 5 loops. With
        // yoyo that end may be the start value.
        if (loops < 0)
            loops = cycle + 1;
        Seek(Length());
    }

    // Killed, or part of a sequence that was.
    bool IsStopped() const { return sequence ? sequence->IsStopped() : Expired(); }
    bool IsOver() const { return over; }
    bool IsShown() const { return time >= 0; }
    void Rewound() // a sequence went back to before this began
    {
        // A time below 0 lets the next Seek to 0 through. begun stays set, so the next pass starts
        // from the value read the first time, not from where the object is then.
        time = -1;
        cycle = 0;
        over = false;
    }

protected:
    virtual void Begin() {}
    virtual void Show(float /*progress*/) {}

private:
    // Flipped before easing, so the way back retraces the way there: 0.25 of an odd cycle shows
    // Eased at 0.75.
    void ShowInCycle(float progress) { Show(Eased(ease, yoyo && cycle % 2 ? 1 - progress : progress)); }

    double time = -1;
    int cycle = 0;
    bool begun = false;
    bool over = false;
};

namespace {

std::vector<std::unique_ptr<TweenState>> tweens; // with holes where a sequence took one

// Callbacks may start new tweens, which are spared.
template <class Matches>
void ForRunning(void (TweenState::*act)(), const Matches& matches)
{
    const size_t count = tweens.size();
    for (size_t i = 0; i < count; ++i)
        if (TweenState* const tween = tweens[i].get(); tween && tween->Lives() && matches(*tween))
            (tween->*act)();
}

template <class V, class Motion>
struct MotionState final : TweenState
{
    Motion motion;
    V start{};

    MotionState(const TweenOwner& newOwner, float seconds, Motion newMotion)
        : TweenState(newOwner, seconds), motion(std::move(newMotion))
    {
    }
    // Read at the first Seek after the delay, not when the tween is made; so in a sequence a
    // second move starts where the first one left the object.
    void Begin() override { start = motion.get(); }
    void Show(float progress) override { motion.set(motion.at(start, progress)); }
};

// Exactly the target at the end.
template <class V>
V Between(const V& from, const V& to, float progress)
{
    return progress == 1 ? to : Lerp(from, to, progress);
}

} // namespace

// Turns its own progress into a point of time and seeks its parts to it; a part's own clock and
// start time play no role. Linear by default, since each part eases itself.
struct SequenceState final : TweenState
{
    struct Part
    {
        float at;
        std::unique_ptr<TweenState> tween;
    };
    std::vector<Part> parts; // by their start
    float lastStart = 0;
    float shown = 0;

    explicit SequenceState(const TweenOwner& newOwner) : TweenState(newOwner, 0) { ease = Ease::Linear; }

    void Insert(float at, std::unique_ptr<TweenState> tween)
    {
        tween->sequence = this;
        // An endless part would make the duration infinite, so it plays once.
        if (tween->loops < 0)
            tween->loops = 1;
        lastStart = at;
        duration = std::max(duration, at + tween->Length());
        const auto place = std::ranges::upper_bound(parts, at, {}, &Part::at);
        parts.insert(place, Part{at, std::move(tween)});
    }

    void Show(float progress) override
    {
        const float to = progress * duration;
        // Forwards, a part that this step passes is put to its exact length, so that it ends and
        // calls back even if no frame fell into it.
        if (to >= std::exchange(shown, to)) {
            for (size_t i = 0; i < parts.size() && !IsStopped(); ++i) {
                const auto& [at, tween] = parts[i];
                if (to >= at && !tween->IsOver())
                    tween->Seek(to >= at + tween->Length() ? tween->Length() : to - at);
            }
        } else {
            // In reverse order, so that the earliest of the parts that move the same value has the
            // last word. Say one moves x from 0 to 10 in the first second and another on to 20 in
            // the next. Going from 1.5 back to 0.5, the second shows 10 and is rewound, then the
            // first shows its own middle; the other way round x would stay at 10.
            for (size_t i = parts.size(); i-- > 0 && !IsStopped();) {
                const auto& [at, tween] = parts[i];
                if (!tween->IsShown() || to >= at + tween->Length())
                    continue;
                tween->Seek(std::max(to - at, 0.0f));
                if (to <= at)
                    tween->Rewound();
            }
        }
    }
};

// ---- Making

Tween::Tween(TweenState* newState) : state(newState) {}

template <class V>
Tween Tween::Start(const TweenOwner& owner, float seconds, Motion<V> motion)
{
    if (!owner.thing)
        return {};
    using State = MotionState<V, Motion<V>>;
    return Tween(tweens.emplace_back(std::make_unique<State>(owner, seconds, std::move(motion))).get());
}

template <class V>
Tween Tween::To(TweenOwner owner, V to, float seconds, std::function<V()> get, std::function<void(const V&)> set)
{
    return Start<V>(owner, seconds, {std::move(get), std::move(set), [to](const V& start, float progress) {
                                         return Between(start, to, progress);
                                     }});
}
template Tween Tween::To(TweenOwner, float, float, std::function<float()>, std::function<void(const float&)>);
template Tween Tween::To(TweenOwner, Vec2, float, std::function<Vec2()>, std::function<void(const Vec2&)>);
template Tween Tween::To(TweenOwner, ::Color, float, std::function<::Color()>, std::function<void(const ::Color&)>);

// The lambdas hold a bare pointer. The owner guards it: once owner.thing is gone, Seek returns
// before it reads or shows anything.
Tween Tween::Move(Object* object, Vec2 to, float seconds)
{
    return To<Vec2>(
        object, to, seconds, [object] { return object->Position(); },
        [object](Vec2 position) { object->SetPosition(position); });
}

Tween Tween::MoveLocal(Object* object, Vec2 to, float seconds)
{
    return To<Vec2>(
        object, to, seconds, [object] { return object->LocalPosition(); },
        [object](Vec2 position) { object->SetLocalPosition(position); });
}

Tween Tween::MoveLocalX(Object* object, float to, float seconds)
{
    return To<float>(
        object, to, seconds, [object] { return object->LocalPosition().x; },
        [object](float x) {
            // The other axis is read anew each time, so that a tween of y can run beside this one.
            object->SetLocalPosition({x, object->LocalPosition().y});
        });
}

Tween Tween::MoveLocalY(Object* object, float to, float seconds)
{
    return To<float>(
        object, to, seconds, [object] { return object->LocalPosition().y; },
        [object](float y) {
            object->SetLocalPosition({object->LocalPosition().x, y});
        });
}

Tween Tween::Jump(Object* object, Vec2 to, float height, int jumps, float seconds)
{
    return Start<Vec2>(object, seconds,
                       {[object] { return object->Position(); },
                        [object](Vec2 position) { object->SetPosition(position); },
                        [to, height, jumps](Vec2 start, float progress) {
                            // Each jump is a parabola with its top at height: with 2 jumps,
                            // progress 0.25 is the middle of the first, where 4 * 0.5 * 0.5 is 1.
                            // Progress comes eased, so with OutQuad the first jumps are quicker
                            // than the last.
                            const float jump = progress * static_cast<float>(jumps);
                            const float along = progress == 1 ? 1 : jump - std::floor(jump);
                            return Between(start, to, progress) + Vec2{0, height * 4 * along * (1 - along)};
                        }});
}

Tween Tween::Scale(Object* object, Vec2 to, float seconds)
{
    return To<Vec2>(
        object, to, seconds, [object] { return object->LocalScale(); },
        [object](Vec2 scale) { object->SetLocalScale(scale); });
}

Tween Tween::ScaleX(Object* object, float to, float seconds)
{
    return To<float>(
        object, to, seconds, [object] { return object->LocalScale().x; },
        [object](float x) {
            object->SetLocalScale({x, object->LocalScale().y});
        });
}

Tween Tween::Fade(Ref<Tinted> tinted, float toAlpha, float seconds)
{
    Tinted* const target = tinted;
    return To<float>(
        dynamic_cast<Component*>(target), toAlpha, seconds, [target] { return target->GetColor().a; },
        [target](float alpha) { target->SetAlpha(alpha); });
}

// ---- Punches and shakes: a path from offset to offset, the last of which is none

namespace {

int SwingCount(int vibrato, float seconds)
{
    // At least two, as the last offset is none and a single one would not move at all. Vibrato 10
    // over 0.5 s makes 5.
    return std::max(2, static_cast<int>(static_cast<float>(vibrato) * seconds));
}

std::vector<Vec2> PunchOffsets(Vec2 by, int swings, float elasticity)
{
    std::vector<Vec2> offsets(swings);
    // With 4 swings and elasticity 0.5 the factors are 1, -0.375, 0.5 and 0. With elasticity 0 it
    // does not go past the resting place.
    for (int i = 0; i < swings - 1; ++i)
        offsets[i] = by * ((i % 2 ? -elasticity : 1) * static_cast<float>(swings - i) / static_cast<float>(swings));
    return offsets;
}

std::vector<Vec2> ShakeOffsets(float strength, int swings, float randomness, bool fade)
{
    static std::minstd_rand random; // the game's own source must not notice
    std::uniform_real_distribution<float> unit(-1, 1);
    std::vector<Vec2> offsets(swings);
    float angle = unit(random) * 180;
    for (int i = 0; i < swings - 1; ++i, angle += 180 + unit(random) * randomness)
        offsets[i] = Vec2::FromAngle(angle) *
                     (fade ? strength * static_cast<float>(swings - i) / static_cast<float>(swings) : strength);
    return offsets;
}

} // namespace

Tween Tween::Swing(Object* object, float seconds, std::vector<Vec2> offsets, bool scale)
{
    // One that still runs would have this one start, and end, off the place.
    ForRunning(&TweenState::Complete, [object, scale](const TweenState& other) {
        // An ordinary tween has no swingsScale and so never matches. Parts of a sequence are not
        // in the list, and are not completed.
        return other.swingsScale == scale && other.owner.object == object;
    });
    const auto at = [offsets = std::move(offsets)](Vec2 start, float progress) {
        // With 4 offsets, progress 0.375 gives place 1.5: halfway from the first offset to the
        // second. Progress 1 gives next 4, behind the last, and so exactly the start.
        const float place = progress * static_cast<float>(offsets.size());
        const auto next = static_cast<size_t>(place);
        if (next >= offsets.size())
            return start;
        const Vec2 from = next == 0 ? Vec2{} : offsets[next - 1];
        return start + Lerp(from, offsets[next], Eased(Ease::InOutSine, place - std::floor(place)));
    };
    const auto get = [object, scale] { return scale ? object->LocalScale() : object->LocalPosition(); };
    const auto set = [object, scale](Vec2 value) {
        scale ? object->SetLocalScale(value) : object->SetLocalPosition(value);
    };
    // Each swing is eased by itself; the default OutQuad on top would hurry the first ones.
    const Tween tween = Start<Vec2>(object, seconds, {get, set, at}).Ease(Ease::Linear);
    if (tween.state)
        tween.state->swingsScale = scale;
    return tween;
}

Tween Tween::PunchScale(Object* object, Vec2 by, float seconds, int vibrato, float elasticity)
{
    return Swing(object, seconds, PunchOffsets(by, SwingCount(vibrato, seconds), elasticity), true);
}

Tween Tween::ShakePosition(Object* object, float seconds, float strength, int vibrato, float randomness, bool fade)
{
    return Swing(object, seconds, ShakeOffsets(strength, SwingCount(vibrato, seconds), randomness, fade), false);
}

// ---- Options

Tween Tween::Ease(::Ease ease) const
{
    if (state)
        state->ease = ease;
    return *this;
}

Tween Tween::On(Clock clock) const
{
    if (state) {
        state->clock = clock;
        // Clocks differ in what they have counted and in their unit. At 30 scaled seconds and
        // frame 1800 the old start would make 1770 frames passed, and a shorter tween would be
        // over at once.
        state->started = Clocks::Now(clock);
    }
    return *this;
}

// To be set, like Loops, before the tween goes into a sequence, which takes its length only once,
// in Insert.
Tween Tween::Delay(float seconds) const
{
    if (state)
        state->delay = seconds;
    return *this;
}

Tween Tween::Loops(int times) const
{
    if (state)
        state->loops = times;
    return *this;
}

// Counts single ways: 2 goes there and back, 1 only there.
Tween Tween::Yoyo(int times) const
{
    if (state)
        state->yoyo = true;
    return Loops(times);
}

Tween Tween::OnComplete(Callback call) const
{
    if (state)
        state->onComplete = std::move(call);
    return *this;
}

// ---- Control

void Tween::Kill() const
{
    if (state && state->Lives())
        state->End();
}

void Tween::Complete() const
{
    if (state && state->Lives())
        state->Complete();
}

void Tween::KillAll(const Object* object)
{
    ForRunning(&TweenState::End, [object](const TweenState& tween) { return tween.owner.object == object; });
}

void Tween::CompleteAll(const Object* object)
{
    ForRunning(&TweenState::Complete, [object](const TweenState& tween) { return tween.owner.object == object; });
}

// ---- Sequences

Sequence::Sequence(TweenOwner owner)
{
    if (owner.thing)
        state = tweens.emplace_back(std::make_unique<SequenceState>(owner)).get();
}

SequenceState* Sequence::Parts() const
{
    return static_cast<SequenceState*>(state.Get());
}

Sequence& Sequence::Insert(float at, Tween part)
{
    TweenState* const taken = part.state;
    if (!taken || !Parts())
        return *this;
    // Nearly always the last one.
    const auto place = std::ranges::find(tweens.rbegin(), tweens.rend(), taken, &std::unique_ptr<TweenState>::get);
    // Expired, it no longer lives for old handles, so Kill and Complete on them do nothing;
    // IsStopped asks the sequence from then on. Moving it out leaves a hole instead of shifting
    // the list, which RunTweens may be walking through.
    taken->End();
    Parts()->Insert(at, std::move(*place));
    return *this;
}

Sequence& Sequence::Append(Tween part)
{
    return Insert(Parts() ? Parts()->duration : 0, part);
}

// Starts together with the part added last. Append one of 1 s, append one of 2 s, join one of 3 s:
// the last two start at 1, and the next Append goes to 4.
Sequence& Sequence::Join(Tween part)
{
    return Insert(Parts() ? Parts()->lastStart : 0, part);
}

Sequence& Sequence::Wait(float seconds)
{
    if (Parts())
        Parts()->duration += seconds;
    return *this;
}

// ---- Running

void RunTweens(bool physics)
{
    FreeEnded(tweens);
    const size_t count = tweens.size(); // what is started meanwhile begins with the next stage
    for (size_t i = 0; i < count; ++i) {
        TweenState* const tween = tweens[i].get();
        if (!tween || !tween->Lives() || (tween->clock == Clock::Physics) != physics)
            continue;
        const double passed = Clocks::Now(tween->clock) - tween->started, length = tween->Length();
        // Within a hair of the end counts as the end, so that rounding costs no extra frame:
        // 0.999995 of a 1 s tween is 1. An endless one has infinite length and gets passed as it
        // is.
        tween->Seek(passed > length - 1e-5 ? length : passed);
    }
}

void ResetTweens()
{
    std::exchange(tweens, {});
}
