/*
 * Checks path finding over built ground, searches for the nearest walkable point, and tile lookup.
 * A test lays out a room from rectangles, adds walls or obstacles and calls Build; the static
 * Navigation functions then answer from ground that keeps the walker's radius away from edges and
 * walls. Walls have to stand before Build, while obstacles are switched, moved and destroyed
 * afterwards without another one. The ground is shared by all tests, so each of them ends with a
 * reset.
 */
#include "engine/navigation/nav_obstacle.h"
#include "engine/navigation/nav_surface.h"
#include "engine/navigation/navigation.h"
#include "engine/navigation/tile_map.h"
#include "engine/physics/physics.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

namespace {

constexpr float kRadius = 0.4f;
constexpr float kCellError = 0.2f; // the mesh follows a grid

class NavigationTest : public testing::Test
{
protected:
    void TearDown() override { Loop::Reset(); }

    static NavSurface& Room(std::vector<Rect> areas)
    {
        auto& surface = NewObject("room").Add<NavSurface>();
        surface.areas = std::move(areas);
        // Has to name the layer that Wall gives its objects, or they would not cut the ground.
        surface.obstacles = {Layers::Mask("Tile_Wall")};
        surface.walkerRadius = kRadius;
        return surface;
    }
    static Object& Wall(NavSurface& room, Vec2 position, Vec2 size)
    {
        Object& wall = NewObject("wall", room.object);
        wall.SetLayer(Layers::Find("Tile_Wall"));
        wall.SetPosition(position);
        wall.Add<Collider>().SetSize(size);
        return wall;
    }
    static float Length(const NavPath& path)
    {
        // A path of one corner, or of none, has length 0.
        float length = 0;
        for (size_t i = 1; i < path.corners.size(); ++i)
            length += Distance(path.corners[i - 1], path.corners[i]);
        return length;
    }
};

TEST_F(NavigationTest, PathsRoundWallsAtTheWalkersRadius)
{
    NavPath path;
    EXPECT_FALSE(Navigation::FindPath({}, {1, 0}, path)); // no ground yet
    NavSurface& room = Room({{{-10, -10}, {10, 10}}});
    Wall(room, {0, -3}, {1, 14}); // up to y 4
    room.Build();
    ASSERT_TRUE(Navigation::FindPath({-3, 0}, {3, 0}, path));
    EXPECT_TRUE(path.complete);
    EXPECT_EQ(path.corners.front(), (Vec2{-3, 0}));
    EXPECT_EQ(path.corners.back(), (Vec2{3, 0}));
    // Two slanted legs and the way over the top: each leg is about 4.88 long, the top 1 + 0.8,
    // together about 11.55.
    const float around = 2 * Distance({-3, 0}, {-0.5f - kRadius, 4 + kRadius}) + 1 + 2 * kRadius;
    EXPECT_NEAR(Length(path), around, 0.4f);
    // Corners may be off by one grid cell, so the circle has a radius of 0.4 - 0.2 = 0.2.
    for (Vec2 corner : path.corners)
        for (const Collider* near : Physics::InCircle(corner, kRadius - kCellError))
            ADD_FAILURE() << near->object->name << " is too near to " << corner.x << ", " << corner.y;

    ASSERT_TRUE(Navigation::FindPath({2, 2}, {2, 2}, path));
    EXPECT_EQ(path.corners, std::vector{(Vec2{2, 2})});
    // Pushed against the wall, a walker is a little off the ground; one inside it is lost.
    ASSERT_TRUE(Navigation::FindPath({0.7f, 0}, {3, 0}, path));
    // Ground begins at 0.5 + 0.4 = 0.9, so the start at 0.7 is shifted by 0.2.
    EXPECT_NEAR(path.corners.front().x, 0.5f + kRadius, kCellError);
    EXPECT_FALSE(Navigation::FindPath({0, -3}, {30, 0}, path));
    EXPECT_FALSE(path.corners.empty()); // kept
}

TEST_F(NavigationTest, NearestPointsLieOnTheGround)
{
    Room({{{0, 0}, {20, 10}}, {{20, 4}, {30, 6}}}).Build(); // a hall and a corridor
    EXPECT_TRUE(Navigation::Nearest({25, 5}, 0.1f));
    // The corridor's ground ends at 6 - 0.4 = 5.6, which is 1.4 away. From y 9 it is 3.4 away,
    // within the 5 allowed below.
    EXPECT_FALSE(Navigation::Nearest({25, 7}, 0.75f));
    const auto rescue = Navigation::Nearest({25, 9}, 5);
    ASSERT_TRUE(rescue);
    EXPECT_NEAR(rescue->x, 25, 1e-3f);
    EXPECT_NEAR(rescue->y, 6 - kRadius, kCellError);
    EXPECT_FALSE(Navigation::Nearest({10, 20}, 5));
}

TEST_F(NavigationTest, AnIslandGivesAPartialPath)
{
    Room({{{0, 0}, {10, 10}}, {{15, 0}, {25, 10}}}).Build();
    NavPath path;
    // A goal across the gap still counts as found; the path then stops at the edge of the hall,
    // near x 9.6, and complete tells the difference.
    ASSERT_TRUE(Navigation::FindPath({2, 5}, {20, 5}, path));
    EXPECT_FALSE(path.complete);
    EXPECT_NEAR(path.corners.back().x, 10 - kRadius, kCellError);
}

TEST_F(NavigationTest, ABarrelClosesItsPlaceWhileItStands)
{
    NavSurface& room = Room({{{0, 0}, {20, 2}}}); // a corridor, too narrow to pass a barrel
    Object& barrel = NewObject("barrel", room.object);
    barrel.SetPosition({5, 1});
    barrel.Add<NavObstacle>();
    room.Build();
    NavPath path;
    // FindPath also returns true for a partial path, so complete has to be asked as well.
    const auto reaches = [&path](Vec2 from, Vec2 to) { return Navigation::FindPath(from, to, path) && path.complete; };
    EXPECT_FALSE(reaches({2, 1}, {8, 1}));
    // Switching the obstacle counts at the next question, with neither Build nor a step between.
    barrel.SetActive(false); // broken
    EXPECT_TRUE(reaches({2, 1}, {8, 1}));
    barrel.SetPosition({10, 1}); // used again
    barrel.SetActive(true);
    EXPECT_TRUE(reaches({2, 1}, {8, 1}));
    EXPECT_FALSE(reaches({8, 1}, {12, 1}));
    // Moved while it stands, unlike before, so a step is run before asking.
    barrel.SetPosition({15, 1});
    Loop::Step();
    EXPECT_TRUE(reaches({8, 1}, {12, 1}));
    Object& second = *Instantiate(barrel).Get();
    Destroy(&barrel);
    EXPECT_FALSE(reaches({12, 1}, {18, 1})); // the other one stands there, too
    Destroy(&second);
    EXPECT_TRUE(reaches({12, 1}, {18, 1}));
}

TEST_F(NavigationTest, BetweenTwoRoomsNothingIsFound)
{
    NavSurface& first = Room({{{0, 0}, {10, 10}}});
    first.Build();
    NavPath path;
    EXPECT_TRUE(Navigation::FindPath({2, 5}, {8, 5}, path));
    Destroy(first.object);
    EXPECT_FALSE(Navigation::FindPath({2, 5}, {8, 5}, path));
    EXPECT_FALSE(Navigation::Nearest({2, 5}, 5));
    Room({{{100, 0}, {110, 10}}}).Build();
    EXPECT_TRUE(Navigation::FindPath({102, 5}, {108, 5}, path));
}

TEST_F(NavigationTest, TileMapsTellWhereTilesAre)
{
    auto& map = NewObject("tiles").Add<TileMap>();
    // The first string is the top row and corner is the lower left cell: the lone tile of "#." is
    // at x -2, y 4.
    map.rows = {"#.", ".##"};
    map.corner = {-2, 3};
    std::vector<Vec2> tiles;
    for (int y = map.Bottom(); y < map.Top(); ++y)
        for (int x = map.Left(); x < map.Right(); ++x)
            if (map.HasTile(x, y))
                tiles.push_back(TileMap::Center(x, y));
    EXPECT_EQ(tiles, (std::vector<Vec2>{{-0.5f, 3.5f}, {0.5f, 3.5f}, {-1.5f, 4.5f}}));
    // One cell beyond each side, and {0, 4}, which lies past the end of the shorter row.
    for (const auto& [x, y] : {std::pair(-3, 3), {1, 3}, {0, 4}, {-2, 2}, {-2, 5}})
        EXPECT_FALSE(map.HasTile(x, y)) << x << " " << y;
}

} // namespace
