#include "engine/device/log.h"
#include "engine/time/async.h"

#include <gtest/gtest.h>

namespace {

using Lines = std::vector<std::string>;
Lines said;

// Tells when a task's variables go.
struct Witness
{
    std::string name;
    std::shared_ptr<int> memory = std::make_shared<int>(1); // a second end would show
    explicit Witness(std::string newName) : name(std::move(newName)) {}
    Witness(const Witness&) = delete;
    ~Witness() { said.push_back(name + " gone"); }
};

class Worker : public Component
{
};

class TaskTest : public testing::Test
{
protected:
    void SetUp() override { said.clear(); }
    void TearDown() override
    {
        Log::SetHook(nullptr);
        Loop::Reset();
    }
    static void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Loop::Step();
    }
};

Task<int> Double(int value, std::string label)
{
    const Witness witness(label);
    co_await Delay(0.05f);
    if (value < 0)
        throw std::out_of_range(label);
    co_return value * 2;
}

Task<> Ask(Task<int> task, std::vector<int>& answers)
{
    try {
        answers.push_back(co_await task);
    } catch (const std::out_of_range& error) {
        answers.push_back(-1);
    } catch (const TaskEnded&) {
        answers.push_back(-2);
    }
}

TEST_F(TaskTest, EveryCallerGetsTheResultOrTheException)
{
    std::vector<int> answers;
    const Task<int> good = Double(4, "a long enough label for the heap"), bad = Double(-4, "bad");
    for (const Task<int>& task : {good, bad, good})
        Ask(task, answers);
    EXPECT_TRUE(answers.empty());
    Frames(4);
    EXPECT_EQ(answers, (std::vector{8, 8, -1}));
    Ask(bad, answers); // over already: at once
    EXPECT_EQ(answers.back(), -1);
}

Task<int> Sum(std::function<bool()> ready)
{
    int sum = 0;
    for (int i = 0; i < 2; ++i)
        sum += co_await Double(i, std::string(40, 'x')) + (i ? co_await Double(10, "ten") : 0);
    co_await Until(ready);
    co_return sum;
}

TEST_F(TaskTest, AwaitsInsideExpressionsKeepTheirTemporaries)
{
    bool ready = false;
    const Task<int> sum = Sum([&] { return ready; });
    Frames(20);
    EXPECT_FALSE(sum.IsDone());
    ready = true;
    Frames(1);
    std::vector<int> answers;
    Ask(sum, answers);
    EXPECT_EQ(answers, std::vector{22});
}

TEST_F(TaskTest, FailureThatNobodyAwaitsIsLoggedOnce)
{
    Lines lines;
    Log::SetHook([&](Log::Kind, const std::string& text) { lines.push_back(text); });
    Double(-1, "lost stone");
    Frames(5);
    ASSERT_EQ(lines.size(), 1);
    EXPECT_NE(lines[0].find("lost stone"), std::string::npos);

    Double(-1, "ended").Stop();
    Frames(5);
    EXPECT_EQ(lines.size(), 1);
}

Task<> Volley(Ref<Worker> worker, bool atOnce)
{
    const Witness witness("volley");
    if (!atOnce)
        co_await NextFrame();
    worker->object->SetActive(false);
    said.push_back("still here");
    co_await Delay(0);
    said.push_back("never");
}

Task<> Attack(Ref<Worker> worker, bool atOnce)
{
    const Witness witness("attack");
    co_await Volley(worker, atOnce);
    said.push_back("never");
}

TEST_F(TaskTest, EndsAtItsAwaitWhenItSwitchesItsObjectOff)
{
    for (const bool atOnce : {false, true}) {
        Worker& worker = NewObject("a").Add<Worker>();
        const Task<> attack = worker.Run(Attack(worker, atOnce));
        Frames(3);
        EXPECT_TRUE(attack.IsDone());
        EXPECT_EQ(std::ranges::count(said, "still here"), 1);
        EXPECT_EQ(std::ranges::count(said, "never"), 0);
        EXPECT_EQ(std::ranges::count(said, "attack gone") + std::ranges::count(said, "volley gone"), 2);
        said.clear();
    }
}

Task<> Purchase()
{
    RunToEnd();
    co_await NextFrame(2);
    said.push_back("bought");
}

Task<> Shop()
{
    co_await Purchase();
    said.push_back("never");
}

TEST_F(TaskTest, BoundTasksEndWithTheirObject)
{
    Worker& worker = NewObject("a").Add<Worker>();
    std::vector<int> answers;
    const Task<int> shown = worker.Run(Double(1, "shown"));
    const Task<int> alive = worker.Run(Double(1, "alive"), Component::Alive);
    Ask(shown, answers);
    worker.Run(Shop());
    worker.object->SetActive(false);
    EXPECT_TRUE(shown.IsDone());
    EXPECT_FALSE(alive.IsDone());
    EXPECT_TRUE(worker.Run(Double(1, "too late")).IsDone());
    Destroy(worker.object);
    EXPECT_TRUE(alive.IsDone());
    Frames(3);
    EXPECT_EQ(answers, std::vector{-2});
    EXPECT_EQ(said, (Lines{"shown gone", "too late gone", "alive gone", "bought"}));
}

Task<> Say(std::string text, ClockAwaiter wait)
{
    co_await wait;
    said.push_back(text);
}

TEST_F(TaskTest, PhysicsStepDoesNotHangWhileTimeStands)
{
    Time::Request stop = Time::Stop();
    Say("real", Delay(0.05f, Clock::Real));
    Say("scaled", Delay(0.05f));
    Say("physics", Delay(0.05f, Clock::Physics));
    Say("step", PhysicsStep());
    Frames(1);
    EXPECT_EQ(said, Lines{"step"});
    Frames(5);
    EXPECT_EQ(said, (Lines{"step", "real"}));
    stop.End();
    Frames(4);
    EXPECT_EQ(said, (Lines{"step", "real", "physics", "scaled"}));
}

TEST_F(TaskTest, WhatIsDueTogetherGoesOnInTheOrderOfItsWaits)
{
    for (int i = 0; i < 3000; ++i) // the waits of ended tasks are swept out between the others
        Say("never", Delay(0.04f)).Stop();
    Say("scaled", Delay(0.05f));
    Say("frames", NextFrame(3));
    Say("real", Delay(0.05f, Clock::Real));
    Say("sooner", Delay(0.02f));
    Frames(2);
    EXPECT_EQ(said, Lines{"sooner"});
    Frames(1);
    EXPECT_EQ(said, (Lines{"sooner", "scaled", "frames", "real"}));
}

TEST_F(TaskTest, OnlyTheFirstCompletionCounts)
{
    Completion<int> completion;
    std::vector<int> answers;
    Ask(completion, answers);
    Ask(completion, answers);
    completion.Complete(1);
    completion.Complete(2);
    completion.Fail(std::make_exception_ptr(std::out_of_range("late")));
    Ask(completion, answers);
    EXPECT_EQ(answers, (std::vector{1, 1, 1}));
}

Task<> Guarded(AsyncLock& lock, std::string name, int frames)
{
    const AsyncLock::Guard guard = co_await lock.Enter();
    said.push_back(name + " in");
    co_await NextFrame(frames);
    said.push_back(name + " out");
}

TEST_F(TaskTest, LockLetsTasksInOneByOneAndSkipsEndedOnes)
{
    AsyncLock lock;
    const Task<> first = Guarded(lock, "a", 2);
    const Task<> second = Guarded(lock, "b", 1);
    Guarded(lock, "c", 0);
    second.Stop();
    Frames(6);
    EXPECT_EQ(said, (Lines{"a in", "a out", "c in", "c out"}));
    Guarded(lock, "d", 100);
    EXPECT_EQ(said.back(), "d in");
}

TEST_F(TaskTest, LocksAreFreeWhenAllBeginsAnew)
{
    AsyncLock lock;
    for (const char* name : {"a", "b", "c"})
        Guarded(lock, name, 1);
    Loop::Reset();
    Guarded(lock, "d", 0);
    Frames(1);
    EXPECT_EQ(said, (Lines{"a in", "d in", "d out"}));
}

Task<> Timed(Task<int> task)
{
    try {
        said.push_back(std::to_string(co_await WithTimeout(task, 0.1f)));
    } catch (const TaskTimedOut&) {
        said.push_back("timed out");
    }
}

TEST_F(TaskTest, TimeoutsAreTheirOwnException)
{
    Timed(Double(2, "quick"));
    Timed(Completion<int>());
    Frames(10);
    EXPECT_EQ(said, (Lines{"quick gone", "4", "timed out"}));
}

const FlowValue<std::string> version;

Task<> Request(std::string name)
{
    version.Set(name);
    co_await NextFrame();
    const auto work = [name] {
        if (name == "b")
            throw std::out_of_range("b");
        return name + (OnMainThread() ? " on the main thread" : " on a worker");
    };
    const std::string threaded = co_await Background(work);
    said.push_back(version.Get() + ": " + threaded + (OnMainThread() ? "" : " wrong"));
}

TEST_F(TaskTest, ValuesFollowTheirFlowThroughWorkers)
{
    const Task<> first = Request("a"), second = Request("b"), third = Request("c");
    EXPECT_EQ(version.Get(), "");
    while (!first.IsDone() || !second.IsDone() || !third.IsDone())
        Loop::Step(0);
    std::ranges::sort(said);
    EXPECT_EQ(said, (Lines{"a: a on a worker", "c: c on a worker"}));
}

Task<> BegunElsewhere()
{
    co_await MainThread();
    said.push_back(OnMainThread() ? "main" : "worker");
}

TEST_F(TaskTest, TasksOfAWorkerMoveToTheMainThread)
{
    BegunElsewhere();
    EXPECT_EQ(said, Lines{"main"});
    const Task<> task = Background([] { BegunElsewhere(); });
    while (!task.IsDone())
        Loop::Step(0);
    Frames(1);
    EXPECT_EQ(said, (Lines{"main", "main"}));
}

} // namespace
