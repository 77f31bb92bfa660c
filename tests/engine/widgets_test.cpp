/*
 * Builds small user interfaces from template text and handles them as a player would, with
 * presses, drags, wheel turns and typing. The Make function of the base fixture puts the content
 * on a canvas beside a component whose operations the templates name as their actions; these write
 * to a list that the tests read. Further fixtures set up a long scroll view and a text field. The
 * loop is reset after each test. The last test writes such input to a file and compares what a
 * replay of it does.
 */
#include "engine/device/screen.h"
#include "engine/drawing/painter.h"
#include "engine/engine.h"
#include "engine/input/input_log.h"
#include "engine/objects/world.h"
#include "engine/random/random.h"
#include "engine/templates/template.h"
#include "engine/time/timer.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "player.h"

#include <fmt/core.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

namespace {

using Lines = std::vector<std::string>;

// Notes which actions ran and in what order. In this namespace the name hides the engine's own
// Screen, which is therefore written ::Screen further down.
class Screen : public Component
{
public:
    Lines calls;

    // Makes the operations known by name, so that onClick="Yes" and onChange="Say(toggle)" in a
    // template reach them, the latter with "toggle" as its text.
    static void Describe(TypeBuilder<Screen>& type) { OPERATIONS(type, Yes, Say); }
    void Yes() { calls.push_back("yes"); }
    void Say(const std::string& text) { calls.push_back(text); }
};

class Widgets : public testing::Test
{
protected:
    // Templates name components by their types, so the types have to be registered before the
    // first one is instantiated.
    static void SetUpTestSuite()
    {
        RegisterEngineTypes();
        Types::Add<Screen>();
    }
    void TearDown() override { Loop::Reset(); }

    // Things on a canvas whose lower left corner is the origin.
    Object& Make(const std::string& content)
    {
        // Defines the same template anew with each call. The content stands directly inside the
        // root, so a component at its start, such as <Group/>, belongs to the root itself.
        Templates::Define("Widgets", "<Object><Canvas/><Screen/>" + content + "</Object>");
        Object& root = *Instantiate("Widgets");
        // Points into a component of the new root, so it is valid until the loop is reset or the
        // root destroyed.
        calls = &root.Get<Screen>()->calls;
        // One frame passes before the test goes on, so that it finds the things laid out.
        Loop::Step();
        return root;
    }

    Lines* calls = nullptr;
};

TEST_F(Widgets, ButtonsRunTheirActions)
{
    Object& root =
        Make(R"(<Group/><Object name="button" rect="bottomleft 100x100"><Image/><Button onClick="Yes"/></Object>)");
    Button& button = *root.Find("button")->Get<Button>();
    // Added to the template's action and not put in its place: both run, the template's first.
    button.AddAction([&] { calls->push_back("code"); });
    Player::Click({50, 50});
    EXPECT_EQ(*calls, (Lines{"yes", "code"}));

    // A dialog's action fills the same dialog anew: what it sets waits for the next click.
    button.SetAction([&] {
        // The action switches its own button off and on and replaces itself while it runs. The
        // first click must therefore log nothing, and the second one "next".
        button.object->SetActive(false);
        button.SetAction([&] { calls->push_back("next"); });
        button.object->SetActive(true);
    });
    calls->clear();
    Player::Click({50, 50});
    EXPECT_EQ(*calls, Lines{});
    Player::Click({50, 50});
    EXPECT_EQ(*calls, Lines{"next"});

    root.Get<Group>()->interactable = false;
    // The group on the root holds for the button below it, so this click leaves the list as it
    // was.
    Player::Click({50, 50});
    EXPECT_EQ(calls->size(), 1u);
    EXPECT_EQ(button.TintBelow(), button.disabledColor);
    button.Click(); // from code, whatever the player may
    EXPECT_EQ(calls->size(), 2u);
}

TEST_F(Widgets, TogglesAndSlidersReportChangesAlone)
{
    // The raw string has a delimiter of its own because the actions contain )" and would end a
    // plain one.
    Object& root = Make(R"xml(
        <Object name="toggle" rect="bottomleft 100x100"><Image/><Toggle onChange="Say(toggle)"/>
          <Object name="mark" rect="center"/></Object>
        <Object name="slider" rect="bottomleft 200x100 200,0"><Image/><Slider onChange="Say(slider)"/>
          <Object name="bar" rect="stretch"><Image fill="right"/></Object>
          <Object name="knob" rect="center 20x20"/></Object>)xml");
    Toggle& toggle = *root.Find("toggle")->Get<Toggle>();
    Slider& slider = *root.Find("slider")->Get<Slider>();
    EXPECT_FALSE(root.Find("toggle/mark")->ActiveSelf());
    Player::Click({50, 50});
    EXPECT_TRUE(root.Find("toggle/mark")->ActiveSelf());
    // It is already on, so nothing changes and nothing is reported. SetSilently does change it but
    // doesn't report. Just the click is left in the list.
    toggle.Set(true);
    toggle.SetSilently(false);
    EXPECT_EQ(*calls, Lines{"toggle"});

    // The slider reaches from 200 to 400, and the knob keeps half its 20 units from either end.
    // 255 thus means (255 - 210) / 180 = 0.25.
    Player::Press({255, 50}); // the middle of the knob goes from 210 to 390
    EXPECT_FLOAT_EQ(slider.Value(), 0.25f);
    // Far beyond the right end, where the value stops at 1.
    Player::Move({900, 90});
    Player::Release({900, 90});
    EXPECT_FLOAT_EQ(slider.Value(), 1);
    EXPECT_EQ(root.Find("slider/knob")->Position(), (Vec2{390, 50}));
    // Is held to 1, which the slider already has, so it adds no report. The two in the list come
    // from the press and the move.
    slider.Set(7);
    slider.SetSilently(0.5f);
    EXPECT_EQ(*calls, (Lines{"toggle", "slider", "slider"}));
    EXPECT_FLOAT_EQ(root.Find("slider/bar")->Get<Image>()->amount, 0.5f);
    // Half of the way from 210 to 390. A silent change still moves the knob and fills the bar.
    EXPECT_EQ(root.Find("slider/knob")->Position(), (Vec2{300, 50}));
}

// How much of the design area, in its units, the triangles cover that the UI paints now.
float PaintedArea()
{
    Painter painter;
    // A picture with the size of the design area, so that a pixel is a unit.
    painter.Begin({1080, 1920});
    PaintUi(painter);
    float area = 0;
    for (const Painter::Batch& batch : painter.Batches())
        for (int i = batch.firstIndex; i < batch.firstIndex + batch.indexCount; i += 3) {
            const auto corner = [&](int n) {
                // Indices count from the first point of their batch, not from the first of the
                // painter.
                const Painter::Point& point = painter.Points()[batch.firstPoint + painter.Indices()[i + n]];
                return Vec2{point.x, point.y};
            };
            // Half the cross product of two sides is the area of a triangle. The sign depends on
            // which way round the corners go and is dropped.
            area += std::abs(Cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
        }
    return area;
}

TEST_F(Widgets, ImagesFillTheirRectangle)
{
    // The second value is the part of the 200 x 100 rectangle that should be painted. Amounts are
    // held between 0 and 1, so -3 paints nothing and 7 everything. A colour without opacity costs
    // no triangles at all.
    const std::pair<const char*, float> cases[] = {
        {"", 1},
        {R"(sprite="Row" slice="20")", 1},
        {R"(sprite="Row" slice="20" fill="right" amount="0.1")", 0.1f},
        {R"(sprite="Row" slice="500" fill="up" amount="0.7")", 0.7f}, // borders larger than the area
        {R"(sprite="Row" keepAspect="true")", 0.5f},
        {R"(fill="up" amount="-3")", 0},
        {R"(fill="right" amount="7")", 1},
        {R"(fill="ring" amount="0.25")", 0.25f},
        {R"(sprite="Row" fill="ring" amount="0.5")", 0.5f},
        {R"(color="#FFFFFF00")", 0},
    };
    for (const auto& [look, part] : cases) {
        Make(std::string(R"(<Object rect="center 200x100"><Image )") + look + "/></Object>");
        // 20 of 20000 units are allowed as error, a thousandth of the rectangle.
        EXPECT_NEAR(PaintedArea(), 20000 * part, 20) << look;
        // Takes the image away again, or its area would be added to that of the next case.
        Loop::Reset();
    }
}

// ---- Scrolling: a view of 400 x 400 on twenty rows of 100, each a button; the fourth row holds a strip of its own.

class Scrolling : public Widgets
{
protected:
    void SetUp() override
    {
        std::string rows;
        for (int i = 0; i < 20; ++i)
            rows += R"(<Object rect="top 400x100"><Image/><Button onClick="Yes"/></Object>)";
        // The content is given no height. It grows with its rows to 20 * 100 = 2000 units, of
        // which the view shows 400.
        Object& root = Make(R"(<Object name="view" rect="bottomleft 400x400"><ScrollView/><Clip/>
                                 <Object name="content" rect="top-stretch x0"><VerticalGroup/><FitContent/>)" +
                            rows + "</Object></Object>");
        view = root.Find("view")->Get<ScrollView>();
        content = view->content->object;
        // Counts the reports, so that tests can tell one change told once from one told in each
        // frame.
        view->Moved.Add([&](Vec2) { ++moves; });
        moves = 0;
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Loop::Step();
    }

    Ref<ScrollView> view;
    Ref<Object> content;
    int moves = 0;
};

TEST_F(Scrolling, ADragScrollsAndDoesNotClick)
{
    // 1 is the top and 0 the bottom. The overflow is what the content has beyond the view: 2000 -
    // 400 = 1600.
    EXPECT_EQ(view->Vertical(), 1);
    EXPECT_EQ(view->Overflow(), (Vec2{0, 1600}));
    Player::Click({200, 200});
    EXPECT_EQ(*calls, Lines{"yes"});

    Player::Press({200, 100});
    // The first move just begins the drag. From there the finger goes up by 160, and 160 / 1600 =
    // 0.1 takes the view from 1 to 0.9.
    Player::Move({200, 130});
    Player::Move({200, 290});
    EXPECT_FLOAT_EQ(view->Vertical(), 0.9f); // it follows the finger
    Player::Release({200, 290});
    // The press began on a button, but since it became a drag the button does not count it as a
    // click.
    EXPECT_EQ(*calls, Lines{"yes"});
    const float released = view->Vertical();
    Frames(5);
    EXPECT_LT(view->Vertical(), released); // and glides on
    Player::Press({200, 200});             // until it is touched
    const float held = view->Vertical();
    Frames(5);
    EXPECT_EQ(view->Vertical(), held);
    Player::Release({200, 200});
    EXPECT_EQ(*calls, Lines{"yes"}) << "the button has only come by";
    Player::Click({200, 200});
    EXPECT_EQ(*calls, Lines{"yes"}) << "it has just come to rest";
    // Some frames of rest, after which a click reaches the buttons again.
    Frames(25);
    Player::Click({200, 200});
    EXPECT_EQ(calls->size(), 2u);
}

TEST_F(Scrolling, BeyondTheEndItComesBack)
{
    Player::Press({200, 300});
    Player::Move({200, 270});
    Player::Move({200, 80});
    EXPECT_GT(view->Vertical(), 1.02f);
    // After the first move the finger goes down by 190, which would be 190 / 1600, or about 1.119,
    // if the content followed in full. Beyond its end it follows less.
    EXPECT_LT(view->Vertical(), 1.1f); // less than the finger moved
    Player::Release({200, 80});
    Frames(60);
    EXPECT_NEAR(view->Vertical(), 1, 1e-3f);

    // Without elasticity the content stops at its end even while it is being dragged.
    view->elasticity = 0;
    Player::Drag({200, 300}, {200, 80});
    EXPECT_EQ(view->Vertical(), 1);
}

TEST_F(Scrolling, CodeMovesItAtOnceAndIsReported)
{
    Object* last = content->Children().back();
    // Four more rows make the content 2400 units high, which leaves 2000 beyond the view.
    for (int i = 0; i < 4; ++i)
        Instantiate(*last, content);
    // Lays out at once, so that the overflow can be read without waiting for a frame.
    LayoutNow(*view->object);
    EXPECT_EQ(view->Overflow().y, 2000);
    view->SetVertical(0.25f);
    EXPECT_FLOAT_EQ(view->Vertical(), 0.25f);
    Frames(3);
    // One report for the change, not one for each of the three frames.
    EXPECT_EQ(moves, 1);
    // Moves the content without asking the view, which notices in the next frame. 100 of 2000
    // units upwards take it from 0.25 down to 0.2.
    content->SetLocalPosition(content->LocalPosition() + Vec2{0, 100}); // also past the view
    Frames(1);
    EXPECT_EQ(moves, 2);
    EXPECT_FLOAT_EQ(view->Vertical(), 0.2f);

    // The wheel turns what lies under the pointer, so the pointer has to be brought there first.
    Player::Do({.kind = InputEvent::Kind::Move, .place = {200, 200}});
    view->wheel = 0;
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, 1}});
    EXPECT_FLOAT_EQ(view->Vertical(), 0.2f);
    // Units for one step of the wheel: 200 / 2000 = 0.1 upwards from 0.2.
    view->wheel = 200;
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, 1}});
    EXPECT_FLOAT_EQ(view->Vertical(), 0.3f);
}

TEST_F(Scrolling, RowsThatGoAboveMoveNothingUnderTheFinger)
{
    Player::Press({200, 100});
    Player::Move({200, 130});
    Player::Move({200, 300});
    Object* seen = content->Children()[4];
    const float place = seen->Position().y;
    // With the first row gone the others move up by its 100 units in the next layout, in the
    // middle of the drag.
    Destroy(content->Children()[0]);
    LayoutNow(*view->object);
    // Shifts the content back by just as much as the row has moved. The drag must take this in:
    // the next 10 units of the finger move the row by 10, without a jump back.
    view->Shift({0, place - seen->Position().y});
    Player::Move({200, 310});
    EXPECT_FLOAT_EQ(seen->Position().y, place + 10);
    Player::Release({200, 310});
}

TEST_F(Scrolling, AStripInTheListTakesTheDragsAlongItself)
{
    Templates::Define("Strip", R"(<Object rect="top 400x100"><Image/><ScrollView scroll="x"/>
                                    <Object name="content" rect="left-stretch 1000x"/></Object>)");
    const Ref<Object> strip = Instantiate("Strip", content);
    // Brings the strip to the top of the list, where it covers the heights from 300 to 400 of the
    // view.
    strip->SetSiblingIndex(0);
    Loop::Step();
    // How far the strip has gone across. It is 400 wide on a content of 1000, so 600 units lie
    // between 0 and 1.
    const auto across = [&] { return strip->Get<ScrollView>()->Position().x; };
    // Almost level, so the strip takes the drag and the list stays at its top.
    Player::Drag({300, 350}, {100, 355});
    EXPECT_GT(across(), 0.2f);
    EXPECT_EQ(view->Vertical(), 1);
    // Enough frames for the strip to stop gliding, so that a later change would come from the next
    // drag.
    Frames(120);
    const float rest = across();
    // Begins on the strip too, but goes up: this one is for the list around it.
    Player::Drag({300, 310}, {305, 390});
    EXPECT_LT(view->Vertical(), 1);
    EXPECT_EQ(across(), rest);

    // Ends the glide left by the drag, which could carry the list away from its top and spoil the
    // comparison.
    view->Stop();
    view->SetVertical(1);
    Player::Do({.kind = InputEvent::Kind::Move, .place = {300, 370}});
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, -0.5f}}); // turns the page, not the strip
    EXPECT_LT(view->Vertical(), 1);
    EXPECT_EQ(across(), rest);
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {-0.5f, 0}});
    EXPECT_NE(across(), rest);
}

TEST_F(Widgets, PagesComeToRest)
{
    // Of the four pages one is inactive and doesn't count. Three pages of 400 leave 800 units to
    // scroll, so the page with index 1 rests at 400 / 800 = 0.5.
    Object& root = Make(R"(<Object name="view" rect="bottomleft 400x400"><PagedScrollView/><Image/>
          <Object name="content" rect="left-stretch 0x"><HorizontalGroup/><FitContent axes="x"/>
            <Object rect="left 400x400"/><Object rect="left 400x400" active="false"/><Object rect="left 400x400"/>
            <Object rect="left 400x400"/></Object></Object>)");
    PagedScrollView& view = *root.Find("view")->Get<PagedScrollView>();
    // Waits a second of frames, then gives the page and the position in thousandths, rounded
    // because the glide need not end on the exact number.
    const auto rest = [&] {
        for (int i = 0; i < 60; ++i)
            Loop::Step();
        return std::pair(view.Page(), std::round(view.Position().x * 1000));
    };
    // 250 of 400 units, more than half a page, so the view goes on to the next one.
    Player::Drag({350, 200}, {100, 200}, 10);
    EXPECT_EQ(rest(), std::pair(1, 500.0f));
    Player::Drag({200, 200}, {140, 200}, 2); // a short, quick swipe
    EXPECT_EQ(rest(), std::pair(2, 1000.0f));
    Player::Drag({200, 200}, {170, 200}, 30); // a hesitant one
    EXPECT_EQ(rest(), std::pair(2, 1000.0f));
    view.GoTo(1);
    EXPECT_EQ(rest(), std::pair(1, 500.0f));
    // There is no such page, so it goes to the last. With true it is there at once, as no frame
    // passes before the check.
    view.GoTo(9, true);
    EXPECT_EQ(view.Position().x, 1);
}

// ---- Texts

class Typing : public Widgets
{
protected:
    void SetUp() override
    {
        // The label stands 10 units inside the field on all sides, so its text shows between 10
        // and 390. The tests on the caret below count on these two numbers.
        Object& root = Make(R"xml(
            <Object name="input" rect="bottomleft 400x60"><Image/>
              <TextInput limit="8" onSubmit="Say(sent)" onEndEdit="Say(ended)"/><Clip/>
              <Object name="label" rect="stretch 10"><Label size="30"/></Object>
              <Object name="placeholder" rect="stretch 10"><Label text="Name"/></Object></Object>)xml");
        input = root.Find("input")->Get<TextInput>();
        input->Changed.Add([&](const std::string& text) { changes.push_back(text); });
    }

    Ref<TextInput> input;
    Lines changes;
};

TEST_F(Typing, EditsItsText)
{
    Player::Type("lost"); // nobody listens
    Player::Click({300, 30});
    ASSERT_TRUE(input->IsFocused());
    // The caret decides what follows: after "héj" it goes left between é and j, backspace takes
    // the é, and "ello" goes in between h and j. Delete then takes the j behind the caret.
    Player::Type("hé");
    Player::Type("j");
    Player::Strike(Key::Left);
    Player::Strike(Key::Backspace);
    Player::Type("ello");
    EXPECT_EQ(input->Text(), "helloj");
    Player::Strike(Key::Delete);
    Player::Strike(Key::Home);
    // The second argument selects on the way: the h is selected, and "J" takes its place.
    Player::Strike(Key::Right, true);
    Player::Type("J");
    EXPECT_EQ(input->Text(), "Jello");
    EXPECT_EQ(input->object->Find("label")->Get<Label>()->text, "Jello");
    EXPECT_FALSE(input->object->Find("placeholder")->ActiveSelf());
    EXPECT_EQ(changes, (Lines{"hé", "héj", "hj", "helloj", "hello", "Jello"}));

    Player::Strike(Key::End);
    // The limit of 8 counts the emoji as two. "Jello" has 5, the a makes 6 and the emoji 8, so
    // nothing is left for the b.
    Player::Type("a\U0001F600b"); // 5 + 1 + 2 units fill it
    EXPECT_EQ(input->Text(), "Jelloa\U0001F600");
    Player::Strike(Key::SelectAll);
    Player::Strike(Key::Cut);
    EXPECT_EQ(input->Text(), "");
    EXPECT_TRUE(input->object->Find("placeholder")->ActiveSelf());
    EXPECT_FALSE(Keys::Held(Key::W));
}

TEST_F(Typing, TakesForOneLetterWhatIsSeenAsOne)
{
    input->Activate();
    // Several code points each, but one sign to the reader: emoji joined by U+200D, two regional
    // letters, the parts of a Korean syllable, and an e with its accent apart.
    for (const std::string letter :
         {"\U0001F468\u200D\U0001F469\u200D\U0001F467", "\U0001F1F0\U0001F1F7", // a family, a flag
          "\u1100\u1161\u11A8", "e\u0301"}) {
        input->Set("a" + letter + "b");
        // After Set the caret stands at the end, so one step left passes the b. Backspace must
        // then take the whole sign, and in the second half Delete does so from the front.
        Player::Strike(Key::Left);
        Player::Strike(Key::Backspace);
        EXPECT_EQ(input->Text(), "ab") << letter;
        input->Set("a" + letter + "b");
        Player::Strike(Key::Home);
        Player::Strike(Key::Right);
        Player::Strike(Key::Delete);
        EXPECT_EQ(input->Text(), "ab") << letter;
    }
}

TEST_F(Typing, EndsWithEnterEscapeOrAPressElsewhere)
{
    input->Activate();
    Player::Type("one");
    Player::Strike(Key::Enter);
    EXPECT_EQ(*calls, (Lines{"sent", "ended"}));
    EXPECT_FALSE(input->IsFocused());

    // With true the old text is selected, so what is typed replaces "one". Escape brings back the
    // text from before the editing.
    input->Activate(true);
    Player::Type("two");
    Player::Strike(Key::Escape);
    EXPECT_EQ(input->Text(), "one");
    EXPECT_TRUE(input->WasCancelled());
    EXPECT_FALSE(Keys::WentDown(Key::Escape)); // the popup around it stays open

    // Now Escape still ends the editing but keeps what was typed.
    input->restoresOnEscape = false;
    input->Activate(true);
    Player::Type("two");
    Player::Strike(Key::Escape);
    EXPECT_EQ(input->Text(), "two");

    input->Activate();
    // Starting anew clears the mark that the last Escape left.
    EXPECT_FALSE(input->WasCancelled());
    Player::Click({900, 900});
    EXPECT_FALSE(input->IsFocused());
    input->Activate();
    input->object->SetActive(false);
    EXPECT_FALSE(input->IsFocused());
    // Enter sends and ends. The two Escapes, the press elsewhere and the hiding each end the
    // editing without sending.
    EXPECT_EQ(*calls, (Lines{"sent", "ended", "ended", "ended", "ended", "ended"}));
    input->Activate();
    EXPECT_FALSE(input->IsFocused()); // hidden

    input->object->SetActive(true);
    // Enter now sends without ending: "sent" is the last call, no "ended" follows, and the field
    // keeps the focus.
    input->editsOn = true;
    input->Activate();
    Player::Strike(Key::Enter);
    EXPECT_EQ(calls->back(), "sent");
    EXPECT_TRUE(input->IsFocused());
}

TEST_F(Typing, FiltersSeeEachCharacterThatIsCommitted)
{
    std::u32string seen;
    // The first filter sees the characters as they come and may replace them: "<" becomes "[".
    input->AddFilter([&](const std::string&, size_t, char32_t character) {
        seen += character;
        return character == U'<' ? U'[' : character;
    });
    // A filter that returns 0 drops the character. The first one has seen the x by then, so it is
    // in the list but not in the text.
    input->AddFilter([](const std::string&, size_t, char32_t character) { return character == U'x' ? 0 : character; });
    input->Activate();
    // Shown in the label while it is being composed, but neither part of the text nor passed to
    // the filters.
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "ni"});
    Player::Strike(Key::Backspace); // for the input method
    EXPECT_EQ(input->object->Find("label")->Get<Label>()->text, "ni");
    EXPECT_EQ(input->Text(), "");
    Player::Type("你<x\n.");
    Player::Do({.kind = InputEvent::Kind::Composing});
    EXPECT_EQ(seen, U"你<x\n.");
    // The line end became a blank, as the field has one line. The filters saw it before that.
    EXPECT_EQ(input->Text(), "你[ .");
    EXPECT_EQ(changes, Lines{"你[ ."});

    input->SetSilently("new");
    EXPECT_EQ(input->object->Find("label")->Get<Label>()->text, "new");
    EXPECT_EQ(changes.size(), 1u);
}

// "Send" is pressed in the middle of a syllable.
TEST_F(Typing, WhatIsBeingComposedStaysWhenTheKeyboardGoes)
{
    input->Activate();
    Player::Type("안");
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "녀"});
    EXPECT_EQ(input->Text(), "안");
    // A press elsewhere takes over the syllable as it stands before the focus goes. That is one
    // more change and an end, but no sending.
    Player::Click({900, 900});
    EXPECT_EQ(input->Text(), "안녀");
    EXPECT_EQ(changes, (Lines{"안", "안녀"}));
    EXPECT_EQ(*calls, Lines{"ended"});
}

TEST_F(Typing, WhatIsBeingComposedStaysWhereItIsWhenTheCaretIsPutElsewhere)
{
    input->Activate();
    Player::Type("안녕하세");
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "요"});
    // Just right of the label's edge at 10, so the caret goes before the first letter. The open
    // syllable has to be settled at its old place first, or it would move along to the front.
    Player::Click({12, 30});
    EXPECT_TRUE(input->IsFocused());
    Player::Type("-");
    EXPECT_EQ(input->Text(), "-안녕하세요");
}

TEST_F(Typing, WhatIsBeingComposedStandsInPlaceOfTheSelection)
{
    input->SetSilently("7");
    // Selects the "7". What is composed covers the selection at once, so the label doesn't show
    // both digits.
    input->Activate(true);
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "３"});
    EXPECT_EQ(input->object->Find("label")->Get<Label>()->text, "３");
}

// An input method changes a long sentence part by part.
TEST_F(Typing, TheComposedPartThatChangesStaysInView)
{
    input->Activate();
    const Label& label = *input->object->Find("label")->Get<Label>();
    const std::string sentence = "a long line that is much wider than the box in which it is shown";
    // The sentence has 64 letters, so the changed part begins first at its end and then at its
    // start. The view follows: the end stands at the right edge, 390, and the start at the left
    // one, 10.
    for (const float part : {64, 0}) {
        Player::Do({.kind = InputEvent::Kind::Composing, .place = {part, 64}, .text = sentence});
        const float place = label.object->World().Apply({label.CaretX(static_cast<size_t>(part)), 0}).x;
        EXPECT_NEAR(place, part > 0 ? 390 : 10, 1);
    }
}

TEST_F(Typing, TheCaretStaysInView)
{
    // 0 lifts the limit of 8, which would cut the line before it gets wider than the field.
    input->limit = 0;
    input->Activate();
    const Label& label = *input->object->Find("label")->Get<Label>();
    // Where the caret stands in the world, after the label's shift inside the field.
    const auto caretPlace = [&] { return label.object->World().Apply({label.CaretX(input->Caret()), 0}).x; };
    Player::Type("a long line that is much wider than the box in which it is shown");
    EXPECT_NEAR(caretPlace(), 390, 1);
    Player::Strike(Key::Home);
    EXPECT_NEAR(caretPlace(), 10, 1);
    input->SetSilently("short");
    // The field had to scroll for the long line. The short text must not keep that shift, or its
    // start would be out of view.
    EXPECT_NEAR(label.object->World().Apply({label.CaretX(0), 0}).x, 10, 1);
}

TEST_F(Widgets, DropDownsOfferTheirOptions)
{
    // The list hangs below the box from a height of 400, and its one row is the pattern for the
    // options. With rows of 50, the third reaches from 300 to 250 and is hit at 275.
    Object& root = Make(R"xml(
        <Object name="choice" rect="bottomleft 200x50 0,400"><Image/>
          <DropDown options="Red; Green; Blue" selected="1" onChange="Say(chosen)"/>
          <Object name="caption" rect="stretch"><Label/></Object>
          <Object name="list" rect="bottom 200x0 pivot:0.5,1"><VerticalGroup/><FitContent/>
            <Object name="row" rect="top 200x50"><Image/><Button/><Object rect="stretch"><Label/></Object></Object>
          </Object></Object>)xml");
    DropDown& choice = *root.Find("choice")->Get<DropDown>();
    const Object& list = *root.Find("choice/list");
    // Options count from 0, so 1 is the second.
    EXPECT_EQ(choice.SelectedText(), "Green");
    Player::Click({100, 425});
    ASSERT_TRUE(list.ActiveSelf());
    Player::Click({900, 900});
    EXPECT_FALSE(list.ActiveSelf());
    Player::Click({100, 425});
    Player::Click({100, 275}); // the third row
    EXPECT_FALSE(list.ActiveSelf());
    EXPECT_EQ(choice.Selected(), 2);
    EXPECT_EQ(root.Find("choice/caption")->Get<Label>()->text, "Blue");
    EXPECT_EQ(*calls, Lines{"chosen"});
}

// ---- Recordings

TEST_F(Widgets, ARecordingPlaysTheSameGame)
{
    // The process number keeps test runs that go on at the same time from writing to one file.
    const auto file = std::filesystem::temp_directory_path() / ("recording-test-" + std::to_string(getpid()));
    // Runs something on a freshly made field and returns a line for each change of its text. Loop
    // and screen are put back afterwards, so that the recording and its replays start from the
    // same state.
    const auto play = [&](const std::function<void()>& run) {
        Object& root = Make(R"(<Object name="input" rect="bottomleft 400x60"><Image/><TextInput/>
                                 <Object name="label" rect="stretch"><Label/></Object></Object>)");
        std::string seen;
        root.Find("input")->Get<TextInput>()->Changed.Add([&](const std::string& text) {
            const Vec2 screen = ::Screen::Size();
            // Beside the text it notes what a replay could get wrong: the time, the next random
            // number, the size of the screen and whether the loop is paused.
            seen += fmt::format("{} {} {} {} {} {}\n", text, Time::SceneTime(), Random::Int(0, 1000), screen.x,
                                screen.y, Loop::IsPaused());
        });
        run();
        Loop::Reset();
        ::Screen::Close();
        return seen;
    };
    const std::string recorded = play([&] {
        ASSERT_TRUE(InputLog::Start(file, 7, "of a test"));
        Player::Click({300.25f, 30});
        // A backslash and a real line end in one text: both have to survive being written to the
        // file and read back.
        Input::Send({.kind = InputEvent::Kind::Text, .text = "a \\n\n"});
        // A frame of uneven length, which the replay has to repeat for the times to agree.
        Loop::Step(0.0371f);
        ::Screen::Imitate({800, 700}); // as if the window were resized,
        Loop::SetPaused(true);         // and then hidden
        Player::Type("b");
        InputLog::Stop();
    });
    // As if the program had ended while writing. The replay must still give all that was recorded
    // before it.
    std::ofstream(file, std::ios::app) << "frame 0.0"; // cut off
    const auto replay = [&] {
        EXPECT_EQ(InputLog::Open(file), "of a test");
        InputLog::Play();
    };
    EXPECT_EQ(play(replay), recorded);
    // Both texts were noted, so the comparison above was not one of two empty strings.
    EXPECT_EQ(std::ranges::count(recorded, '\n'), 2);
    const std::string stopped = play([&] {
        After(&World::PersistentRoot(), 0.05f, Clock::Real, Loop::Quit); // in the frame of the first text
        replay();
    });
    // Stopped half way, the replay gives just the first line, together with its line end.
    EXPECT_EQ(stopped, recorded.substr(0, recorded.find('\n') + 1));
    std::filesystem::remove(file);
    // Without the file, opening reports failure through its result.
    EXPECT_FALSE(InputLog::Open(file));
}

} // namespace
