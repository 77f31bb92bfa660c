#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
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
        Loop::Step();
        return *it.Get<T>();
    }
    static void Hold(float seconds)
    {
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i)
            Loop::Step();
    }
    void OnButtonClicked(const EventArgs& args)
    {
        calls.emplace_back("announced");
        Destroy(args.Get<UiButton*>(0)->object);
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
        EXPECT_EQ(clicks, 1);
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
    EXPECT_EQ(fills, (std::vector<float>{0, 0.5f, 1}));
}

TEST_F(CoreWidgets, GridCellsFillTheWidth)
{
    auto& align = Make<GridLayoutAlign>("<GridGroup padding='5'/><GridLayoutAlign itemWidth='60'/>");
    Loop::Step();
    EXPECT_FLOAT_EQ(align.object->Get<GridGroup>()->cell.x, 190 / 3.0f);
    align.itemWidth = 500; // not even one fits: it gets the whole width
    align.object->SetActive(false);
    align.object->SetActive(true);
    Hold(0.05f);
    EXPECT_FLOAT_EQ(align.object->Get<GridGroup>()->cell.x, 190);
}

} // namespace
