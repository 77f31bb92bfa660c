// Task<T>: work that takes several frames, written as a coroutine.
//
//     Task<> Dice::Roll()
//     {
//         for (int i = 0; i < 6; ++i) {
//             ShowFace(i);
//             co_await Delay(0.1f);
//         }
//     }
//
// - It runs at once on the caller's stack up to its first incomplete await, and later on the main thread. Several
//   callers may await one task; each gets its result or its exception. What nobody awaits logs its failure.
// - A component's Run(Roll()) ends the task when the object is switched off or destroyed. Other tasks run on, and look
//   after each await whether their Refs still hold.
// - Ending a task frees it at its await and ends the tasks that only it awaits, save those that called RunToEnd().
//   Others that await an ended task get TaskEnded, which is never logged.
// - Parameters are values, never references, and a lambda with captures is no coroutine: what they refer to may be gone
//   after the first await.
// - gcc 12 compiles some awaits wrongly. Give a name, on the line before, to
//   - what a condition awaits: `const bool agreed = co_await Ask();`, then `if (agreed)`, never `if (co_await Ask())`;
//   - what a co_return awaits behind `&&`, `||` or `?`;
//   - a lambda that captures by value, or a record in braces, inside of what is awaited.
//   tests/check_awaits.pl finds what lacks one, before ./play and ./test build anything.
#pragma once

#include "engine/objects/component.h"
#include "engine/time/time.h"

#include <any>
#include <coroutine>
#include <exception>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>

struct TaskEnded // no std::exception, so that code which catches failures lets it pass
{
};

template <class T>
struct TaskState;
template <class T>
struct TaskPromise;
template <class T>
struct TaskAwaiter;

template <class T = void>
class Task
{
public:
    using promise_type = TaskPromise<T>;

    Task() = default;
    explicit Task(std::shared_ptr<TaskState<T>> newState) : state(std::move(newState)) {}

    bool IsDone() const { return !state || state->done; }
    void Stop() const; // harmless when it is empty, over, or the caller
    TaskAwaiter<T> operator co_await() const& { return {state}; }
    TaskAwaiter<T> operator co_await() && { return {std::move(state)}; }

protected:
    friend class Component;
    std::shared_ptr<TaskState<T>> state;
};

// ---- What to wait for. All of it resumes after OnFrame, but for the physics clock: that is after a physics step and
// its contacts.

struct ClockAwaiter;

ClockAwaiter Delay(float seconds, Clock clock = Clock::Scaled);
ClockAwaiter NextFrame(int frames = 1);
ClockAwaiter PhysicsStep(); // at time scale 0, when the next frame has told the physics where everything is
ClockAwaiter EndOfFrame();  // after drawing

// Tested once a frame; they go on without a wait when the answer is there already.
Task<> Until(std::function<bool()> condition);
Task<> While(std::function<bool()> condition);

// Called first by a task that must come to its end once it has begun, as a purchase, even when the task that awaits it
// is ended.
void RunToEnd();

// ---------------------------------------------------------------------------------------------------------------------

// What a task is beside its result. It outlives the coroutine's frame for as long as somebody holds the task.
class TaskCore : public std::enable_shared_from_this<TaskCore>
{
public:
    TaskCore();
    virtual ~TaskCore();

    void Begin(std::coroutine_handle<> newFrame);
    // With result or error set: frees the frame, then resumes those who wait. They alone hold the task from then on.
    void Finish() noexcept;
    void End();
    void Bind(Object& object, Component::TaskLife life);

    // For awaiters. A task that has to end does so at its next await, ready or not; so await_ready asks MustEnd, and
    // Suspend comes last in await_suspend: the frame may be gone when it returns.
    static bool MustEnd();
    static std::weak_ptr<TaskCore> Current();
    static void Suspend();
    static void SuspendUntilDone(TaskCore* awaited);
    static void Resume(const std::weak_ptr<TaskCore>& task);

    bool done = false;
    std::exception_ptr error;
    bool errorSeen = false;

    // See FlowValue: by its address.
    using Flow = std::map<const void*, std::any>;
    std::shared_ptr<const Flow> flow;
    static std::shared_ptr<const Flow>& CurrentFlow();

private:
    friend void RunToEnd();
    friend void EndAllTasks();
    class Binding;

    void EndNow();
    std::coroutine_handle<> TakeFrame();
    void LogUnseenError();

    std::coroutine_handle<> frame; // none for a Completion and when it is over
    size_t place = 0;              // in the list of all tasks
    TaskCore* resumer = nullptr;   // the task on whose stack this one runs
    bool running = false;
    bool mustEnd = false;
    bool runsToEnd = false;
    std::weak_ptr<TaskCore> awaited;
    std::vector<std::weak_ptr<TaskCore>> waiting;
    std::unique_ptr<Binding> binding;
};

template <class T>
struct TaskState : TaskCore
{
    std::optional<T> value;
};
template <>
struct TaskState<void> : TaskCore
{
};

template <class T>
struct TaskAwaiter
{
    std::shared_ptr<TaskState<T>> state;

    bool await_ready() const { return !TaskCore::MustEnd() && (!state || state->done); }
    void await_suspend(std::coroutine_handle<>) const { TaskCore::SuspendUntilDone(state.get()); }
    T await_resume() const
    {
        if (!state)
            throw TaskEnded();
        if (state->error) {
            state->errorSeen = true;
            std::rethrow_exception(state->error);
        }
        if constexpr (std::is_copy_constructible_v<T>)
            return state.use_count() == 1 ? std::move(*state->value) : *state->value; // a reply can be long
        else if constexpr (!std::is_void_v<T>)
            return std::move(*state->value);
    }
};

struct ClockAwaiter
{
    Clock clock;
    double due;
    bool afterDrawing = false;

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) const;
    void await_resume() const {}
};

template <class T>
struct TaskPromiseBase
{
    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();

    struct Final
    {
        TaskCore* task;

        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>) const noexcept { task->Finish(); }
        void await_resume() const noexcept {}
    };

    Task<T> get_return_object() { return Task<T>(state); }
    std::suspend_never initial_suspend()
    {
        state->Begin(std::coroutine_handle<TaskPromise<T>>::from_promise(static_cast<TaskPromise<T>&>(*this)));
        return {};
    }
    Final final_suspend() const noexcept { return {state.get()}; }
    void unhandled_exception() { state->error = std::current_exception(); }
};
template <class T>
struct TaskPromise : TaskPromiseBase<T>
{
    template <class V>
    void return_value(V&& value)
    {
        this->state->value.emplace(std::forward<V>(value));
    }
};
template <>
struct TaskPromise<void> : TaskPromiseBase<void>
{
    void return_void() {}
};

template <class T>
void Task<T>::Stop() const
{
    if (const std::shared_ptr<TaskCore> task = state)
        task->End();
}

template <class T>
Task<T> Component::Run(Task<T> task, TaskLife life)
{
    if (task.state)
        task.state->Bind(*object, life);
    return task;
}
