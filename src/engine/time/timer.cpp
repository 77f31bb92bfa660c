/*
 * Keeps the running timers in a list and calls those that are due. RunTimers frees what has ended,
 * gathers the due ones, sorts them and ticks each that still lives. Stopping a timer only marks
 * it, so its state stays valid while callbacks run, and what a callback starts waits for a later
 * run.
 */
#include "engine/time/timer.h"

#include "engine/time/clocks.h"

#include <algorithm>
#include <utility>

struct TimerState : Referable
{
    Ref<Referable> owner;
    Clock clock;
    double period;
    int ticksLeft; // 0 is endless
    double due;
    std::function<void()> call;

    TimerState(Referable* newOwner, const Ticks& ticks, std::function<void()> newCall)
        : owner(newOwner), clock(ticks.clock), period(ticks.period), ticksLeft(ticks.count),
          due(Clocks::Now(clock) + (ticks.first < 0 ? ticks.period : ticks.first)), call(std::move(newCall))
    {
    }

    bool Lives() const { return !Expired() && owner; }
    double Late() const { return Clocks::Now(clock) - due; }
    void End() { Expire(); }

    // All bookkeeping comes before the call, so the callback may stop the timer, and at the last
    // tick finds it ended. With period 1 and due 5, a tick at 7.5 first gives 6, which is past
    // too, so the next is due at 8.5.
    void Tick()
    {
        if (ticksLeft == 1)
            End();
        ticksLeft = std::max(ticksLeft - 1, 0);
        due += period;
        if (Clocks::IsDue(clock, due))
            due = Clocks::Now(clock) + period;
        Guarded(call);
    }
};

namespace {
std::vector<std::unique_ptr<TimerState>> timers;
std::vector<TimerState*> dueTimers;
} // namespace

Timer::Timer(TimerState* newState) : state(newState) {}

void Timer::Stop()
{
    if (state)
        state->End();
}

Timer Every(Referable* owner, const Ticks& ticks, std::function<void()> call)
{
    return Timer(timers.emplace_back(std::make_unique<TimerState>(owner, ticks, std::move(call))).get());
}

Timer After(Referable* owner, float seconds, Clock clock, std::function<void()> call)
{
    return Every(owner, {.period = seconds, .count = 1, .clock = clock}, std::move(call));
}

Timer NextFrame(Referable* owner, int frames, std::function<void()> call)
{
    return After(owner, static_cast<float>(frames), Clock::Frames, std::move(call));
}

Timer EveryFrame(Referable* owner, std::function<void()> call)
{
    return Every(owner, {.period = 1, .first = 0, .clock = Clock::Frames}, std::move(call));
}

void RunTimers(bool physics)
{
    FreeEnded(timers);
    dueTimers.clear();
    for (const auto& timer : timers)
        if ((timer->clock == Clock::Physics) == physics && Clocks::IsDue(timer->clock, timer->due))
            dueTimers.push_back(timer.get());
    // By lateness and not by due, since due times of different clocks cannot be compared.
    std::ranges::sort(dueTimers, [](const TimerState* a, const TimerState* b) {
        return a->Late() != b->Late() ? a->Late() > b->Late() : a->Id() < b->Id();
    });
    for (TimerState* timer : dueTimers)
        if (timer->Lives())
            timer->Tick();
}

void ResetTimers()
{
    // The list is empty before the old states go, so closures destroyed with them find a valid
    // one.
    std::exchange(timers, {});
}
