// Tweens change a value over time:
//
//     Tween::Scale(object, 1, 0.2f).Ease(Ease::OutBack).RealTime().OnComplete([this] { OnShown(); });
//     Sequence(this).Append(Tween::Move(coin, top, 0.3f)).Join(Tween::Fade(icon, 1, 0.3f)).Wait(1).Loops(2);
//
// They start at the value that stands when their delay is over, run after OnFrame, and end without a word when their
// object is destroyed. They go on when it is switched off or pooled: the code that pools it kills them. A tween of a
// null object does nothing. Without another ease they run out-quad, sequences linear.
#pragma once

#include "engine/drawing/tinted.h"
#include "engine/objects/component.h"
#include "engine/time/ease.h"
#include "engine/time/time.h"

#include <functional>
#include <memory>

struct TweenState;

// What a tween belongs to; both may be none.
struct TweenOwner
{
    TweenOwner(Object* newObject) : thing(newObject), object(newObject) {}
    TweenOwner(Component* component) : thing(component), object(component ? component->object : nullptr) {}
    template <class T>
    TweenOwner(const Ref<T>& reference) : TweenOwner(reference.Get())
    {
    }

    Ref<Referable> thing;
    Ref<Object> object;
};

template <class V>
using TweenValue = std::conditional_t<std::is_arithmetic_v<V>, float, V>;
template <class V>
using TweenSetter = std::type_identity_t<std::function<void(const TweenValue<V>&)>>;

class Tween
{
public:
    using Callback = std::function<void()>;

    Tween() = default;

    static Tween Move(Object* object, Vec2 to, float seconds); // in the world
    static Tween MoveLocal(Object* object, Vec2 to, float seconds);
    static Tween MoveLocalX(Object* object, float to, float seconds);
    static Tween MoveLocalY(Object* object, float to, float seconds);
    static Tween Jump(Object* object, Vec2 to, float height, int jumps, float seconds);
    static Tween Scale(Object* object, Vec2 to, float seconds);
    static Tween Scale(Object* object, float to, float seconds) { return Scale(object, Vec2{to, to}, seconds); }
    static Tween ScaleX(Object* object, float to, float seconds);
    static Tween Fade(Ref<Tinted> tinted, float toAlpha, float seconds);

    // Any number, Vec2 or Color: Value(this, 0, 100, 0.5f, [this](float percent) { … }).
    template <class V>
    static Tween Value(TweenOwner owner, V from, std::type_identity_t<V> to, float seconds, TweenSetter<V> set);
    // A member that holds one: Value(bar, &Bar::length, 1, 0.5f).
    template <class C, class V>
    static Tween Value(std::type_identity_t<Ref<C>> owner, V C::*member, std::type_identity_t<V> to, float seconds);

    // These start and end exactly where the object rests: the next one completes the last. Punch swings max(2, vibrato
    // × seconds) times along `by` and dies down; elasticity, 0 to 1, scales the swings to the other side. Each swing of
    // Shake goes another way, at most `randomness` degrees off the opposite of the last one.
    static Tween PunchScale(Object* object, Vec2 by, float seconds, int vibrato = 10, float elasticity = 1);
    static Tween ShakePosition(Object* object, float seconds, float strength = 1, int vibrato = 10,
                               float randomness = 90, bool fade = true);

    // ---- How it runs; to be said right after it is made.
    Tween Ease(::Ease ease) const;
    Tween On(Clock clock) const;
    Tween RealTime() const { return On(Clock::Real); }
    Tween Delay(float seconds) const;
    Tween Loops(int times) const; // from the start again; -1 is endless
    Tween Yoyo(int times) const;  // to and fro; each way counts
    Tween OnComplete(Callback call) const;

    // ---- Control. A tween that has ended is empty, and all of this does nothing.
    bool Running() const { return state.Get(); }
    void Kill() const;     // stays where it is
    void Complete() const; // jumps to the end; OnComplete runs inside the call

    static void KillAll(const Object* object); // of the object and its components, not of its children
    static void CompleteAll(const Object* object);

protected:
    friend class Sequence;
    explicit Tween(TweenState* newState);

    // The value that changes: read at the start, then set to what `at` gives for 0 to 1.
    template <class V>
    struct Motion
    {
        std::function<V()> get;
        std::function<void(const V&)> set;
        std::function<V(const V& start, float progress)> at;
    };
    template <class V>
    static Tween Start(const TweenOwner& owner, float seconds, Motion<V> motion);
    template <class V>
    static Tween To(TweenOwner owner, V to, float seconds, std::function<V()> get, std::function<void(const V&)> set);

private:
    static Tween Swing(Object* object, float seconds, std::vector<Vec2> offsets, bool scale);

protected:
    Ref<TweenState> state;
};

// Tweens one after another and side by side, on the sequence's clock. Each part keeps its own ease, delay and
// callbacks.
class Sequence : public Tween
{
public:
    explicit Sequence(TweenOwner owner);

    Sequence& Append(Tween part);
    Sequence& Join(Tween part); // starts together with the part added last
    Sequence& Insert(float at, Tween part);
    Sequence& Wait(float seconds);

private:
    struct SequenceState* Parts() const;
};

// ---------------------------------------------------------------------------------------------------------------------

extern template Tween Tween::To(TweenOwner, float, float, std::function<float()>, std::function<void(const float&)>);
extern template Tween Tween::To(TweenOwner, Vec2, float, std::function<Vec2()>, std::function<void(const Vec2&)>);
extern template Tween Tween::To(TweenOwner, ::Color, float, std::function<::Color()>,
                                std::function<void(const ::Color&)>);

template <class V>
Tween Tween::Value(TweenOwner owner, V from, std::type_identity_t<V> to, float seconds, TweenSetter<V> set)
{
    using Number = TweenValue<V>;
    return To<Number>(
        owner, static_cast<Number>(to), seconds, [from] { return static_cast<Number>(from); }, std::move(set));
}

template <class C, class V>
Tween Tween::Value(std::type_identity_t<Ref<C>> owner, V C::*member, std::type_identity_t<V> to, float seconds)
{
    C* const target = owner;
    return To<V>(
        target, to, seconds, [target, member] { return target->*member; },
        [target, member](const V& value) { target->*member = value; });
}
