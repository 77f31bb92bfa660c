/*
 * Starts tweens, lets the loop run and checks the values they leave on objects and components.
 * Time passes through Seconds, which steps sixty frames a second and can look at the state after
 * each one. Ends are compared exactly and values on the way with a tolerance. The loop is reset
 * after each test, and the last test counts what running tweens allocate.
 */
#include "engine/time/loop.h"
#include "engine/time/tween.h"

#include <gtest/gtest.h>

// Of the address sanitizer's run time, whose header is not installed everywhere.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*, size_t),
                                                         void (*freed)(const volatile void*));

namespace {

// A target for tweens of components: Fade goes through the tint's getter and setter, while Value
// is given the plain field by a member pointer.
class Picture : public Component, public Tinted
{
public:
    ::Color color;
    float fill = 0;
    ::Color GetColor() const override { return color; }
    void SetColor(::Color newColor) override { color = newColor; }
};

class TweenTest : public testing::Test
{
protected:
    void TearDown() override { Loop::Reset(); }
    static void Seconds(
        float seconds, const std::function<void()>& afterEachFrame = [] {})
    {
        // The product is rounded because 0.1f * 60 need not be exactly 6, and a lost frame would
        // leave a tween short of its end.
        for (int i = 0; i < Round(seconds * 60); ++i) {
            Loop::Step();
            afterEachFrame();
        }
    }
    Object& object = NewObject("a");
};

TEST_F(TweenTest, ChangesEveryKindOfValue)
{
    Ref<Picture> picture = object.Add<Picture>();
    Object& parent = NewObject("parent");
    parent.SetPosition({10, 0});
    Object& child = NewObject("child", &parent);
    // Move aims at a place in the world. The parent stands at {10, 0}, so the child has to end at
    // {-6, 4} within it.
    Tween::Move(&child, {4, 4}, 1).Ease(Ease::Linear);
    Tween::ScaleX(&object, 3, 1);
    Tween::Fade(picture, 0, 1).Ease(Ease::Linear);
    Tween::Value(picture, &Picture::fill, 1, 1);
    std::vector<float> steps;
    Tween::Value(&object, 0, 100, 1, [&](float value) { steps.push_back(value); }).Ease(Ease::InQuad);
    Seconds(0.5f);
    EXPECT_NEAR(picture->color.a, 0.5f, 1e-4);
    EXPECT_NEAR(picture->fill, 0.75f, 1e-4); // out-quad
    // In-quad squares the time: half way through it is 0.5 * 0.5 = 0.25 of 100. Out-quad, which
    // the tween of fill has without asking, gives 1 - 0.25 = 0.75.
    EXPECT_NEAR(steps.back(), 25, 1e-3);
    Seconds(0.5f);
    EXPECT_EQ(child.Position(), (Vec2{4, 4}));
    EXPECT_EQ(object.LocalScale(), (Vec2{3, 1}));
    EXPECT_EQ(picture->fill, 1);
    EXPECT_EQ(steps.back(), 100);
}

TEST_F(TweenTest, EasesBeginAndEndInPlace)
{
    // Counts on InOutBack being the last of the enumeration; an ease added after it would not be
    // tested.
    for (int i = 0; i <= static_cast<int>(Ease::InOutBack); ++i) {
        const Ease ease = static_cast<Ease>(i);
        EXPECT_NEAR(Eased(ease, 0.0001f), 0, 0.001f) << i;
        EXPECT_NEAR(Eased(ease, 0.9999f), 1, 0.001f) << i;
        // Curves put together from two halves must not jump in the middle.
        EXPECT_NEAR(Eased(ease, 0.49999f), Eased(ease, 0.50001f), 0.001f) << i;
    }
    EXPECT_NEAR(Eased(Ease::OutCubic, 0.5f), 0.875f, 1e-5);
    // 1 + 2.70158 * (-0.5)^3 + 1.70158 * (-0.5)^2 = 1 - 0.3376975 + 0.425395, past the end as this
    // ease is meant to be.
    EXPECT_NEAR(Eased(Ease::OutBack, 0.5f), 1.0876975f, 1e-5);
}

TEST_F(TweenTest, PunchesAndShakesComeBackExactly)
{
    // Values that a float can't hold exactly, so a return by adding and taking away offsets would
    // show in the exact comparisons below.
    object.SetLocalPosition({0.1f, 0.7f});
    object.SetLocalScale(1.3f);
    float lowest = 2, highest = 0, farthest = 0;
    Tween::PunchScale(&object, {0.5f, 0.5f}, 0.5f, 10, 0);
    Tween::ShakePosition(&object, 0.5f, 2);
    Tween::Jump(&NewObject("b"), {1, 0}, 3, 2, 0.5f);
    Seconds(0.5f, [&] {
        lowest = std::min(lowest, object.LocalScale().x);
        highest = std::max(highest, object.LocalScale().x);
        farthest = std::max(farthest, Distance(object.LocalPosition(), {0.1f, 0.7f}));
    });
    EXPECT_EQ(object.LocalScale(), (Vec2{1.3f, 1.3f}));
    EXPECT_EQ(object.LocalPosition(), (Vec2{0.1f, 0.7f}));
    EXPECT_GT(highest, 1.6f);
    EXPECT_FLOAT_EQ(lowest, 1.3f); // no elasticity: never below the start
    EXPECT_GT(farthest, 1);
}

TEST_F(TweenTest, PunchesInARowComeBackToWhereTheFirstBegan)
{
    for (int i = 0; i < 3; ++i) {
        Tween::PunchScale(&object, {0.5f, 0.5f}, 0.5f);
        Tween::ShakePosition(&object, 0.5f, 2);
        // A fifth of the duration, so the next punch starts while the one before is still running.
        // Taking the scale of that moment as its start would leave the object larger at the end.
        Seconds(0.1f);
        EXPECT_NE(object.LocalScale().x, 1);
    }
    Seconds(0.5f);
    EXPECT_EQ(object.LocalScale(), (Vec2{1, 1}));
    EXPECT_EQ(object.LocalPosition(), Vec2());
}

TEST_F(TweenTest, RealTweensRunWhileTimeStands)
{
    // Scene time stands while this request is held, and just the tween marked RealTime may move
    // on.
    const Time::Request stop = Time::Stop();
    bool shown = false;
    Tween::Scale(&object, 3, 0.2f).Ease(Ease::OutBack).RealTime().OnComplete([&] { shown = true; });
    Tween::MoveLocalX(&object, 5, 0.2f);
    Seconds(0.2f);
    EXPECT_TRUE(shown);
    EXPECT_EQ(object.LocalScale().x, 3);
    EXPECT_EQ(object.Position().x, 0);
}

TEST_F(TweenTest, EndlessOnesRunAsSmoothlyAfterAWeek)
{
    // A float near 604800 seconds moves in steps of 1/16, more than the 1/60 of a frame. Progress
    // reckoned from such a sum would stand still and then jump.
    constexpr float kWeek = 7 * 24 * 3600;
    const Time::Request stop = Time::Stop(); // spares it a week's physics
    Tween::MoveLocalX(&object, 1, 1).Ease(Ease::Linear).RealTime().Yoyo(-1);
    Loop::Step(kWeek);
    float last = object.Position().x;
    Seconds(1, [&] {
        // Compares the place with that of the frame before, and stores the new one in the same go.
        // The sign is dropped because a yoyo also moves backwards.
        EXPECT_NEAR(std::abs(object.Position().x - std::exchange(last, object.Position().x)), 1 / 60.f, 1e-4);
    });
}

TEST_F(TweenTest, SequencesPlaceTheirPartsInTime)
{
    std::string log;
    const auto say = [&](char letter) { return [&log, letter] { log += letter; }; };
    // One round lasts 0.6 seconds: the move from 0 to 0.2 with the scaling beside it until 0.1,
    // the wait until 0.4, the second move until 0.6. The inserted scaling runs from 0.3 to 0.4, so
    // they end in the order b, a, e, d.
    const Tween sequence = Sequence(&object)
                               .Append(Tween::MoveLocalX(&object, 1, 0.2f).OnComplete(say('a')))
                               .Join(Tween::Scale(&object, 2, 0.1f).OnComplete(say('b')))
                               .Wait(0.2f)
                               .Append(Tween::MoveLocalX(&object, 3, 0.2f).Ease(Ease::Linear).OnComplete(say('d')))
                               .Insert(0.3f, Tween::Scale(&object, 1, 0.1f).OnComplete(say('e')))
                               .Loops(2)
                               .OnComplete(say('!'));
    Seconds(0.3f);
    EXPECT_EQ(object.Position().x, 1);
    Seconds(0.2f);
    // At 0.5 seconds the linear move from 1 to 3 is half done.
    EXPECT_NEAR(object.Position().x, 2, 1e-3);
    Seconds(0.2f);
    EXPECT_NEAR(object.Position().x, 0.75f, 1e-3); // the second round starts where the first one did
    Seconds(0.5f);
    EXPECT_EQ(log, "baedbaed!");
    EXPECT_EQ(object.Position().x, 3);
    EXPECT_FALSE(sequence.Running());
}

TEST_F(TweenTest, YoyoSequencesRunBackwards)
{
    Sequence(&object)
        .Append(Tween::MoveLocalX(&object, 1, 0.5f).Ease(Ease::Linear))
        .Append(Tween::MoveLocalX(&object, 5, 0.5f).Ease(Ease::Linear))
        .Yoyo(-1);
    Seconds(1.25f);
    // A round takes one second. At 1.25 it has run back to 0.75, the middle of the move from 1 to
    // 5. At 1.75 and again at 2.25 it is at 0.25, the middle of the first move.
    EXPECT_NEAR(object.Position().x, 3, 1e-3);
    Seconds(0.5f);
    EXPECT_NEAR(object.Position().x, 0.5f, 1e-3);
    Seconds(0.5f);
    EXPECT_NEAR(object.Position().x, 0.5f, 1e-3);
}

TEST_F(TweenTest, CompletingAllSparesWhatTheCallbacksStart)
{
    Tween next;
    // Starts a new tween in the middle of CompleteAll. If that were completed as well, the object
    // would stand at 9.
    Tween::MoveLocalX(&object, 5, 1).OnComplete([&] { next = Tween::MoveLocalX(&object, 9, 1); });
    Seconds(0.1f);
    Tween::CompleteAll(&object);
    EXPECT_EQ(object.Position().x, 5);
    EXPECT_TRUE(next.Running());
    Tween::KillAll(&object);
    EXPECT_FALSE(next.Running());
    Seconds(1);
    EXPECT_EQ(object.Position().x, 5);
}

TEST_F(TweenTest, EndsSilentlyWithItsTarget)
{
    const auto fail = [] { ADD_FAILURE(); };
    const Tween tween = Tween::MoveLocalX(&object, 5, 0.1f).OnComplete(fail);
    // This sequence belongs to another object that lives on, but its part moves the destroyed one
    // and must not call back either.
    Sequence(&NewObject("b")).Append(Tween::MoveLocalX(&object, 5, 0.1f).OnComplete(fail));
    Destroy(&object);
    Seconds(0.2f);
    EXPECT_FALSE(tween.Running());
    // A tween for an empty reference can be set up like others, but does not run and does not call
    // back.
    EXPECT_FALSE(Tween::Scale(Ref<Object>(), 1, 1).OnComplete(fail).Running());
}

thread_local size_t allocations = 0; // workers of other tests may still tidy up

TEST_F(TweenTest, RunningTweensAllocateNothing)
{
    for (int i = 0; i < 1000; ++i) {
        Object& moving = NewObject("m");
        Tween::Move(&moving, {1, 1}, 1).Yoyo(-1);
        Tween::Scale(&moving, 2, 1);
        Sequence(&moving).Append(Tween::ScaleX(&moving, 2, 0.1f)).Append(Tween::MoveLocalX(&moving, 1, 2));
    }
    // A run before counting starts, long enough for the first part of the sequences to end and the
    // second to begin.
    Seconds(0.2f);
    // The hooks are plain C functions and can't capture anything, which is why the counter stands
    // outside the test.
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                              [](const volatile void*) {});
    allocations = 0;
    Seconds(0.2f);
    EXPECT_EQ(allocations, 0);
}

} // namespace
