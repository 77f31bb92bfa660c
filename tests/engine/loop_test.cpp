/*
 * Drives Loop frame by frame and checks what runs when, along with the timers, tasks, posted
 * calls, events and scene changes that depend on it. Most of it is read from the string order:
 * stages add capitals, while components, timers and tasks add small letters. Loop::Step makes a
 * single frame of a given length; Loop::Run goes on until something calls Loop::Quit.
 */
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

std::string order; // what ran, one letter each

class Stepper : public Component
{
public:
    void OnPhysicsStep() override { order += 'p'; }
    void OnFrame() override { order += 'f'; }
    void OnLateFrame() override { order += 'l'; }
    void OnRemoved() override { order += 'r'; }
};

class LoopTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        using enum Loop::Stage;
        constexpr std::pair<Loop::Stage, char> kStages[] = {{Input, 'I'},     {BeforePhysics, 'B'}, {Physics, 'P'},
                                                            {Animation, 'A'}, {Layout, 'L'},        {Draw, 'D'},
                                                            {FrameEnd, 'E'}};
        // Added once for the whole suite, since stages stay after Loop::Reset; adding them for
        // each test would double the letters. isNoting is static for the same reason: the
        // functions outlive every fixture object.
        for (const auto& [stage, letter] : kStages)
            Loop::Add(stage, [letter] {
                if (isNoting) // stages outlast these tests
                    order += letter;
            });
    }
    void SetUp() override
    {
        order.clear();
        isNoting = true;
    }
    void TearDown() override
    {
        isNoting = false;
        Loop::Reset();
    }

    static inline bool isNoting = false;
};

Task<> SayAfterDrawing()
{
    co_await EndOfFrame();
    order += 'e';
}

TEST_F(LoopTest, StagesOfAFrameKeepTheirOrder)
{
    Stepper& stepper = NewObject("a").Add<Stepper>();
    Post([] { order += 'q'; });
    After(&stepper, 0, Clock::Physics, [] { order += 'u'; });
    After(&stepper, 0, [] { order += 't'; });
    SayAfterDrawing();
    Destroy(&NewObject("b"));
    After(&stepper, 0, [object = stepper.object] { Destroy(object); });
    // 2/60 of a second holds two physics steps, so BpP comes twice, with the physics timer's u
    // after the first. The timers run behind OnFrame, e follows drawing, and r comes at the very
    // end, when the destroyed object is really removed.
    Loop::Step(2 / 60.0f);
    EXPECT_EQ(order, "IqBpPuBpPftALDeEr"); // destroyed in the timer stage: no late frame
}

TEST_F(LoopTest, JitteringFramesMakeAsManyStepsAsTheirTimeHolds)
{
    NewObject("a").Add<Stepper>();
    Loop::FramePacer pacer;
    // The frames last 0.0155 and 0.0179 seconds in turn. Taken as they are, some would hold no
    // step of 1/60 and others two; the pacer evens them out.
    for (int i = 0; i < 60; ++i)
        Loop::Step(pacer.Count(0.0167 + (i % 2 ? 0.0012 : -0.0012)));
    EXPECT_EQ(std::ranges::count(order, 'p'), 60);
    EXPECT_EQ(std::ranges::count(order, 'f'), 60);

    EXPECT_NEAR(pacer.Count(3), 0.1, 1e-6); // a long gap is dropped, not made up for
    // The frame after the gap counts as usual: nothing of the three seconds is left over.
    EXPECT_NEAR(pacer.Count(1 / 60.0), 1 / 60.0, 1e-6);
    EXPECT_NEAR(Loop::FramePacer().Count(0.027), 0.027, 1e-6); // no multiple is near
}

TEST_F(LoopTest, TimeScaleObeysTheStrongestRequest)
{
    Time::SetSpeed(1.5f);
    Time::Request drag = Time::Slow(0.1f);
    // The slowest request wins over the speed that was set.
    EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
    {
        const Time::Request popup = Time::Stop();
        // One request ends while another still holds: time must stay stopped.
        drag.End();
        EXPECT_EQ(Time::Scale(), 0);
        NewObject("a").Add<Stepper>();
        Loop::Step();
        EXPECT_EQ(order, "IBfAlLDE"); // no physics step, but the bodies know their places
        EXPECT_EQ(Time::Delta(), 0);
        EXPECT_GT(Time::RealDelta(), 0);
    }
    // popup has left its block and thereby ended, and drag was ended by hand, so the set speed
    // holds again.
    EXPECT_FLOAT_EQ(Time::Scale(), 1.5f);
    Loop::Step(0.04f);
    // 0.04 seconds at a speed of 1.5.
    EXPECT_FLOAT_EQ(Time::Delta(), 0.06f);
}

TEST_F(LoopTest, SceneChangeTakesTheLastWishAndDropsAllRequestsOnTheTimeScale)
{
    Templates::Define("Title", "<Object/>");
    Templates::Define("Lobby", "<Object/>");
    std::string loaded;
    const Ref<Object> old = NewObject("old"), kept = NewObject("kept");
    KeepAcrossScenes(*kept);
    // The handler belongs to kept, which outlasts the change; an owner from the old scene would be
    // gone.
    Scene::Loaded.Add(kept, [&loaded](const std::string& scene) { loaded += scene; });
    const Time::Request stop = Time::Stop();
    Time::SetSpeed(2);
    Scene::Load("Lobby");
    Scene::Load("Title");
    // Load just notes the wish. The old scene lives until the next frame, so code that asks for a
    // change can still finish.
    EXPECT_TRUE(old);
    Loop::Step();
    EXPECT_EQ(loaded, "Title");
    EXPECT_FALSE(old);
    EXPECT_TRUE(kept);
    // stop is still held here and the speed was 2, yet both are dropped with the old scene.
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_EQ(Time::SceneTime(), 0);
}

TEST_F(LoopTest, PostedCallsWaitForTheNextFrameAndSurviveAFailure)
{
    // The calls come from another thread, which is joined before order is read.
    std::thread([] {
        Post([] {
            // Posted while posted calls are being run, so it waits for the frame after. The
            // exception that follows must not keep the second call from running.
            Post([] { order += 'b'; });
            throw std::runtime_error("expected by the test");
        });
        Post([] { order += 'a'; });
    }).join();
    EXPECT_EQ(order, "");
    Loop::Step(0);
    // A frame of no length leaves out both physics stages.
    EXPECT_EQ(order, "IaALDE");
    Loop::Step(0);
    EXPECT_EQ(order, "IaALDEIbALDE");
}

Task<> SayGoodbye()
{
    co_await Delay(0.05f, Clock::Real);
    order += 'g';
}

class Leaver : public Component
{
public:
    void OnFrame() override
    {
        if (Time::FrameNumber() == 3)
            Loop::Quit();
    }
    void OnQuit() override { Loop::AwaitAtQuit(SayGoodbye()); }
};

TEST_F(LoopTest, QuittingLetsTheLastTasksEnd)
{
    // Quit in the third frame still lets that frame draw. OnQuit then hands over a task, and Run
    // returns when it has ended.
    NewObject("a").Add<Leaver>();
    Loop::Run();
    EXPECT_EQ(std::ranges::count(order, 'D'), 3);
    EXPECT_EQ(order.back(), 'g'); // with no frame in between
    // Two gaps between three frames at 60 a second and the delay of 0.05 make about 0.083.
    EXPECT_GT(Time::RealNow(), 0.08);
}

class Returner : public Component
{
public:
    void OnFrame() override { Loop::SetPaused(true); }
    void OnPaused(bool paused) override
    {
        if (paused)
            left = Time::RealNow();
        else {
            away = Time::RealNow() - left;
            Loop::Quit();
        }
    }

    // Static, so the test can read them without the component.
    static inline double left = 0, away = 0;
};

// He looks at the clock then, to start his countdowns anew.
TEST_F(LoopTest, WhoReturnsFromTheBackgroundKnowsHowLongHeWasAway)
{
    NewObject("a").Add<Returner>();
    // This stage goes on while the loop is paused, or nothing could wake it. The count passes 20
    // once, so the function, which stays for later tests, does nothing there.
    Loop::Add(Loop::Stage::Window, [frames = 0]() mutable {
        if (Loop::IsPaused() && ++frames == 20)
            Loop::SetPaused(false);
    });
    Loop::Run();
    // Twenty rounds at 60 a second take about a third of a second.
    EXPECT_GT(Returner::away, 0.25);
}

TEST(EventTest, HandlersEndWithTheirOwnerAndWaitWhenTheyAreAddedMeanwhile)
{
    Event<int> event;
    std::string heard;
    const Ref<Object> owner = NewObject("a");
    // The subscription is thrown away here and the handler stays; it ends through Stop or with an
    // owner.
    event.Add([&](int value) {
        heard += std::to_string(value);
        event.Add(owner, [&](int) { heard += 'o'; });
    });
    Subscription last = event.Add([&](int) { heard += 'l'; });
    event.Raise(1);
    // The handler for o was added during this call and is first heard in the next one. Each Raise
    // adds one more, so two have gathered by the time the owner is destroyed.
    EXPECT_EQ(heard, "1l");
    last.Stop();
    event.Raise(2);
    EXPECT_EQ(heard, "1l2o");
    Destroy(owner);
    event.Raise(3);
    EXPECT_EQ(heard, "1l2o3");
    Loop::Reset();
}

// ---- Timers

TEST_F(LoopTest, TimersOfOneFrameRunByDueTime)
{
    Object& owner = NewObject("a");
    After(&owner, 0.03f, [] { order += 'c'; });
    After(&owner, 0.01f, [] { order += 'a'; });
    After(&owner, 0.02f, Clock::Real, [] { order += 'b'; });
    After(&owner, 0.03f, [] { order += 'd'; });
    Loop::Step(0.1f);
    // Both clocks are sorted together by due time; c and d are due at once and keep the order in
    // which they were added.
    EXPECT_EQ(order.substr(order.find('a'), 4), "abcd");
}

TEST_F(LoopTest, CountdownThatRestartsItselfDoesNotRecurse)
{
    Object& owner = NewObject("a");
    std::vector<int> reports;
    int left = 0, starts = 0;
    Timer timer;
    std::function<void()> start = [&] {
        left = 2;
        ++starts;
        // Every must not call back at once, even with first at 0, or start would call itself
        // through the callback. Here the callback also replaces the timer that is running it.
        timer = Every(&owner, {.period = 1, .first = 0}, [&] {
            reports.push_back(left);
            if (left-- == 0) {
                timer.Stop();
                start();
            }
        });
    };
    start();
    EXPECT_TRUE(reports.empty());
    // Each countdown takes two seconds, reporting 2, 1, 0, and the next begins as it ends. Four
    // seconds and ten spare frames hold two of them and the start of a third.
    for (int frame = 0; frame < 4 * 60 + 10; ++frame)
        Loop::Step();
    EXPECT_EQ(reports, (std::vector{2, 1, 0, 2, 1, 0, 2}));
    EXPECT_EQ(starts, 3);
}

TEST_F(LoopTest, RepeatingTimerTicksOnceAfterALongGap)
{
    Object& owner = NewObject("a");
    int ticks = 0;
    Every(&owner, {.period = 0.1f, .count = 3}, [&] { ++ticks; });
    Loop::Step(5);
    // Fifty periods have passed, but they give one tick. The next is due a full period after it,
    // so 0.09 is too early and 0.01 more is enough.
    EXPECT_EQ(ticks, 1);
    Loop::Step(0.09f);
    EXPECT_EQ(ticks, 1);
    Loop::Step(0.01f);
    EXPECT_EQ(ticks, 2);
    Loop::Step(1);
    Loop::Step(1);
    // The count of 3 is used up by the first of the two long steps.
    EXPECT_EQ(ticks, 3);
}

TEST_F(LoopTest, TimersOutliveHidingButNotTheirOwner)
{
    Object& owner = NewObject("a");
    int frames = 0, later = 0;
    EveryFrame(&owner, [&] {
        if (++frames == 3)
            Destroy(&owner);
    });
    // Runs in the second frame, after the timer above that was added first, so it sees frames at
    // 2.
    NextFrame(&owner, 2, [&] { later = frames; });
    // Due after one second, in the fourth frame of 0.3; the owner is destroyed in the third, at
    // 0.9.
    After(&owner, 1, [&] { ADD_FAILURE(); });
    owner.SetActive(false);
    for (int i = 0; i < 5; ++i)
        Loop::Step(0.3f);
    EXPECT_EQ(frames, 3);
    EXPECT_EQ(later, 2);
}

// Each call posts the next one; at 60 frames a second they would take five seconds.
TEST_F(LoopTest, ServersAnswerCallsAtOnce)
{
    constexpr int kCalls = 300;
    int calls = 0;
    // It refers to itself and must outlive the loop. A call posted in one frame runs in the next,
    // so 300 calls need 300 frames.
    std::function<void()> next = [&] { ++calls < kCalls ? Post(next) : Loop::Quit(); };
    Post(next);
    const auto start = std::chrono::steady_clock::now();
    // At this pace a posted call starts the next frame without waiting for a sixtieth of a second
    // to pass.
    Loop::Run(Loop::Pace::OnCall);
    EXPECT_EQ(calls, kCalls);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}

} // namespace
