// What the main loop tells the clocks, tasks, timers and tweens.
#pragma once

#include "engine/time/time.h"

#include <functional>
#include <memory>
#include <vector>

namespace Clocks {

double Now(Clock clock);
// Due times are sums of frame times: a hair too early is on time.
inline bool IsDue(Clock clock, double due)
{
    return Now(clock) >= due - 1e-5;
}

void BeginFrame(double seconds);
void SetRealNow(double seconds);
bool BeginPhysicsStep(); // false when no further step fits into this frame
void SceneEnded();
void Reset();

} // namespace Clocks

enum class TaskStage
{
    Frame,
    Physics,
    EndOfFrame
};
void ResumeTasks(TaskStage stage);
void EndAllTasks();

// Those of the physics clock have a stage of their own.
void RunTimers(bool physics);
void ResetTimers();
void RunTweens(bool physics);
void ResetTweens();

// Calls what the game handed in; an exception is logged and stops nothing else.
void Guarded(const std::function<void()>& call);

// Takes what has ended out of a list, keeping the order. It is freed last: what a closure holds may start or stop
// others.
template <class State>
void FreeEnded(std::vector<std::unique_ptr<State>>& states)
{
    std::vector<std::unique_ptr<State>> ended;
    size_t kept = 0;
    for (size_t i = 0; i < states.size(); ++i)
        if (!states[i] || !states[i]->Lives())
            ended.push_back(std::move(states[i]));
        else if (kept++ != i)
            states[kept - 1] = std::move(states[i]);
    states.resize(kept);
}
