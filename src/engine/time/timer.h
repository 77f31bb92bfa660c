// Timers: After(this, 0.5f, [this] { Explode(); });
//
// They run on the main thread after OnFrame (those of the physics clock after each physics step), by due time, then in
// the order of starting; never inside the call that starts them, nor in the stage in which they were started. They end
// when their owner is destroyed, not when it is hidden or pooled: a closure about a pooled fighter checks its life.
#pragma once

#include "engine/objects/ref.h"
#include "engine/time/time.h"

#include <functional>

struct TimerState;

class Timer
{
public:
    Timer() = default;
    explicit Timer(TimerState* newState);

    void Stop(); // any number of times, also from its own callback
    bool Running() const { return state.Get(); }

private:
    Ref<TimerState> state;
};

// When a repeating timer ticks. After a long gap it ticks once and goes on from there.
struct Ticks
{
    float period;
    float first = -1; // seconds to the first tick; below 0, the period
    int count = 0;    // 0 is endless
    Clock clock = Clock::Scaled;
};

Timer After(Referable* owner, float seconds, Clock clock, std::function<void()> call);
Timer Every(Referable* owner, const Ticks& ticks,
            std::function<void()> call); // Every(this, {.period = 1, .first = 0}, …)
Timer NextFrame(Referable* owner, int frames, std::function<void()> call); // after OnFrame of the n-th following frame
Timer EveryFrame(Referable* owner, std::function<void()> call);

inline Timer After(Referable* owner, float seconds, std::function<void()> call)
{
    return After(owner, seconds, Clock::Scaled, std::move(call));
}
inline Timer Every(Referable* owner, float period, std::function<void()> call)
{
    return Every(owner, Ticks{period}, std::move(call));
}
