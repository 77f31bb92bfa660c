// For work that crosses frames and threads: results that come from outside, locks, workers, time-outs.
#pragma once

#include "engine/time/loop.h"

#include <deque>
#include <stdexcept>

// A result that somebody will hand in: co_await it, or pass it on as a Task. Only the first result counts. Copies are
// the same completion; a new one is assigned over it. Main thread only: workers hand in their result through Post.
template <class T = void>
class Completion : public Task<T>
{
public:
    Completion() : Task<T>(std::make_shared<TaskState<T>>()) {}

    template <class... V>
    void Complete(V&&... value) const
    {
        if (this->state->done)
            return;
        if constexpr (!std::is_void_v<T>)
            this->state->value.emplace(std::forward<V>(value)...);
        this->state->Finish();
    }
    void Fail(std::exception_ptr error) const
    {
        if (this->state->done)
            return;
        this->state->error = std::move(error);
        this->state->Finish();
    }
};

// One slot for tasks, given out in the order of asking:
//     const AsyncLock::Guard guard = co_await lock.Enter();
// A task that holds it and asks again waits like all others, for ever: never await what needs the lock, too.
class AsyncLock
{
    struct State;

public:
    class Guard
    {
    public:
        explicit Guard(std::shared_ptr<State> newState) : state(std::move(newState)) {}
        Guard(Guard&&) = default;
        Guard& operator=(Guard&& other) noexcept
        {
            std::swap(state, other.state);
            return *this;
        }
        ~Guard();

    private:
        std::shared_ptr<State> state;
    };

    Task<Guard> Enter();

private:
    struct State
    {
        bool taken = false;
        std::deque<Completion<Guard>> waiting;
    };
    std::shared_ptr<State> state = std::make_shared<State>();
};

struct TaskTimedOut : std::runtime_error
{
    TaskTimedOut() : std::runtime_error("timed out") {}
};

// Throws TaskTimedOut when the task takes longer; the task itself runs on. Real time.
template <class T>
Task<T> WithTimeout(Task<T> task, float seconds)
{
    const double end = Time::RealNow() + seconds;
    const std::function<bool()> isOver = [task, end] { return task.IsDone() || Time::RealNow() >= end; };
    co_await Until(isOver);
    if (!task.IsDone())
        throw TaskTimedOut();
    co_return co_await task;
}

// ---- Threads

bool OnMainThread();

struct MainThreadAwaiter
{
    bool await_ready() const { return !TaskCore::MustEnd() && OnMainThread(); }
    void await_suspend(std::coroutine_handle<>) const;
    void await_resume() const {}
};
// The rest of the task runs on the main thread: for tasks that a worker's callback began.
inline MainThreadAwaiter MainThread()
{
    return {};
}

void RunOnWorker(std::function<void()> work);

// Runs the function on a worker thread, where it may block but touches no game state; the result comes back here.
template <class Function>
Task<std::invoke_result_t<Function>> Background(Function function)
{
    using T = std::invoke_result_t<Function>;
    Completion<T> completion;
    RunOnWorker([completion, function = std::move(function)]() mutable {
        std::function<void()> handIn;
        try {
            if constexpr (std::is_void_v<T>) {
                function();
                handIn = [completion] { completion.Complete(); };
            } else
                handIn = [completion, value = std::make_shared<T>(function())] {
                    completion.Complete(std::move(*value));
                };
        } catch (...) {
            handIn = [completion, error = std::current_exception()] { completion.Fail(error); };
        }
        Post(std::move(handIn));
    });
    return completion;
}

// ---- A value that follows one flow of tasks: what a task sets is seen by itself after its awaits and by the tasks it
// starts from then on, not by its caller. Set outside of any task it holds for all that start later. For static
// objects.
template <class T>
class FlowValue
{
public:
    T Get() const
    {
        const auto& flow = TaskCore::CurrentFlow();
        const auto found = flow ? flow->find(this) : TaskCore::Flow::const_iterator();
        return flow && found != flow->end() ? std::any_cast<T>(found->second) : T();
    }
    void Set(T value) const
    {
        auto& flow = TaskCore::CurrentFlow();
        auto changed = flow ? std::make_shared<TaskCore::Flow>(*flow) : std::make_shared<TaskCore::Flow>();
        (*changed)[this] = std::move(value);
        flow = std::move(changed);
    }
};
