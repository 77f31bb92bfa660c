/*
 * Tries the general widgets on a small object of known size and place, so that clicks and layouts
 * can be worked out by hand. Make builds that object from a template text, Hold lets frames pass,
 * and the tests compare what the callbacks have noted. Countdown, a helper struct, gathers the
 * calls of a UiTimeFlow. Events and the loop are global and are reset after each test.
 */
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/widgets/show_rows.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_button.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/player.h"
#include "engine/templates/template.h"
#include "engine/widgets/canvas.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

class CoreWidgets : public testing::Test
{
public:
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
    }
    ~CoreWidgets() override
    {
        // A test may have registered itself as a listener, and the event manager must not keep a
        // pointer to it.
        EventManager::Initialize();
        Loop::Reset();
    }

    // One 200 x 100 object at the window's lower left corner.
    template <class T>
    T& Make(const std::string& components)
    {
        Templates::Define("CoreWidgets", "<Object><Canvas/><Object name='it' rect='bottomleft 200x100'><Image/>" +
                                             components + "</Object></Object>");
        Object& it = *Instantiate("CoreWidgets")->Find("it");
        // One frame for the new object to start and be laid out before a test uses it.
        Loop::Step();
        return *it.Get<T>();
    }
    static void Hold(float seconds)
    {
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i)
            Loop::Step();
    }
    void OnButtonClicked(Component* button)
    {
        calls.emplace_back("announced");
        // The button goes while its own click is still being handled; its action has to run all
        // the same.
        Destroy(button->object);
    }

    std::vector<std::string> calls;
};

TEST_F(CoreWidgets, AClickIsAnnouncedAndActsEvenIfThatEndsTheButton)
{
    auto& button = Make<UiButton>("<UiButton/>");
    button.SetEvent([&] { calls.emplace_back("acts"); });
    EventManager::Add_Event(UEventType::ButtonClicked, this, &CoreWidgets::OnButtonClicked);
    Player::Click({50, 50});
    EXPECT_EQ(calls, (std::vector<std::string>{"announced", "acts"}));
}

TEST_F(CoreWidgets, ALongPressActsAfterItsTimeAndClicksToo)
{
    struct Case
    {
        const char* kind;
        float held;
        int presses;
    };
    // Held for 2.05 s neither kind acts. After that UiLongButton acts once, however long it is
    // held, while UiLongPressButton repeats: four times by 2.45 s.
    for (const Case& c : {Case{"UiLongButton", 2.05f, 0}, Case{"UiLongButton", 3, 1},
                          Case{"UiLongPressButton", 2.05f, 0}, Case{"UiLongPressButton", 2.45f, 4}}) {
        auto& button = Make<UiLongButton>("<" + std::string(c.kind) + "/>");
        int presses = 0, clicks = 0;
        button.SetLongPress([&] { ++presses; });
        button.SetEvent([&] { ++clicks; });
        Player::Press({50, 50});
        Hold(c.held);
        Player::Release({50, 50});
        Hold(1);
        EXPECT_EQ(presses, c.presses) << c.kind << " " << c.held;
        // The release counts as a click, also after a long press.
        EXPECT_EQ(clicks, 1);
        // Removes the whole canvas, so that the next case doesn't lie under or over this one.
        Destroy(button.object->Parent());
    }
}

TEST_F(CoreWidgets, TheGaugeFollowsTheFinger)
{
    auto& gauge = Make<FillAmountController>("<FillAmountController/>");
    std::vector<float> fills;
    gauge.OnFillAmountChanged.Add([&](float fill) { fills.push_back(fill); });
    Player::Press({0, 50});
    Player::Move({100, 50});
    Player::Move({900, 50});
    Player::Release({900, 50});
    // The object is 200 wide, so x = 100 is half. 900 lies far outside and is held at 1, and
    // letting go there reports nothing new.
    EXPECT_EQ(fills, (std::vector<float>{0, 0.5f, 1}));
}

TEST_F(CoreWidgets, GridCellsFillTheWidth)
{
    auto& align = Make<GridLayoutAlign>("<GridGroup padding='5'/><GridLayoutAlign itemWidth='60'/>");
    Loop::Step();
    // The width of 200 less a padding of 5 on both sides is 190. Three cells of at least 60 fit,
    // and they share it all.
    EXPECT_FLOAT_EQ(align.object->Get<GridGroup>()->cell.x, 190 / 3.0f);
    align.itemWidth = 500; // not even one fits: it gets the whole width
    align.object->SetActive(false);
    // Switching the object off and on makes it work out the cells again with the new width.
    align.object->SetActive(true);
    Hold(0.05f);
    EXPECT_FLOAT_EQ(align.object->Get<GridGroup>()->cell.x, 190);
}

TEST_F(CoreWidgets, AListIsAsLongAsItsData)
{
    const Object& list = *Make<Image>("<Object name='row'><UiSimple/></Object><Object name='footer'/>").object;
    // The list starts with the one row from the template; ShowRows adds to it as needed.
    std::vector rows = {Ref(list.Find("row")->Get<UiSimple>())};
    const auto shown = [&](const std::vector<int>& data) {
        ShowRows(rows, data, [](UiSimple& row, int number) { row.etc = number; });
        std::vector<int64_t> numbers; // in the order of the screen
        // The footer has no UiSimple and is passed over, as are hidden rows.
        for (const Object* child : list.Children())
            if (const auto* row = child->Get<UiSimple>(); row && child->ActiveSelf())
                numbers.push_back(row->etc);
        return numbers;
    };
    EXPECT_EQ(shown({1, 2, 3}), (std::vector<int64_t>{1, 2, 3}));
    // New rows go in before whatever follows the first row, not at the end.
    EXPECT_EQ(list.Children().back()->name, "footer");
    EXPECT_EQ(shown({}), (std::vector<int64_t>{}));
    EXPECT_EQ(shown({4, 5}), (std::vector<int64_t>{4, 5}));
    // Rows are hidden and used again: three were made for the longest data, and neither the empty
    // list nor the two numbers changed that.
    EXPECT_EQ(rows.size(), 3);
}

TEST_F(CoreWidgets, ATabOpensItsPage)
{
    auto& tabs = Make<TabGroup>(R"(<TabGroup/>
        <Use template="Tab" rect="bottomleft 100x100"/> <Use template="Tab" rect="bottomleft 100x100 100,0"/>
        <Object name="pages"> <Object name="a"/> <Object name="b"/> </Object>)");
    std::vector<int> opened;
    tabs.Selected.Add([&](int tab) { opened.push_back(tab); });
    const auto isOpen = [&](const char* page) { return tabs.object->Find(page)->ActiveSelf(); };
    tabs.Select(0);
    EXPECT_TRUE(isOpen("pages/a") && !isOpen("pages/b"));
    // The second tab covers x from 100 to 200.
    Player::Click({150, 50});
    EXPECT_TRUE(isOpen("pages/b") && !isOpen("pages/a"));
    Player::Click({150, 50}); // open already
    // The click on the open tab isn't reported.
    EXPECT_EQ(opened, (std::vector{0, 1}));
}

struct Countdown
{
    UiTimeFlow& flow;
    std::vector<int> reports{};
    int ends = 0, returns = 0;

    void Start(int64_t seconds)
    {
        // The callbacks hold a pointer to this struct, so it must stay where it is and outlive the
        // frames in which the flow runs.
        flow.SetTimer(
            {seconds * TimeSpan::kSecond}, [this](TimeSpan left) { reports.push_back(left.Seconds()); },
            [this] { ++returns; }, [this] { ++ends; });
    }
};

TEST_F(CoreWidgets, ACountdownReportsEachSecondAndEnds)
{
    Countdown countdown{Make<UiTimeFlow>("<UiTimeFlow/>")};
    countdown.Start(0);
    Hold(1.5f);
    // A timer without any time doesn't start, so it has no end to report.
    EXPECT_EQ(countdown.ends, 0);

    countdown.Start(9);
    countdown.Start(4); // in its place
    Hold(2.5f);
    // Seconds are cut down: right after the start a little less than 4 is left, which reads 3, and
    // after 2.5 s the 1.5 left read 1. Nothing of the countdown from 9 appears.
    EXPECT_EQ(countdown.reports, (std::vector{3, 2, 1}));
    EXPECT_EQ(countdown.ends, 0);
    Hold(2);
    // The end has its own callback and isn't reported as a 0.
    EXPECT_EQ(countdown.reports.size(), 3);
    EXPECT_EQ(countdown.ends, 1);
}

TEST_F(CoreWidgets, ACountdownStopsForGoodWhenItIsHidden)
{
    Countdown countdown{Make<UiTimeFlow>("<UiTimeFlow/>")};
    countdown.Start(5);
    Hold(0.5f);
    countdown.flow.OnPaused(true);
    EXPECT_EQ(countdown.returns, 0);
    countdown.flow.OnPaused(false);
    // Only coming back is reported, not leaving.
    EXPECT_EQ(countdown.returns, 1);

    countdown.flow.object->SetActive(false);
    countdown.flow.object->SetActive(true);
    countdown.flow.OnPaused(false);
    Hold(6);
    EXPECT_EQ(countdown.reports, std::vector{4});
    // The one call is the return from above. Once hidden, the countdown reports no seconds, no
    // return and no end, even when it is shown again.
    EXPECT_EQ(countdown.ends + countdown.returns, 1);
}

// A week ends at 23:59:59: data that are asked for in its last second are still those of the old week.
TEST_F(CoreWidgets, AScreenIsRefreshedWhenTheNextPeriodHasBegun)
{
    auto& flow = Make<UiTimeFlow>("<Object name='tTime'><Label/></Object><UiTimeFlow/>");
    const Label& shown = *flow.object->Find("tTime")->Get<Label>();
    int refreshes = 0;
    flow.ShowLeft({5 * TimeSpan::kSecond / 2}, [&] { ++refreshes; });
    Hold(0.5f);
    EXPECT_EQ(shown.text, "00:02");
    // 3.4 s have gone by of a time of 2.5 s. The label stays at zero, but the refresh still waits.
    Hold(2.9f); // 0.9 s after the end
    EXPECT_EQ(shown.text, "00:00");
    EXPECT_EQ(refreshes, 0);
    Hold(1.1f);
    // Two seconds after the end the refresh has come, and only once.
    EXPECT_EQ(refreshes, 1);
}

} // namespace
