#include "engine/time/task.h"

#include "engine/device/log.h"
#include "engine/time/clocks.h"

#include <algorithm>
#include <array>
#include <mutex>

namespace {

thread_local TaskCore* current = nullptr; // the task whose code runs

// Every coroutine that is not over. Never destroyed: tasks may wait for ever, and so they are no leak.
struct AllTasks
{
    std::mutex mutex;
    std::vector<TaskCore*> tasks;
};
AllTasks& All()
{
    static AllTasks& all = *new AllTasks;
    return all;
}

// ---- Who waits for a time. A stage touches those that are due, however many others wait.

struct ClockWait
{
    std::weak_ptr<TaskCore> task;
    double due;
    uint64_t order; // of all waits, as they began
};

class WaitQueue // a heap: the earliest first
{
public:
    void Add(ClockWait wait)
    {
        if (waits.size() >= nextSweep) {
            std::erase_if(waits, [](const ClockWait& old) { return old.task.expired(); });
            std::ranges::make_heap(waits, std::greater(), &ClockWait::due);
            nextSweep = std::max(kFewWaits, 2 * waits.size());
        }
        waits.push_back(std::move(wait));
        std::ranges::push_heap(waits, std::greater(), &ClockWait::due);
    }
    void TakeDue(Clock clock, std::vector<ClockWait>& taken)
    {
        while (!waits.empty() && Clocks::IsDue(clock, waits.front().due)) {
            std::ranges::pop_heap(waits, std::greater(), &ClockWait::due);
            taken.push_back(std::move(waits.back()));
            waits.pop_back();
        }
    }
    void Clear() { waits.clear(); }

private:
    static constexpr size_t kFewWaits = 1000;
    std::vector<ClockWait> waits;
    size_t nextSweep = kFewWaits; // tasks that end leave their waits behind
};

struct StageWaits
{
    TaskStage stage;
    Clock clock;
    WaitQueue queue{};
};
std::array allWaits{StageWaits{TaskStage::Frame, Clock::Scaled}, StageWaits{TaskStage::Frame, Clock::Real},
                    StageWaits{TaskStage::Frame, Clock::Frames}, StageWaits{TaskStage::Physics, Clock::Physics},
                    StageWaits{TaskStage::EndOfFrame, Clock::Frames}};
uint64_t lastWait = 0;
std::vector<ClockWait> passing;

void AddWait(TaskStage stage, Clock clock, double due, std::weak_ptr<TaskCore> task)
{
    for (StageWaits& waits : allWaits)
        if (waits.stage == stage && waits.clock == clock)
            waits.queue.Add({std::move(task), due, ++lastWait});
}

} // namespace

// ---- Binding to an object

class TaskCore::Binding final : public ObjectWatcher
{
public:
    Binding(TaskCore& newTask, Object& newObject, Component::TaskLife newLife)
        : task(newTask), object(newObject), life(newLife)
    {
        newObject.AddWatcher(*this);
    }
    ~Binding()
    {
        if (object)
            object->RemoveWatcher(*this);
    }

    void OnObjectStopped(Object&, bool destroyed) override
    {
        if (destroyed || life == Component::WhileActive)
            task.End(); // and this with it
    }

private:
    TaskCore& task;
    Ref<Object> object;
    Component::TaskLife life;
};

void TaskCore::Bind(Object& object, Component::TaskLife life)
{
    if (done) {
        LogUnseenError();
        return;
    }
    // By the own flags, since an object counts as inactive while it is being created.
    bool active = true;
    for (const Object* at = &object; at; at = at->Parent())
        active = active && at->ActiveSelf();
    if (!Ref<Object>(object) || (!active && life == Component::WhileActive))
        End();
    else
        binding = std::make_unique<Binding>(*this, object, life);
}

// ---- Life

TaskCore::TaskCore() = default;

TaskCore::~TaskCore()
{
    LogUnseenError();
}

void TaskCore::LogUnseenError()
{
    if (!error || std::exchange(errorSeen, true))
        return;
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& failure) {
        Log::Error("A task failed: {}", failure.what());
    } catch (const TaskEnded&) {
    } catch (...) {
        Log::Error("A task failed");
    }
}

void TaskCore::Begin(std::coroutine_handle<> newFrame)
{
    frame = newFrame;
    flow = CurrentFlow();
    {
        const std::lock_guard lock(All().mutex);
        place = All().tasks.size();
        All().tasks.push_back(this);
    }
    resumer = std::exchange(current, this);
    running = true;
}

std::coroutine_handle<> TaskCore::TakeFrame()
{
    if (frame) {
        const std::lock_guard lock(All().mutex);
        All().tasks.back()->place = place;
        All().tasks[place] = All().tasks.back();
        All().tasks.pop_back();
    }
    return std::exchange(frame, {});
}

void TaskCore::Finish() noexcept
{
    auto self = shared_from_this(); // the frame holds it as well, and goes
    done = true;
    if (const auto ending = TakeFrame()) {
        running = false;
        current = resumer;
        ending.destroy();
    }
    if (binding && waiting.empty())
        LogUnseenError(); // its handle may lie in a component for long
    binding.reset();
    const auto waiters = std::exchange(waiting, {});
    self.reset();
    for (const auto& task : waiters)
        Resume(task);
}

void TaskCore::End()
{
    if (running)
        mustEnd = true;
    else if (frame)
        EndNow();
}

void TaskCore::EndNow()
{
    const auto self = shared_from_this();
    auto inner = awaited.lock();
    done = true;
    error = std::make_exception_ptr(TaskEnded());
    TakeFrame().destroy();
    binding.reset();

    // Tasks that await this one go on in the next task stage, not inside the call that switched an object off.
    for (const auto& task : std::exchange(waiting, {}))
        AddWait(TaskStage::Frame, Clock::Frames, 0, task);

    // Held by its own frame and by `inner` alone: nobody else wants it.
    if (inner && inner->frame && !inner->runsToEnd && inner.use_count() == 2)
        inner->End();
}

void RunToEnd()
{
    if (current)
        current->runsToEnd = true;
}

// ---- Waiting

bool TaskCore::MustEnd()
{
    return current && current->mustEnd;
}

std::weak_ptr<TaskCore> TaskCore::Current()
{
    return current->weak_from_this();
}

void TaskCore::Suspend()
{
    TaskCore* const task = current;
    current = task->resumer;
    task->running = false;
    if (task->mustEnd)
        task->EndNow();
}

void TaskCore::SuspendUntilDone(TaskCore* other)
{
    if (other) {
        other->waiting.push_back(Current());
        current->awaited = other->weak_from_this();
    }
    Suspend();
}

void TaskCore::Resume(const std::weak_ptr<TaskCore>& waiter)
{
    TaskCore* const task = waiter.lock().get(); // its frame keeps it
    if (!task || !task->frame)
        return;
    task->awaited.reset();
    task->resumer = std::exchange(current, task);
    task->running = true;
    task->frame.resume();
}

std::shared_ptr<const TaskCore::Flow>& TaskCore::CurrentFlow()
{
    static thread_local std::shared_ptr<const Flow> outside;
    return current ? current->flow : outside;
}

void ClockAwaiter::await_suspend(std::coroutine_handle<>) const
{
    const TaskStage stage = afterDrawing              ? TaskStage::EndOfFrame
                            : clock == Clock::Physics ? TaskStage::Physics
                                                      : TaskStage::Frame;
    AddWait(stage, clock, due, TaskCore::Current());
    TaskCore::Suspend();
}

ClockAwaiter Delay(float seconds, Clock clock)
{
    return {clock, Clocks::Now(clock) + seconds};
}

ClockAwaiter NextFrame(int frames)
{
    return Delay(static_cast<float>(frames), Clock::Frames);
}

ClockAwaiter PhysicsStep()
{
    return Delay(0, Clock::Physics);
}

ClockAwaiter EndOfFrame()
{
    return {Clock::Frames, 0, true};
}

Task<> Until(std::function<bool()> condition)
{
    while (!condition())
        co_await NextFrame();
}

Task<> While(std::function<bool()> condition)
{
    while (condition())
        co_await NextFrame();
}

void ResumeTasks(TaskStage stage)
{
    for (StageWaits& waits : allWaits)
        if (waits.stage == stage)
            waits.queue.TakeDue(waits.clock, passing);
    std::ranges::sort(passing, {}, &ClockWait::order);
    for (const ClockWait& wait : passing) // what waits anew meanwhile has to wait for the next stage
        TaskCore::Resume(wait.task);
    passing.clear();
}

void EndAllTasks()
{
    while (!All().tasks.empty()) {
        TaskCore* const task = All().tasks.back();
        task->runsToEnd = false;
        task->End();
    }
    for (StageWaits& waits : allWaits)
        waits.queue.Clear();
    TaskCore::CurrentFlow() = {};
}
