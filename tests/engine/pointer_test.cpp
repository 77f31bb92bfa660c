/*
 * Checks which object hears of presses, clicks, drags and the wheel, and how fingers, keys and
 * drawing order decide it. Small components on a page and its button write a line for each event
 * they get into one shared list; a test plays input through Player, then takes the list and
 * compares it, order included. A hook called from within such an event lets a test change the
 * scene in the middle of its handling. The timed tests count on Loop::Step for a sixtieth of a
 * second.
 */
#include "engine/engine.h"
#include "engine/input/first_look.h"
#include "engine/input/pointer_events.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/time/tween.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/control.h"
#include "player.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> heard;                 // by the parts below, in order
std::function<void(const std::string&)> inside; // what a test does during such an event

// Stores the line before it calls the hook, so what the hook sets off is listed after its cause.
void Hear(const Component& component, const char* event)
{
    heard.push_back(component.object->name + " " + event);
    if (inside)
        inside(heard.back());
}

class Pressed : public Component, public PressHandler
{
public:
    void OnPointerDown(const PointerEvent&) override { Hear(*this, "down"); }
    void OnPointerUp(const PointerEvent&) override { Hear(*this, "up"); }
    void OnPointerExit(const PointerEvent&) override { Hear(*this, "exit"); }
};
class Clicked : public Component, public ClickHandler
{
public:
    // A release after a drag can still arrive as a click, with dragged set. The different word
    // lets the tests tell the two apart.
    void OnPointerClick(const PointerEvent& event) override { Hear(*this, event.dragged ? "swiped" : "click"); }
};
class Dragged : public Component, public DragHandler
{
public:
    void OnBeginDrag(const PointerEvent&) override { Hear(*this, "begin"); }
    void OnDrag(const PointerEvent&) override { Hear(*this, "drag"); }
    void OnEndDrag(const PointerEvent&) override { Hear(*this, "end"); }
};
class Wheeled : public Component, public WheelHandler
{
public:
    void OnWheel(const PointerEvent& event) override { Hear(*this, event.wheel.y > 0 ? "up" : "down"); }
};

using Lines = std::vector<std::string>;

// A page of 400 x 400 in the lower left corner, and a button of 100 x 100 in the corner of that.
class PointerTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        RegisterEngineTypes();
        Types::Add<Pressed, Clicked, Dragged, Wheeled>();
        // The button has no drag or wheel handler and the page has no press handler, so an event
        // on the button can go to either of them, depending on its kind. Seen from the lower left
        // corner, the button covers 0 to 100 and the page 0 to 400 both ways.
        Templates::Define("Page", R"xml(<Object><Canvas/>
              <Object name="page" rect="bottomleft 400x400"> <Image/> <Clicked/> <Dragged/> <Wheeled/>
                <Object name="button" rect="bottomleft 100x100"> <Image/> <Pressed/> <Clicked/> </Object>
              </Object></Object>)xml");
    }
    void SetUp() override
    {
        root = Instantiate("Page");
        page = root->Find("page");
        button = page->Find("button");
        heard.clear();
        // A hook may hold references to the locals of the test that set it, so it must not live on
        // into the next test.
        inside = nullptr;
    }
    void TearDown() override { Loop::Reset(); }
    // Empties the list as it returns it, so each check sees only what came since the last one.
    static Lines Take() { return std::exchange(heard, {}); }

    Ref<Object> root, page, button;
    const Vec2 onButton{50, 50}, onPage{200, 200};
};

TEST_F(PointerTest, PressesGoToTheNearestObjectThatHandlesThem)
{
    Player::Click(onButton);
    EXPECT_EQ(Take(), (Lines{"button down", "button up", "button click"}));
    Player::Click(onPage);
    EXPECT_EQ(Take(), Lines{"page click"});
    Player::Press(onButton);
    Player::Release(onPage);
    EXPECT_EQ(Take(), (Lines{"button down", "button up"}));
    // For a wheel event the place is the amount turned, here 1 upwards. The page gets it because
    // the last release left the pointer there.
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, 1}}); // where the pointer is
    EXPECT_EQ(Take(), Lines{"page up"});
}

TEST_F(PointerTest, ADragTakesThePressFromTheButton)
{
    Player::Press(onButton);
    // 20 units are still too short for a drag, while the 28 below are enough.
    Player::Move(onButton + Vec2{20, 0});
    EXPECT_EQ(Take(), Lines{"button down"});
    Player::Move(onButton + Vec2{28, 0});
    Player::Release(onButton);
    // The exit stands in for the button's release: once the page has the drag, the button hears
    // neither an up nor a click, though the finger lifts over it.
    EXPECT_EQ(Take(), (Lines{"button exit", "page begin", "page drag", "page end"}));

    button->Add<Dragged>(); // now it keeps its press
    Player::Drag(onButton, onButton + Vec2{30, 0}, 1);
    // On release the order is up, then the click marked as dragged, then the end of the drag.
    EXPECT_EQ(Take(),
              (Lines{"button down", "button begin", "button drag", "button up", "button swiped", "button end"}));
}

TEST_F(PointerTest, LeavingAHeldButtonIsItsOwnEvent)
{
    // Without this the move would start a drag of the page, and the button would lose its press to
    // that.
    Remove(page->Get<Dragged>());
    Player::Press(onButton);
    Player::Move(onPage);
    Player::Move(onButton);
    Player::Release(onButton);
    EXPECT_EQ(Take(), (Lines{"button down", "button exit", "button up"})) << "he has thought better of it";
}

TEST_F(PointerTest, ADragEndsOnceWhenItsAreaGoes)
{
    const std::function<void()> ways[] = {
        [&] { page->SetActive(false); }, [&] { page->Get<Dragged>()->SetEnabled(false); },
        [&] { Pointer::EndDrag(); }, // as code does that ends it by itself
    };
    for (const auto& end : ways) {
        Player::Press(onPage);
        Player::Move(onPage + Vec2{50, 0});
        end();
        // Neither this move nor the one after the page is back may begin a second drag: the finger
        // has to be lifted first. The release gives no swiped line either.
        Player::Move(onPage + Vec2{60, 0});
        page->SetActive(true);
        page->Get<Dragged>()->SetEnabled(true);
        Player::Move(onPage + Vec2{70, 0});
        Player::Release(onPage);
        EXPECT_EQ(Take(), (Lines{"page begin", "page drag", "page end"}));
    }
    Player::Press(onPage);
    Player::Move(onPage + Vec2{50, 0});
    Destroy(page);
    Player::Release(onPage);
    // A destroyed page can't hear an end, so here the list stops after the drag.
    EXPECT_EQ(Take(), (Lines{"page begin", "page drag"}));
}

TEST_F(PointerTest, EachFingerHasItsOwnPress)
{
    Player::Press(onPage, 1);
    Player::Move(onPage + Vec2{50, 0}, 1);
    EXPECT_EQ(Take(), (Lines{"page begin", "page drag"}));
    Player::Press(onButton, 2);
    Player::Press(onButton, 3); // it is taken
    Player::Release(onButton, 3);
    Player::Release(onButton, 2);
    EXPECT_EQ(Take(), (Lines{"button down", "button up", "button click"}));

    Player::Press(onPage + Vec2{0, 100}, 2);
    Player::Move(onPage + Vec2{50, 100}, 2); // the page follows one finger at a time
    // Finger 1 still drags the page, so the 50 units of finger 2 start nothing. Its position is
    // followed all the same.
    EXPECT_EQ(Take(), Lines{});
    EXPECT_EQ(Fingers::Position(2), (onPage + Vec2{50, 100}));
    Player::Release(onPage, 1);
    EXPECT_EQ(Take(), (Lines{"page swiped", "page end"}));
    Player::Move(onPage + Vec2{60, 100}, 2);
    Player::Release(onPage, 2);
    // Once finger 1 has let go, finger 2 can begin a drag with its next move, without a new press.
    // It gets no swiped line at the end.
    EXPECT_EQ(Take(), (Lines{"page begin", "page drag", "page end"}));
    EXPECT_TRUE(Fingers::Released(2));

    Remove(page->Get<Dragged>());
    Player::Press(onPage, 1);
    Player::Move(onPage + Vec2{50, 0}, 1);
    Player::Click(onPage + Vec2{0, 100}, 2);
    EXPECT_EQ(Take(), Lines{"page click"}) << "the other one only sweeps over it";
    Player::Release(onPage + Vec2{150, 0}, 1);
}

TEST_F(PointerTest, ThePointerIsTheFirstFinger)
{
    Player::Press(onPage, 1);
    Player::Press(onButton, 2);
    EXPECT_EQ(Pointer::Touches(), 2);
    EXPECT_EQ(Pointer::Position(), onPage);
    // Neither the move nor the release of the second finger may show in Pointer, which stays with
    // finger 1.
    Player::Move(onButton + Vec2{50, 0}, 2);
    Player::Release(onButton, 2);
    EXPECT_TRUE(Pointer::Held());
    EXPECT_FALSE(Pointer::Released());
    Take();
    Player::Release(onPage, 1);
    EXPECT_TRUE(Pointer::Released());
    EXPECT_TRUE(Pointer::OverUi()); // a touch that ended in this frame still counts
    EXPECT_EQ(Take(), Lines{"page click"});
    Loop::Step();
    EXPECT_EQ(Pointer::Touches(), 0);
    EXPECT_FALSE(Pointer::Released() || Pointer::Held() || Pointer::OverUi());
}

TEST_F(PointerTest, APopupThatClosesOnPressKeepsTheReleaseFromThePage)
{
    // The button goes away while its own press is being handled. The release must then not fall
    // through to the page below it as a click.
    inside = [&](const std::string& what) {
        if (what == "button down")
            button->SetActive(false);
    };
    Player::Click(onButton);
    EXPECT_EQ(Take(), Lines{"button down"});
}

// Follows one long session of taps in which a cover opens and closes over the page. The steps
// build on each other: what each tap should do depends on whether the cover is open and on when
// and where the last taps fell, so a step can't be moved or dropped alone.
TEST_F(PointerTest, ASecondTapReachesNothingThatTheFirstOneDidNotSee)
{
    Object& cover = *Instantiate(*page, root, {.active = false}); // with a button of its own, over the other
    cover.name = "cover";
    cover.Find("button")->name = "answer";
    inside = [&](const std::string& what) {
        // A click on the button opens the cover and one on the answer closes it. Either way the
        // look begins anew, since something has just appeared or been uncovered. Clicks on the
        // page change nothing, so they can be used as probes.
        if (what.ends_with("click") && what != "page click") {
            cover.SetActive(what == "button click");
            FirstLook::Begin(cover);
        }
    };
    // Waits in frames of a sixtieth, drops what was heard meanwhile, then clicks. The click adds
    // two frames of its own, so the real gaps are a little longer than the seconds given.
    const auto tapAfter = [&](float seconds, Vec2 place) {
        for (float passed = 0; passed < seconds; passed += 1.0f / 60)
            Loop::Step();
        Take();
        Player::Click(place);
        return Take();
    };
    const Lines nothing, answer{"answer down", "answer up", "answer click"},
        again{"button down", "button up", "button click"};
    // The first lies about 42 units from the usual tap and still on the button, the second 120
    // above it and on the page alone.
    const Vec2 beside = onButton + Vec2{30, -30}, away{50, 170};
    for (const float seconds : {0.0f, 0.05f, 0.2f, 0.33f}) {
        SCOPED_TRACE(seconds);
        EXPECT_EQ(tapAfter(1, onButton), again);
        EXPECT_EQ(tapAfter(seconds, beside), nothing) << "it has just come";
        EXPECT_EQ(tapAfter(0.45f, onButton), answer);
        EXPECT_EQ(tapAfter(seconds, onButton), nothing) << "it has just been uncovered";
        EXPECT_EQ(tapAfter(0, away), Lines{"page click"}) << "he knows the way";
    }
    for (const Lines& first : {again, answer}) {
        EXPECT_EQ(tapAfter(1, onButton), first);
        // Five taps at 0.25 seconds go on for more than a second, yet none gets through: a tap
        // that comes too early starts the wait again.
        for (int i = 0; i < 5; ++i)
            EXPECT_EQ(tapAfter(0.25f, onButton), nothing) << "he taps on and on";
    }
    EXPECT_EQ(tapAfter(0.25f, onButton), nothing);
    EXPECT_EQ(tapAfter(0.4f, onButton), again) << "he has seen it by now";
    for (int i = 0; i < 5; ++i) {
        Player::Drag({700, 700}, {740, 700}, 1);
        EXPECT_EQ(tapAfter(0.25f, onButton), nothing) << "he taps on, and steers with the other thumb";
    }
    EXPECT_EQ(tapAfter(0.45f, onButton), answer);
    // From here on early taps on this button no longer prolong the wait: the first, at 0.25
    // seconds, is refused, but the second gets through after about 0.5 in all.
    FirstLook::LetTapOn(*button);
    EXPECT_EQ(tapAfter(0.25f, onButton), nothing);
    EXPECT_EQ(tapAfter(0.25f, onButton), again);
    EXPECT_EQ(tapAfter(0.45f, onButton), answer);
    EXPECT_EQ(tapAfter(0.45f, onButton), again);
    EXPECT_EQ(tapAfter(0.45f, onButton), answer);
    FirstLook::LookOnly(*page);
    // 0.4 seconds is too soon here, but this tap doesn't start the wait again, so the next one
    // works 0.2 later.
    EXPECT_EQ(tapAfter(0.4f, away), nothing) << "it has come by itself";
    EXPECT_EQ(tapAfter(0.2f, away), Lines{"page click"});
    tapAfter(0.5f, {700, 700});
    FirstLook::LookOnly(*page);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(tapAfter(0.2f, away), nothing) << "he had aimed at something else, and taps on";
    EXPECT_EQ(tapAfter(1, onButton), again);
    // Only presses and clicks are held back: a drag on the cover that has just opened works at
    // once.
    Player::Drag(beside, beside + Vec2{40, 0}, 1);
    EXPECT_EQ(Take(), (Lines{"cover begin", "cover drag", "cover end"}));

    // A thumb that steers in short strokes, on a part that nobody can press, while something opens under it.
    cover.SetActive(false);
    inside = nullptr;
    page->Get<Clicked>()->SetEnabled(false);
    // A pause of 0.3 seconds, then a stroke of 30 units in 15 small moves, which becomes a drag
    // only on its way.
    const auto steer = [&] {
        for (int i = 0; i < 18; ++i)
            Loop::Step();
        Player::Drag(away, away + Vec2{30, 0}, 15);
    };
    // Tried after steering and after a single tap, as what the finger did before the cover came
    // must make no difference.
    for (const auto& before : {std::function<void()>(steer), std::function<void()>([&] { tapAfter(1, away); })}) {
        cover.SetActive(false);
        before();
        cover.SetActive(true);
        FirstLook::Begin(cover);
        for (int i = 0; i < 5; ++i)
            steer();
        EXPECT_EQ(std::ranges::count(Take(), "cover swiped"), 0) << "a thumb that steers means no button";
    }
    EXPECT_EQ(tapAfter(0.3f, away), Lines{"cover click"}) << "one that taps has seen it";
    page->Get<Clicked>()->SetEnabled(true);

    // A sign that comes and goes, as while the service is asked, takes no button away.
    cover.SetActive(false);
    // The look begins at every event, but the cover stays hidden, so even taps 0.1 seconds apart
    // must reach the button.
    inside = [&](const std::string&) { FirstLook::Begin(cover); };
    EXPECT_EQ(tapAfter(1, onButton), again);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(tapAfter(0.1f, onButton), again);
    EXPECT_EQ(tapAfter(1, onButton + Vec2{70, 0}), Lines{"page click"});
    EXPECT_EQ(tapAfter(0.1f, onButton), again) << "he has only missed it";

    EXPECT_EQ(tapAfter(1, onButton), again);
    Player::Press(onButton);
    // Called between press and release: the button still hears its up, but the click is dropped.
    FirstLook::LookOnly(*button);
    Player::Release(onButton);
    EXPECT_EQ(Take(), (Lines{"button down", "button up"})) << "it stands for something else by now";
    EXPECT_EQ(tapAfter(1, onButton), again);

    // Neighbours, which he has seen all the time.
    EXPECT_EQ(tapAfter(0.25f, onButton + Vec2{70, 0}), nothing) << "a thumb that rolls";
    EXPECT_EQ(tapAfter(0.25f, onButton + Vec2{70, 0}), Lines{"page click"});

    // Nothing can be pressed while an answer is waited for, and then something else lies there.
    inside = nullptr;
    EXPECT_EQ(tapAfter(1, onButton), again);
    page->SetActive(false);
    EXPECT_EQ(tapAfter(0.3f, onButton), nothing);
    // No look is begun for the cover here. The early tap must be refused only because what lies
    // under the finger has changed.
    cover.SetActive(true);
    EXPECT_EQ(tapAfter(0.3f, onButton), nothing) << "he taps on";
    EXPECT_EQ(tapAfter(0.45f, onButton), answer);
}

TEST_F(PointerTest, WhatIsDrawnOnTopIsHit)
{
    const auto top = [&] { return UiUnder(onButton).empty() ? "" : UiUnder(onButton).front()->name; };
    Object& cover = *Instantiate(*page, root);
    cover.name = "cover";
    Destroy(cover.Find("button"));
    EXPECT_EQ(top(), "cover");
    // The page was made before the cover and lies under it, until its order lifts it together with
    // its children.
    SetOrder(*page, 1000); // lifted, with its button
    EXPECT_EQ(top(), "button");
    ClearOrder(*page);
    EXPECT_EQ(top(), "cover");

    auto& group = cover.Add<Group>();
    group.alpha = 0;
    // Being invisible doesn't stop hits; only the flag below lets them through.
    EXPECT_EQ(top(), "cover");
    group.hits = false;
    EXPECT_EQ(top(), "button");

    page->Add<ClipArea>(); // what sticks out is neither seen nor hit
    // The button now reaches from 350 to 450, but the page ends at 400. So 390 hits it and 410
    // hits nothing.
    button->SetPosition({350, 0});
    EXPECT_EQ(UiUnder({390, 50}).front()->name, "button");
    EXPECT_TRUE(UiUnder({410, 50}).empty());

    button->SetLocalScale(0); // how a popup begins to open
    EXPECT_EQ(UiUnder({350, 0}).front()->name, "page");
    Tween::Scale(button, 1, 0.4f).Ease(Ease::Linear);
    // 12 frames are 0.2 of the 0.4 seconds, so the scale is 0.5 and the button covers 350 to 400.
    for (int i = 0; i < 12; ++i)
        Loop::Step();
    EXPECT_EQ(UiUnder({395, 5}).front()->name, "button"); // half open
    EXPECT_EQ(UiUnder({345, 5}).front()->name, "page");
}

TEST_F(PointerTest, KeysAreHeldAndGoDownOnce)
{
    Player::Do({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
    EXPECT_TRUE(Keys::WentDown(Key::Escape));
    Player::Do({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape, .repeated = true});
    // A repeat from a key held down is no new press, though the key still counts as held.
    EXPECT_FALSE(Keys::WentDown(Key::Escape));
    EXPECT_TRUE(Keys::Held(Key::Escape));
    Player::Do({.kind = InputEvent::Kind::KeyUp, .key = Key::Escape});
    EXPECT_FALSE(Keys::Held(Key::Escape));

    Player::Do({.kind = InputEvent::Kind::Composing, .text = "k"});
    Player::Do({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
    EXPECT_FALSE(Keys::WentDown(Key::Escape)); // it closes the input method's list
    Player::Do({.kind = InputEvent::Kind::Composing});
}

} // namespace
