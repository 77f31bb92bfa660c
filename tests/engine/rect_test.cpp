/*
 * Checks where rectangles end up when they are placed by a template's text or by code, and how
 * they follow a parent that is resized or exchanged. Each test makes children in a parent of 1000
 * x 600 and compares their edges in the world.
 */
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/widgets/rect_transform.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

namespace {

class Rects : public testing::Test
{
protected:
    static void SetUpTestSuite() { RegisterEngineTypes(); }
    void SetUp() override { parent->SetSize({1000, 600}); }
    void TearDown() override { World::Clear(); }

    // A child as a template would make it, by its edges in the parent: left, bottom, right, top.
    RectTransform& Make(const std::string& rect)
    {
        // Replaces the template each time, so a later Instantiate of it by name gives the
        // rectangle that was made last.
        Templates::Define("Rect", "<Object rect=\"" + rect + "\"/>");
        return *Instantiate("Rect", parent->object)->Get<RectTransform>();
    }
    std::string Edges(const RectTransform& rect)
    {
        const Rect bounds = rect.WorldBounds();
        return fmt::format("{} {} {} {}", bounds.min.x, bounds.min.y, bounds.max.x, bounds.max.y);
    }

    RectTransform* parent = &NewObject("parent").Add<RectTransform>();
};

TEST_F(Rects, ReadAsTheyAreWritten)
{
    // Puts the parent's lower left corner at 0,0. In the other tests its middle is there, with
    // edges at -500, 500, -300 and 300.
    parent->SetPivot({0, 0});
    // Four numbers after stretch are the insets left, right, top and bottom: 20,30,90,10 gives 20
    // to 970 across and 10 to 510 upwards. Size and offset may come in either order, and another
    // pivot leaves the edges where they are.
    const std::pair<const char*, const char*> cases[] = {
        {"center 860x520", "70 40 930 560"},
        {"top 760x260 0,-60", "120 280 880 540"},
        {"bottomright 80x80 -24,24", "896 24 976 104"},
        {"bottomright -24,24 80x80 pivot:0.5,0.5", "896 24 976 104"},
        {"left 50%x100%", "0 0 500 600"},
        {"right 50%-20x100", "520 250 1000 350"},
        {"stretch", "0 0 1000 600"},
        {"stretch 20,30,90,10", "20 10 970 510"},
        {"top-stretch x120 24", "24 480 976 600"},
        {"top-stretch x120 24 0,-10 pivot:0,0", "24 470 976 590"},
        {"left-stretch 200x 0,0,10,30", "0 30 200 590"},
    };
    for (const auto& [text, edges] : cases)
        EXPECT_EQ(Edges(Make(text)), edges) << text;
    for (const char* text : {"", "middle", "center 20", "center 2x3x4", "top 1,2,3", "stretch a"}) {
        RectPlace place;
        EXPECT_FALSE(ValueText<RectPlace>::Read(text, place)) << text;
    }
}

TEST_F(Rects, FollowTheirAnchorsFromWhereTheyWereMoved)
{
    RectTransform& corner = Make("topright 100x100");
    RectTransform& strip = Make("bottom-stretch x50 10");
    RectTransform& inside = *Instantiate("Rect", strip.object)->Get<RectTransform>();
    corner.object->SetPosition(corner.object->Position() - Vec2{30, 0});
    parent->SetSize({500, 400});
    // The corner keeps the 30 it was moved from the right edge: that edge is now at 250, so it
    // ends at 220.
    EXPECT_EQ(Edges(corner), "120 100 220 200");
    EXPECT_EQ(Edges(strip), "-240 -200 240 -150");
    EXPECT_EQ(Edges(inside), "-230 -200 230 -150");
    strip.SetWidth(200);
    // 200 is 300 less than the parent's 500, so at 600 the strip becomes 300 wide.
    parent->SetWidth(600); // the width above the parent's is what stays
    EXPECT_EQ(strip.Size(), (Vec2{300, 50}));
    corner.object->SetLocalPosition({0.1f, 0.1f});
    corner.OnEnabled();
    // Compared exactly: working the place out anew must not shift it by a rounding error.
    EXPECT_EQ(corner.object->LocalPosition(), (Vec2{0.1f, 0.1f})) << "nothing has moved";
}

TEST_F(Rects, CodePlacesThemAsTemplatesDo)
{
    RectTransform& strip = Make("center 10x10 99,99");
    strip.Set("top-stretch x120 24 0,-10");
    EXPECT_EQ(Edges(strip), "-476 170 476 290");
    // Distances of the lower left and upper right corners from their anchors: the bottom at 170
    // lies 130 below the parent's top at 300.
    EXPECT_EQ(strip.Offsets(), (Rect{{24, -130}, {-24, -10}}));
    strip.SetOffsets({{0, -50}, {-100, 0}});
    EXPECT_EQ(Edges(strip), "-500 250 400 300");
}

TEST_F(Rects, UnderANewParentKeepThePlaceThatWasAskedFor)
{
    RectTransform& other = NewObject("other").Add<RectTransform>();
    other.SetSize({200, 200});
    other.object->SetPosition({1000, 0});
    RectTransform& corner = Make("topright 100x100");
    corner.object->SetActive(false); // its hooks are silent then
    corner.object->SetParent(other.object);
    // An inactive object isn't told of its new parent, so the test calls this itself. The place in
    // the world stays.
    corner.Follow();
    EXPECT_EQ(Edges(corner), "400 200 500 300");
    corner.object->SetParent(parent->object);
    corner.Follow();
    // Keeps the place relative to the parent instead: the corner moves to the upper right of the
    // other one, at 1100 and 100.
    corner.object->SetParent(other.object, Object::Keep::LocalPlace);
    corner.object->SetActive(true);
    EXPECT_EQ(Edges(corner), "1000 0 1100 100");

    const Ref<Object> copy = Instantiate(*corner.object, parent->object);
    EXPECT_EQ(Edges(*copy->Get<RectTransform>()), "400 200 500 300");
    // A position given here wins over the one in the template.
    const Ref<Object> placed = Instantiate("Rect", parent->object, {.position = Vec2{7, 8}});
    EXPECT_EQ(placed->Position(), (Vec2{7, 8}));
}

} // namespace
