/*
 * Drives the game frame by frame. Run waits for the next frame, measures the time since the last
 * one, smooths it with the FramePacer and hands it to Step, which runs the stages, physics, tasks,
 * timers and tweens in a fixed order. Other threads reach the main loop through Post, whose calls
 * Step runs after the input. Quit just sets a flag: the current frame is completed, then Run tells
 * the world and gives the last tasks a little time.
 */
#include "engine/time/loop.h"

#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "engine/time/clocks.h"

#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace {

// Steady, and unlike the library's it goes on while the computer sleeps: on waking, a new day may have begun.
struct SystemClock
{
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<SystemClock>;
    static constexpr bool is_steady = true;

    static time_point now()
    {
        timespec time{};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
    }
};
const SystemClock::time_point processStart = SystemClock::now();
// The longest that FinishLastTasks goes on starting new rounds for tasks that are not done.
constexpr double kQuitSeconds = 2;
constexpr double kSlept = 30; // seconds between two frames

// Other parts add themselves from their static initialisers, and workers post until the very end: both lists are made
// on first use and never destroyed.
auto& Stages()
{
    static auto& stages = *new std::array<std::vector<std::function<void()>>, static_cast<size_t>(Loop::Stage::Count)>;
    return stages;
}

struct PostedCalls
{
    std::mutex mutex;
    std::vector<std::function<void()>> calls;
    std::condition_variable arrived;
};
PostedCalls& Posted()
{
    static PostedCalls& posted = *new PostedCalls;
    return posted;
}

// Atomic, so it may be set and read from any thread; the plain variables below have no such
// protection.
std::atomic<bool> quitting = false;
bool paused = false;
bool runsInBackground = false;
std::vector<Task<>> lastTasks;

// A callback must not add another to the stage that is running: the loop holds iterators into that
// list.
void RunStage(Loop::Stage stage)
{
    for (const auto& run : Stages()[static_cast<size_t>(stage)])
        run();
}

void RunPosted()
{
    std::vector<std::function<void()>> calls;
    {
        const std::lock_guard lock(Posted().mutex);
        // Taken out under the lock but called without it, since a call may itself Post and would
        // wait for the mutex for ever. What it posts stays for the next round.
        calls.swap(Posted().calls);
    }
    for (const auto& call : calls)
        Guarded(call);
}

double SinceStart()
{
    return std::chrono::duration<double>(SystemClock::now() - processStart).count();
}

// What the components began in OnQuit, as saying goodbye to a server, gets time to end; the game itself stands still.
void FinishLastTasks()
{
    const double end = SinceStart() + kQuitSeconds;
    while (!std::ranges::all_of(lastTasks, &Task<>::IsDone) && SinceStart() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // The frame lasts as long as the real time gone by since the clocks were last set, so
        // waits for real time can still end. Tasks waiting for the physics or end-of-frame stage
        // are not resumed here.
        Clocks::BeginFrame(SinceStart() - Time::RealNow());
        RunPosted();
        ResumeTasks(TaskStage::Frame);
    }
    lastTasks.clear();
}

} // namespace

void Guarded(const std::function<void()>& call)
{
    try {
        call();
    } catch (const std::exception& error) {
        Log::Error("A call of the main loop failed: {}", error.what());
    } catch (...) {
        Log::Error("A call of the main loop failed");
    }
}

void Post(std::function<void()> call)
{
    {
        const std::lock_guard lock(Posted().mutex);
        Posted().calls.push_back(std::move(call));
    }
    // Wakes Run when its pace is OnCall; after the lock is released, so that the woken thread need
    // not wait for it.
    Posted().arrived.notify_one();
}

bool Loop::Add(Stage stage, std::function<void()> run)
{
    // The constant result lets a static variable be initialised with the call.
    Stages()[static_cast<size_t>(stage)].push_back(std::move(run));
    return true;
}

void Loop::Step(float seconds)
{
    Clocks::BeginFrame(seconds);
    RunStage(Stage::Window);
    RunStage(Stage::Input);
    RunPosted();

    // At a time scale of 0 the tasks of the physics stage still get a turn in each frame, without
    // a physics step of the world.
    if (Time::Scale() == 0) {
        RunStage(Stage::BeforePhysics);
        ResumeTasks(TaskStage::Physics);
    }
    while (Clocks::BeginPhysicsStep()) {
        RunStage(Stage::BeforePhysics);
        World::Run(World::Stage::PhysicsStep);
        RunStage(Stage::Physics);
        ResumeTasks(TaskStage::Physics);
        RunTimers(true);
        RunTweens(true);
    }

    World::Run(World::Stage::Frame);
    ResumeTasks(TaskStage::Frame);
    RunTimers(false);
    RunTweens(false);
    RunStage(Stage::Animation);

    World::Run(World::Stage::LateFrame);
    RunStage(Stage::Layout);
    RunStage(Stage::Draw);
    ResumeTasks(TaskStage::EndOfFrame);

    RunStage(Stage::FrameEnd);
    // After all stages, so that none of them in this frame loses its objects or scene halfway.
    World::FreeDestroyed();
    World::ChangeScene();
}

float Loop::FramePacer::Count(double measured)
{
    constexpr double kFrame = 1.0 / 60, kTolerance = 0.002, kLongest = 0.1;
    const double whole = measured + carried;
    const double rounded = std::max(std::round(whole / kFrame), 1.0) * kFrame;
    // Near a whole number of frames the time is rounded and the rest carried over: 17.5 ms count
    // as 16.67, and the next frame starts with 0.83 more. Further off, as at 4 ms, the time counts
    // as it is and nothing is carried; a negative sum counts as 0 and stays owed.
    const double counted = std::abs(whole - rounded) <= kTolerance ? rounded : std::max(whole, 0.0);
    carried = whole - counted;
    // Cut after the carry is worked out, so what exceeds a tenth of a second is dropped and not
    // made up for later.
    return static_cast<float>(std::min(counted, kLongest));
}

void Loop::Run(Pace pace)
{
    constexpr std::chrono::microseconds kFrame(16667);
    FramePacer pacer;
    double last = SinceStart();
    SystemClock::time_point next = SystemClock::now();
    while (!quitting) {
        if (pace == Pace::Fastest) {
            Step();
            continue;
        }
        if (pace == Pace::OnCall) {
            std::unique_lock lock(Posted().mutex);
            // The condition also catches calls posted before the wait began; without any, a frame
            // starts after 16.7 ms.
            Posted().arrived.wait_for(lock, kFrame, [] { return !Posted().calls.empty(); });
        } else {
            next = std::max(next + kFrame, SystemClock::now()); // late frames are not made up for
            std::this_thread::sleep_until(next);
        }

        const double now = SinceStart();
        // `last` moves on even while paused, so the pause doesn't come back as one long frame.
        const double measured = now - std::exchange(last, now);
        if (paused && !runsInBackground) {
            Clocks::SetRealNow(now); // for code that runs as the game returns, in the Window stage
            RunStage(Stage::Window);
            continue;
        }
        const float counted = pacer.Count(measured);
        // If the game is paused here but runs in the background, SetPaused has already told the
        // world.
        const bool hasSlept = measured > kSlept && !paused; // to the game, a return from the background
        if (hasSlept)
            World::Pause(true);
        // Back by the counted time, which Step then adds in BeginFrame. It stands between the two
        // Pause calls so that what runs on the return already reads the new time.
        Clocks::SetRealNow(now - counted);
        if (hasSlept)
            World::Pause(false);
        Step(counted);
    }
    World::Quit();
    FinishLastTasks();
}

void Loop::Quit()
{
    quitting = true;
}

bool Loop::IsQuitting()
{
    return quitting;
}

void Loop::AwaitAtQuit(Task<> task)
{
    lastTasks.push_back(std::move(task));
}

void Loop::SetPaused(bool pause)
{
    // Setting the same state again tells the world nothing.
    if (std::exchange(paused, pause) != pause)
        World::Pause(pause);
}

bool Loop::IsPaused()
{
    return paused;
}

void Loop::SetRunInBackground(bool run)
{
    runsInBackground = run;
}

void Loop::Reset()
{
    EndAllTasks();
    World::Clear();
    ResetTimers();
    ResetTweens();
    // Starts with one empty entry so that the body runs at least once. The calls are dropped
    // without being run, and freed before the lock is taken, because a closure's end may Post and
    // needs the mutex.
    for (std::vector<std::function<void()>> dropped{{}}; !dropped.empty();) { // what goes with one may post another
        dropped.clear();
        const std::lock_guard lock(Posted().mutex);
        dropped.swap(Posted().calls);
    }
    lastTasks.clear();
    // The callbacks of the stages stay, since static initialisers won't add them a second time.
    quitting = paused = runsInBackground = false;
    Clocks::Reset();
}
