/*
 * Tests drawing in two stages. DrawingTest needs no window: marks note their names as they are
 * drawn, which shows the sorting, and the Painter's batches and points show what would go to the
 * device. PictureTest opens a real window, saves what it shows as a picture and reads single
 * pixels back. Both rely on the fixture's camera, which sees 10 units up and down from its centre;
 * with a window of 200 pixels that makes 10 pixels a unit, the scale that At counts with.
 */
#include "engine/assets/picture_file.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/figure_view.h"
#include "engine/drawing/line.h"
#include "engine/drawing/sort_group.h"
#include "engine/drawing/sprite.h"
#include "engine/drawing/trail.h"
#include "engine/physics/body.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "engine/widgets/group.h"

#include <gtest/gtest.h>
#include <sanitizer/lsan_interface.h>
#include <unistd.h>

namespace {

std::string drawn; // names of what was drawn, in order

// Draws nothing and only adds its name, so the string shows the order in which Drawing::Paint
// reached the marks.
class Mark final : public Component, public Drawable
{
public:
    static void Describe(TypeBuilder<Mark>& type) { DescribeSorting(type); }
    void Draw(Painter&) override { drawn += object->name; }
};

class DrawingTest : public testing::Test
{
protected:
    DrawingTest()
    {
        camera.size = 10;
        drawn.clear();
    }
    // Runs before the members go, so the painter still exists while the loop is reset.
    ~DrawingTest() override { Loop::Reset(); }

    static Mark& AddMark(std::string name, float y = 0, int order = 0, Object* parent = nullptr)
    {
        Object& object = NewObject(std::move(name), parent);
        object.SetPosition({0, y});
        auto& mark = object.Add<Mark>();
        mark.order = order;
        return mark;
    }
    // Clears first, so the result holds this one painting and not the earlier ones. The reference
    // is to the shared string and changes with the next call.
    const std::string& Paint()
    {
        drawn.clear();
        Drawing::Paint(painter, Screen::Pixels());
        return drawn;
    }

    Camera& camera = NewObject("camera").Add<Camera>();
    Painter painter;
};

TEST_F(DrawingTest, SortsByLayerThenOrderThenHeightThenTree)
{
    // The marks are added almost in reverse, so creation order alone can't pass. Ground puts a
    // first despite its order 9, and Effects puts g last even against f's order of 32767. At equal
    // order the higher b comes before c and d, which share a height and keep the order of the
    // tree.
    AddMark("g", 5).sortingLayer = SortingLayer::Find("Effects");
    AddMark("f", 5, 32767);
    AddMark("e", 1, 1);
    AddMark("c", -2);
    AddMark("d", -2);
    AddMark("b", 3);
    AddMark("a", -9, 9).sortingLayer = SortingLayer::Find("Ground");
    EXPECT_EQ(Paint(), "abcdefg");
}

TEST_F(DrawingTest, AGroupSortsAsOne)
{
    // The groups compare by their own heights, so back at 2 is drawn before front at 1, and their
    // marks don't mix. Inside a group height doesn't count: mark 1 at 7 comes before mark 2 at 9
    // because it was added first, and mark 3 is last by its order 2.
    for (const auto& [name, y] : {std::pair{"front", 1.0f}, {"back", 2.0f}}) {
        Object& fighter = NewObject(name);
        fighter.SetPosition({0, y});
        fighter.Add<SortGroup>();
        const std::string first(1, *name);
        AddMark(first + "3 ", -7, 2, &fighter);
        AddMark(first + "1 ", 7, 0, &fighter);
        AddMark(first + "2 ", 9, 0, &fighter);
    }
    EXPECT_EQ(Paint(), "b1 b2 b3 f1 f2 f3 ");
}

TEST_F(DrawingTest, CamerasShowTheirLayersInTheirOrder)
{
    AddMark("a").object->SetLayer(1);
    AddMark("b").object->SetLayer(2);
    // A mask with one bit for each object layer. This is the layer that picks the camera, not the
    // sorting layer.
    camera.layers = {1 << 1};
    auto& second = NewObject("second").Add<Camera>();
    second.layers = {1 << 2};
    // The lower order paints first, so b comes before a although its camera was made later.
    second.order = -1;
    EXPECT_EQ(Paint(), "ba");
    EXPECT_EQ(Camera::Main(), &second);
    second.object->SetActive(false);
    EXPECT_EQ(Paint(), "a");
}

TEST_F(DrawingTest, ScreenAndWorldPointsAgree)
{
    camera.object->SetPosition({3, 4});
    // The camera gets the upper half of the screen. Its centre is then at three quarters of the
    // height, and the top edge lies 10 units above the camera, at 4 + 10 = 14.
    camera.viewport = {{0, 0.5f}, {1, 1}};
    const Vec2 size = Screen::Size();
    EXPECT_EQ(camera.ScreenToWorld(size * Vec2{0.5f, 0.75f}), (Vec2{3, 4}));
    EXPECT_EQ(camera.ScreenToWorld({size.x / 2, size.y}), (Vec2{3, 14}));
    const Vec2 there = camera.WorldToScreen({5, -2});
    EXPECT_NEAR(Distance(camera.ScreenToWorld(there), {5, -2}), 0, 1e-4f);
}

TEST_F(DrawingTest, BatchesKeepTheOrder)
{
    const SpriteRef circle = Sprites::Find("Circle"), ring = Sprites::Find("Ring");
    const Texture own(8, 8);
    const std::array<Vertex, 3> corners{{{{0, 0}, {}, {}}, {{9, 0}, {}, {}}, {{0, 9}, {}, {}}}};
    const std::array indices{0, 1, 2};
    const Rect area{{0, 0}, {100, 100}};

    painter.Begin({200, 200});
    painter.Quad(circle, area);
    painter.Quad({}, area); // plain colour comes from the same page
    painter.Quad(ring, area);
    painter.Triangles(&own, Blend::Normal, corners, indices);
    painter.Quad(circle, area);
    painter.Quad(circle, area, {}, {.blend = Blend::Add});
    painter.Quad(circle, {{300, 0}, {400, 100}}); // outside
    painter.PushColor({1, 1, 1, 0});
    painter.Quad(circle, area);
    painter.PopColor();

    std::vector<int> counts;
    for (const Painter::Batch& batch : painter.Batches())
        counts.push_back(batch.indexCount);
    // A quad has 6 indices. The first three share a page and join to 18, the triangle with its own
    // texture has 3. The next circle can't go back into the first batch without passing under the
    // triangle, and the last one needs another blend. The quad outside and the one with alpha 0
    // add nothing.
    EXPECT_EQ(counts, (std::vector{18, 3, 6, 6}));
}

TEST_F(DrawingTest, WhatAColourHidesWhollyIsForgotten)
{
    const Rect window{{0, 0}, {200, 200}}, most{{0, 0}, {200, 199}};
    // Gives the number of points left after a second quad is laid over a circle, 4 for each quad
    // that is kept.
    const auto pointsAfter = [&](const Rect& area, Color color) {
        painter.Begin(window.max);
        painter.Quad(Sprites::Find("Circle"), most);
        painter.Quad({}, area, {}, {.color = color});
        return painter.Points().size();
    };
    // Only an opaque quad over the whole window lets the painter drop what came before. An alpha
    // of 0.9 lets the circle shine through, and a height of 199 leaves one row open.
    EXPECT_EQ(pointsAfter(window, {1, 0, 0, 1}), 4);
    EXPECT_EQ(pointsAfter(window, {1, 0, 0, 0.9f}), 8);
    EXPECT_EQ(pointsAfter(most, {1, 0, 0, 1}), 8);
}

TEST_F(DrawingTest, AGroupFadesAllBelow)
{
    Object& effect = NewObject("effect");
    effect.Add<Group>().alpha = 0.5f;
    NewObject("part", &effect).Add<Sprite>().sprite = Sprites::Find("Circle");
    Paint();
    ASSERT_FALSE(painter.Points().empty());
    // 0.5 * 255 is 127.5, rounded up. The alpha sits on the parent, the sprite on its child.
    EXPECT_EQ(painter.Points()[0].a, 128);
}

TEST_F(DrawingTest, LinesNeedTwoPoints)
{
    auto& line = NewObject("line").Add<Line>();
    Paint();
    EXPECT_TRUE(painter.Batches().empty());
    line.SetPoint(0, {0, 0});
    Paint();
    EXPECT_TRUE(painter.Batches().empty());
    line.SetPoint(1, {1, 1});
    Paint();
    EXPECT_EQ(painter.Batches().size(), 1u);
}

TEST_F(DrawingTest, ATrailFollowsAndFades)
{
    auto& trail = NewObject("trail").Add<Trail>();
    // Moves a little, lets one frame pass and tells whether the trail drew something.
    const auto move = [&] {
        trail.object->SetPosition(trail.object->Position() + Vec2{0.1f, 0});
        Loop::Step();
        Paint();
        return !painter.Batches().empty();
    };
    // The result is not asked for, as a trail has nothing to show until it has moved on from its
    // first point. The same holds after Clear.
    move();
    EXPECT_TRUE(move());
    trail.Clear();
    EXPECT_FALSE(move());
    move();
    for (int frame = 0; frame < 30; ++frame)
        Loop::Step();
    Paint();
    EXPECT_TRUE(painter.Batches().empty());
}

TEST_F(DrawingTest, UnknownSpritesAreFoundByTheCheck)
{
    EXPECT_FALSE(Sprites::Find("Nothing"));
    EXPECT_TRUE(Sprites::Find("Basic", "Circle"));
    EXPECT_EQ(Sprites::Find("Basic/Circle"), Sprites::Find("Circle"));
    EXPECT_EQ(Sprites::Find("Slime").Size(), (Vec2{120, 100}));

    // The check can only judge the sprite attribute once the component's type is known.
    Types::Add<Sprite>();
    Templates::Define("Figure", R"(<Object><Sprite sprite="Circel"/></Object>)");
    const std::vector<Problem> problems = Templates::Check("Figure");
    ASSERT_EQ(problems.size(), 1u);
    EXPECT_NE(problems[0].text.find("there is no sprite Circel"), std::string::npos);
    // A wrong name leaves the sprite empty but the object is still made.
    EXPECT_FALSE(Instantiate("Figure")->Get<Sprite>()->sprite);
}

TEST_F(DrawingTest, FiguresInTheUiKeepTheirOrderAndStandStill)
{
    Types::Add<Mark, Body>();
    Templates::Define("Fighter", R"(<Object><Body/>
        <Object name="b"><Mark order="1"/></Object><Object name="a"><Mark/></Object></Object>)");
    auto& view = NewObject("view").Add<FigureView>();
    view.Show("Fighter");
    const Ref<Object> figure = view.Show("Fighter"); // takes the place of the first
    EXPECT_FALSE(figure->Get<Body>()->Simulated());
    // If the first figure were still there, its marks would add letters. The order 1 puts b after
    // a although it stands first in the template.
    EXPECT_EQ(Paint(), "ab");
}

// ---- Pixels. The driver keeps some memory for the rest of the process.

class PictureTest : public DrawingTest
{
protected:
    static constexpr int kSide = 200; // 10 pixels a unit

    void SetUp() override
    {
        // Keeps the leak checker from reporting what is allocated in this scope, until the
        // disabler is destroyed.
        const __lsan::ScopedDisabler driver;
        ASSERT_TRUE(Screen::Open(kSide, kSide, false));
    }
    void TearDown() override { Screen::Close(); }

    static Sprite& AddSprite(const char* name, Vec2 position, float scale = 1)
    {
        Object& object = NewObject(name);
        object.SetPosition(position);
        object.SetLocalScale(scale);
        auto& sprite = object.Add<Sprite>();
        sprite.sprite = Sprites::Find(name);
        return sprite;
    }
    // Saves the current scene to a file named after the process and loads it into picture. Tests
    // need no Screen::Draw before it.
    void Take()
    {
        const __lsan::ScopedDisabler driver;
        const std::filesystem::path file =
            std::filesystem::path(testing::TempDir()) / ("drawing-test-" + std::to_string(getpid()) + ".png");
        ASSERT_TRUE(Screen::SavePicture(file));
        picture = ReadPicture(file, 0, 0);
        std::filesystem::remove(file);
    }
    // The colour at a place of the world.
    uint32_t At(Vec2 position) const
    {
        // Pixel rows count downwards while the world's y goes up, hence the minus: {-5, 5} is
        // pixel 50, 50. The mask drops the alpha byte and leaves red, green and blue.
        return picture.At(Round(kSide / 2 + position.x * 10), Round(kSide / 2 - position.y * 10)) & 0xFFFFFF;
    }

    Pixels picture;
};

// Fills the view with a picture, faintly darker in one corner so that no renderer takes it for a plain copy.
class Sheet final : public Component, public Drawable
{
public:
    Picture picture;

    void Draw(Painter& painter) override
    {
        const Rect& uv = picture.uv;
        // From the bottom left clockwise. The first corner gets uv.min, so a picture stands
        // upright when min holds the larger v, as in {{0, 1}, {1, 0}}.
        const std::array corners{Vertex{{-10, -10}, uv.min, {}}, Vertex{{-10, 10}, {uv.min.x, uv.max.y}, {}},
                                 Vertex{{10, 10}, uv.max, {}}, Vertex{{10, -10}, {uv.max.x, uv.min.y}, {0.98f, 1, 1}}};
        painter.Triangles(picture.texture, Blend::Normal, corners, std::array{0, 1, 2, 0, 2, 3});
    }
};

TEST_F(PictureTest, ASmallPictureFillsALargeWindow)
{
    constexpr int kLarge = 1200;
    {
        const __lsan::ScopedDisabler driver;
        // Must be set before the window opens and is taken back right after, so that later tests
        // get their usual driver.
        setenv("SDL_RENDER_DRIVER", "software", 1); // as on a machine without a graphics card
        ASSERT_TRUE(Screen::Open(kLarge, kLarge, false));
        unsetenv("SDL_RENDER_DRIVER");
    }
    Pixels green(1100, 2000);
    std::ranges::fill(green.data, 0xFF00FF00);
    const Texture page(green);
    auto& sheet = NewObject("sheet").Add<Sheet>();
    // A piece of 55 by 100 pixels is stretched over 1200 by 1200. Green has no red in it, so the
    // sheet's darker corner doesn't change the expected colour.
    sheet.picture = {&page, {{0.4f, 0.95f}, {0.45f, 0.9f}}};
    Take();
    // Reads pixels directly, because At counts with a side of 200.
    for (const int x : {5, kLarge / 3, kLarge - 5})
        for (const int y : {5, kLarge / 2, kLarge - 5})
            EXPECT_EQ(picture.At(x, y) & 0xFFFFFF, 0x00FF00u) << x << ", " << y;
}

TEST_F(PictureTest, SpritesStandWhereTheyShould)
{
    camera.background = {0, 0, 1, 1};
    AddSprite("Circle", {-5, 5}, 4).color = {1, 0, 0};
    auto& bar = AddSprite("Square", {2, -5});
    // The pivot is the middle of the left edge, so the bar reaches from x = 2 to x = 8. The points
    // below lie just inside both ends and just outside the left one.
    bar.pivot = {0, 0.5f};
    bar.object->SetLocalScale({6, 1});
    AddSprite("Circle", {5, 5}, 2).material = Material::Outline2;
    AddSprite("Slime", {-5, -5}, 3).material = Material::Flash;
    Take();
    EXPECT_EQ(At({-5, 5}), 0xFF0000u);
    // 1.7 off on both axes is about 2.4 units from the centre, more than the circle's radius.
    EXPECT_EQ(At({-6.7f, 6.7f}), 0x0000FFu); // beside the round edge
    EXPECT_EQ(At({2.2f, -5}), 0xFFFFFFu);
    EXPECT_EQ(At({7.8f, -5}), 0xFFFFFFu);
    EXPECT_EQ(At({1.8f, -5}), 0x0000FFu);
    EXPECT_EQ(At({-5, -5}), 0xFFFFFFu);
}

TEST_F(PictureTest, WhatStandsStillIsSeenBehindWhatMoves)
{
    constexpr int kFrames = 40; // enough for the ground to be kept
    Sprite& ground = AddSprite("Square", {0, 0}, 20);
    ground.color = {0, 1, 0};
    Object& walker = *AddSprite("Square", {-5, 0}, 2).object;
    for (int i = 0; i < kFrames; ++i) {
        const __lsan::ScopedDisabler driver;
        // Ends at -5 + 0.25 * 39 = 4.75, so the place where it began must show the ground again.
        walker.SetPosition({-5 + 0.25f * static_cast<float>(i), 0});
        Screen::Draw();
    }
    Take();
    EXPECT_EQ(At(walker.Position()), 0xFFFFFFu);
    EXPECT_EQ(At({-5, 0}), 0x00FF00u);
    // A kept ground must not outlive a change of its colour.
    ground.color = {1, 0, 0};
    Take();
    EXPECT_EQ(At(walker.Position()), 0xFFFFFFu);
    EXPECT_EQ(At({-5, 0}), 0xFF0000u);
}

TEST_F(PictureTest, WhatTheDeviceRefusesIsMissingOnlyThen)
{
    constexpr int kFrames = 40; // enough for the ground to be kept
    int lines = 0;
    Log::SetHook([&lines](Log::Kind, const std::string&) { ++lines; });
    AddSprite("Square", {0, 0}, 20);
    auto& sheet = NewObject("sheet").Add<Sheet>();
    for (int i = 0; i < kFrames; ++i) {
        const __lsan::ScopedDisabler driver;
        // The right edge differs in each frame, so no frame counts as unchanged and the refused
        // drawing is tried again and again. Still one complaint has to be enough.
        sheet.picture = {Pages::White().texture, {{0, 1}, {2.0f + static_cast<float>(i), 0}}}; // beyond the page
        Screen::Draw();
    }
    // The hook holds a reference to the local counter and has to go before the test ends.
    Log::SetHook(nullptr);
    EXPECT_EQ(lines, 1);
    sheet.object->SetActive(false);
    Take();
    EXPECT_EQ(At({0, 0}), 0xFFFFFFu);
}

TEST_F(PictureTest, ATurnedSpeckTakesNothingElseWithIt)
{
    AddSprite("Square", {0, 0}, 4);
    // 0.05 units are half a pixel, and the turn keeps it from being a plain upright rectangle.
    AddSprite("Square", {5, 5}, 0.05f).object->SetLocalRotation(30);
    Take();
    EXPECT_EQ(At({0, 0}), 0xFFFFFFu);
}

TEST_F(PictureTest, ClipsCutAndNest)
{
    Drawing::AddOverlay(0, [](Painter& overlay) {
        const float unit = Screen::Size().y / 20;
        const auto area = [unit](float left, float bottom, float right, float top) {
            return Rect{Vec2{left, bottom} * unit, Vec2{right, top} * unit};
        };
        // The test doesn't take its overlay out again, so the overlay draws only under a main
        // camera of this name.
        if (!Camera::Main() || Camera::Main()->object->name != "clips")
            return;
        overlay.PushClip(area(0, 0, 10, 20));
        // Clips intersect: 0 to 10 and 5 to 15 leave 5 to 10 across. Overlay units start at the
        // bottom left, 10 less in the world, so -2 is inside, 2 is cut by the outer clip and -7 by
        // the inner one.
        overlay.PushClip(area(5, 5, 15, 15));
        overlay.Quad({}, area(0, 0, 20, 20));
        overlay.PopClip();
        overlay.PopClip();
        overlay.Quad({}, area(18, 18, 20, 20), {}, {.color = {0, 1, 0}});
    });
    camera.object->name = "clips";
    Take();
    EXPECT_EQ(At({-2, 0}), 0xFFFFFFu);
    EXPECT_EQ(At({2, 0}), 0u);
    EXPECT_EQ(At({-7, 0}), 0u);
    EXPECT_EQ(At({9, 9}), 0x00FF00u);
}

TEST_F(PictureTest, ASmallerResolutionFillsTheWindow)
{
    const float unit = Screen::PixelsPerUnit();
    Screen::SetResolution(kSide / 2);
    EXPECT_EQ(Screen::Pixels(), (Vec2{kSide / 2, kSide / 2}));
    EXPECT_FLOAT_EQ(Screen::PixelsPerUnit(), unit / 2);
    // Window points count down from the top, screen points up from the bottom, so the window's top
    // right corner is the far end of the screen.
    const Vec2 corner = Screen::FromWindow({kSide, 0});
    EXPECT_NEAR(Distance(corner, Screen::Size()), 0, 1e-2f);
    AddSprite("Square", {5, 5}, 2);
    Take();
    ASSERT_EQ(picture.width, kSide / 2);
    // At 5 pixels a unit the square's centre is at 50 + 25 and 50 - 25. At would look in the wrong
    // place here.
    EXPECT_EQ(picture.At(75, 25) & 0xFFFFFF, 0xFFFFFFu);
    EXPECT_EQ(picture.At(25, 25) & 0xFFFFFF, 0u);
}

TEST_F(PictureTest, ASmallerPictureHasTheWindowsShape)
{
    const __lsan::ScopedDisabler driver;
    ASSERT_TRUE(Screen::Open(kSide * 2, kSide, false));
    Screen::SetResolution(kSide / 2);
    // The window is twice as wide as high, so a height of 100 gives a width of 200.
    EXPECT_EQ(Screen::Pixels(), (Vec2{kSide, kSide / 2}));
    Screen::SetResolution(kSide * 2); // more than there are
    EXPECT_EQ(Screen::Pixels(), (Vec2{kSide * 2, kSide}));
}

TEST_F(PictureTest, OnlyWhatIsNewIsDrawn)
{
    const __lsan::ScopedDisabler driver;
    // Draw tells whether it had something new to show. Asking twice also catches a change that
    // would only show up one frame late.
    const auto isIdle = [] { return !Screen::Draw() && !Screen::Draw(); };
    Sprite& sprite = AddSprite("Circle", {0, 0});
    EXPECT_TRUE(Screen::Draw());
    EXPECT_TRUE(isIdle());
    sprite.color.r = 0.5f;
    EXPECT_TRUE(Screen::Draw());
    EXPECT_TRUE(isIdle());
    Take(); // a picture of the screen doesn't change it
    EXPECT_TRUE(isIdle());

    Texture texture(Pixels(8, 8));
    auto& sheet = NewObject("sheet").Add<Sheet>();
    sheet.picture = {&texture, {{0, 1}, {1, 0}}};
    EXPECT_TRUE(Screen::Draw());
    EXPECT_TRUE(isIdle());
    // The scene itself stays the same here; new pixels in a texture that is in use must be enough
    // for a new frame.
    texture.Write(0, 0, Pixels(4, 4));
    EXPECT_TRUE(Screen::Draw());
    EXPECT_TRUE(isIdle());

    Screen::SetResolution(kSide / 2);
    EXPECT_TRUE(Screen::Draw());
    EXPECT_TRUE(isIdle());
}

} // namespace
