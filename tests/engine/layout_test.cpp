/*
 * Builds small object trees from template markup, lays them out and compares the places of the
 * children. Make puts a group of the wanted size at the origin and runs LayoutNow, and Places
 * writes down the world bounds of each child, with y counted upwards. The last test has a whole
 * page with a clipped list instead and goes through LayoutUi, where rows out of view are put off.
 */
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/layout.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

namespace {

// As a text does: 100 units of it in a line, each line 10 high.
class Paragraph final : public Component, public RequestsSize
{
public:
    float length = 100;

    static void Describe(TypeBuilder<Paragraph>& type) { FIELDS(type, length); }
    SizeRequest RequestSize(Axis axis) const override
    {
        // The width wanted does not depend on anything else, but the height is worked out from the
        // width the object has now. So widths must be given out before heights are asked for: 120
        // units at a width of 50 make 2.4, rounded up to 3 lines, 30 high.
        if (axis == Axis::X)
            return {0, length, 0};
        return {0, 10 * std::ceil(length / object->Get<RectTransform>()->Size().x), 0};
    }
};

class Layout : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // The types have to be known before a template can name them, Paragraph included.
        RegisterEngineTypes();
        Types::Add<Paragraph>();
    }
    void TearDown() override { World::Clear(); }

    // Laid out in a group of the given size; the children's places as "left,bottom,width,height".
    static Object& Make(const std::string& size, const std::string& group, const std::string& children)
    {
        Templates::Define("Layout",
                          fmt::format("<Object rect=\"center {} pivot:0,0\">{}{}</Object>", size, group, children));
        Object& root = *Instantiate("Layout");
        // With the pivot at 0,0 this puts the lower left corner at the origin, so the world bounds
        // of the children are also their places in the group.
        root.SetPosition({});
        LayoutNow(root);
        return root;
    }
    static std::string Places(const Object& root)
    {
        std::string places;
        for (const Object* child : root.Children()) {
            const Rect bounds = child->Get<RectTransform>()->WorldBounds();
            places += fmt::format("{},{},{},{} ", bounds.min.x, bounds.min.y, bounds.Size().x, bounds.Size().y);
        }
        return places;
    }
};

// The box in the middle is inactive and must take neither room nor a gap.
const std::string kBoxes = R"(<Object rect="center 20x10"/><Object rect="stretch" active="false"/>
                              <Object rect="top 40x30"/>)";
const std::string kTexts = R"(<Object rect="center 5x5"><Paragraph length="60"/></Object>
                              <Object rect="center 5x5"><Paragraph length="30"/><LayoutElement minimum="20,-1"/></Object>)";

TEST_F(Layout, GroupsPlaceTheirActiveChildren)
{
    struct Case
    {
        const char *size, *group;
        const std::string& children;
        const char* places;
    };
    // In the first case the padding is left, right, top, bottom: 100 - 3 - 10 = 87, then 87 - 5 -
    // 30 = 52. With stretch, spare room is shared evenly: 130 - 100 = 30 gives each text 15 more,
    // 75 and 45. In 55 units the texts, which want 60 and 30, meet halfway between their minimum
    // of 0 and 20 and their wish: 30 and 25. A grid takes as many columns as fit: 30 + 5 + 30 = 65
    // fits into 100 and leaves 17.5 on each side, but not into 50.
    const Case cases[] = {
        {"100x100", R"(<VerticalGroup padding="1,2,3,4" spacing="5"/>)", kBoxes, "1,87,20,10 1,52,40,30 "},
        {"100x100", R"(<VerticalGroup align="bottomright"/>)", kBoxes, "80,30,20,10 60,0,40,30 "},
        {"100x100", R"(<VerticalGroup align="center" stretch="y"/>)", kBoxes, "40,75,20,10 30,15,40,30 "},
        {"100x40", R"(<HorizontalGroup spacing="10" control="both"/>)", kTexts, "0,30,60,10 70,30,30,10 "},
        {"130x40", R"(<HorizontalGroup spacing="10" control="both" stretch="both"/>)", kTexts, "0,0,75,40 85,0,45,40 "},
        {"55x40", R"(<HorizontalGroup control="x"/>)", kTexts, "0,35,30,5 30,35,25,5 "},
        {"100x100", R"(<GridGroup cell="30,20" spacing="5,10" align="top"/>)", kBoxes, "17.5,80,30,20 52.5,80,30,20 "},
        {"50x100", R"(<GridGroup cell="30,20" spacing="5,10" padding="0,0,7,0"/>)", kBoxes, "0,73,30,20 0,43,30,20 "},
        {"100x100", R"(<GridGroup cell="30,20" columns="1"/>)", kBoxes, "0,80,30,20 0,60,30,20 "},
    };
    for (const auto& [size, group, children, places] : cases) {
        Object& root = Make(size, group, children);
        // It goes after the layout, so it was there when places were given out, and before Places,
        // which would list it as well.
        if (Object* hidden = root.Child(1); !hidden->ActiveSelf())
            Destroy(hidden);
        EXPECT_EQ(Places(root), places) << group;
    }
}

TEST_F(Layout, HeightsFollowFromWidthsThroughNestedGroups)
{
    // A list of bubbles: each as high as its wrapped text and a margin, the list as high as its bubbles.
    const std::string bubble = R"(<Object rect="center 1x1"><VerticalGroup control="both" stretch="x" padding="5"/>
                                    <Object rect="center 1x1"><Paragraph length="{}"/></Object></Object>)";
    // The padding leaves each text 50 of the 60 units. Lengths of 50 and 120 make one and three
    // lines, so the bubbles are 20 and 40 high, and with the gap of 2 the list gets 62.
    Object& list = Make("60x1", R"(<VerticalGroup control="both" stretch="x" spacing="2"/><FitContent/>)",
                        fmt::format(fmt::runtime(bubble), 50) + fmt::format(fmt::runtime(bubble), 120));
    EXPECT_EQ(list.Get<RectTransform>()->Size(), (Vec2{60, 62}));
    EXPECT_EQ(Places(list), "0,42,60,20 0,0,60,40 ");

    // A row that collapses takes its gap along; all of it works on a hidden list as well.
    list.SetActive(false);
    list.Child(0)->Add<LayoutElement>().preferred.y = 0;
    LayoutNow(list);
    // The 62 from before, less the row of 20 and its gap of 2.
    EXPECT_EQ(list.Get<RectTransform>()->Size().y, 40);
}

// What is in the rows that are out of view waits, also for news of their width.
TEST_F(Layout, RowsAreSettledWhenTheyComeIntoView)
{
    Templates::Define("Row", R"(<Object rect="top 300x300"><HorizontalGroup control="both" stretch="both"/>
                                  <Object rect="center"/><Object name="right" rect="center"><Image/></Object></Object>)");
    Templates::Define("Page", R"(<Object><Canvas/><Object name="list" rect="bottomleft 300x300"><Clip/>
                                   <Object name="content" rect="top-stretch x0">
                                     <VerticalGroup control="x" stretch="x"/><FitContent/></Object></Object></Object>)");
    Object& list = *Instantiate("Page")->Find("list");
    Object& content = *list.Find("content");
    // Ten rows of 300 in a list 300 high: the first fills the view, the other nine lie below it.
    for (int i = 0; i < 10; ++i)
        Instantiate("Row", &content);
    LayoutUi();
    // Each row holds an image, so ten or more elements would mean that hidden rows were gathered
    // too.
    EXPECT_LT(UiElements().size(), 5u);
    // The rows out of view do not take up the new width yet; it must reach them later.
    list.Get<RectTransform>()->SetWidth(400);
    LayoutUi();
    // Nine rows of 300 upwards, which brings the last row into view.
    content.SetLocalPosition(content.LocalPosition() + Vec2{0, 2700});
    LayoutUi();
    const Object& last = *content.Child(9)->Find("right");
    // The row is now 400 wide and shared by two children, so the right one spans 200 to 400.
    EXPECT_EQ(last.Get<RectTransform>()->WorldBounds(), (Rect{{200, 0}, {400, 300}}));
    EXPECT_EQ(UiElements().back().object, &last);

    // Something in a row far away is lifted out of the list and shown elsewhere.
    Object& lifted = *content.Child(0)->Find("right");
    SetOrder(lifted, 1000);
    lifted.SetPosition({150, 150});
    // No LayoutUi comes before this, so the query itself has to bring the lifted object up to
    // date.
    EXPECT_EQ(UiUnder({150, 150}).front(), &lifted);
}

} // namespace
