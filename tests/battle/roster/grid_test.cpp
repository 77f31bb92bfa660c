/*
 * Checks where fighters may stand on a small field of tiles, and how dragging, the preview and
 * path finding respect it. The Grid fixture lays the tiles first and then lets TileManager collect
 * them. A fighter stands on a corner shared by four tiles, so one closed tile spoils up to four
 * corners. The drag test follows a card from press to release, with DragListener noting each start
 * and end. The path finder is tested alone on plain number grids.
 */
#include "battle/battlefield.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/roster/tile_path_finder.h"
#include "battle/roster/tower_preview.h"
#include "engine/physics/collider.h"
#include "engine/player.h"

namespace {

class Grid : public Battlefield
{
protected:
    // Lays four columns and two rows, with middles from -1.5 to 1.5 across and at -0.5 and 0.5 up.
    // That leaves three inner corners: -1, 0 and 1 on the line y = 0.
    Grid()
    {
        for (int x = -2; x < 2; ++x)
            for (int y = -1; y < 1; ++y)
                Lay(x, y);
        grid.SettingTiles();
        MapManager::Prepare();
    }
    void Lay(int x, int y)
    {
        const Vec2 middle{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
        Instantiate("Tile_Walk", grid.object, {.position = middle});
    }
    static void PutObstacle(Vec2 point)
    {
        Object& obstacle = NewObject("obstacle");
        obstacle.SetLayer(Layers::Find("NavObstacle"));
        obstacle.SetPosition(point);
        obstacle.Add<Collider>().SetSize({0.5f, 0.5f});
    }

    TileManager& grid = NewObject("grid").Add<TileManager>();
};

struct DragListener : Component
{
    std::vector<bool> heard;
    void UnitDrag(bool begins) { heard.push_back(begins); }
    void OnCreated() override { EventManager::Add_Event(UEventType::UnitDrag, this, &DragListener::UnitDrag); }
};

} // namespace

TEST_F(Grid, UnitsStandOnCornersOfFourFreeTiles)
{
    EXPECT_EQ(grid.GetBuildAblePositions(), (std::vector<Vec2>{{-1, 0}, {0, 0}, {1, 0}}));
    PutObstacle({1.5f, 0.5f});
    // The obstacle closes the upper right tile, which the corner at 1 needs.
    EXPECT_EQ(grid.GetBuildAblePositions(), (std::vector<Vec2>{{-1, 0}, {0, 0}}));

    Unit& unit = Place(201, A, {-1, 0});
    unit.SetUnitDragger();
    EXPECT_TRUE(grid.GetBuildAblePositions().empty()) << "it covers a tile of each corner that was left";
    const TileManager::Place place = TileManager::IsAbleToBuildTower({-0.5f, 0.5f});
    EXPECT_FALSE(place.isFree);
    ASSERT_NE(place.collider, nullptr);
    EXPECT_EQ(place.collider->object->GetAbove<Unit>(), &unit);
    EXPECT_TRUE(TileManager::IsAbleToBuildTower_Strategy({-0.5f, 0.5f}));
    // Of 8 tiles the unit covers 4 and the obstacle 1, so 3 are left.
    EXPECT_EQ(TileManager::GetEmptyTiles().size(), 3u);
}

TEST_F(Grid, AClosedTileRefusesTheWholeFighter)
{
    const Ref<Object> shown = Instantiate("UnitDragger");
    auto& preview = *shown->GetBelow<TowerPreview>();
    shown->SetLayer(Layers::Find("Default"));
    EXPECT_TRUE(preview.CheckRoute({}));
    EXPECT_EQ(preview.GetOverlapPositions().size(), 4u);
    TileManager::GetClosestTile({0.5f, 0.5f})->CannotBuild = true;
    EXPECT_FALSE(preview.CheckRoute({}));
    // Tiles of the preview that lie over free ground turn as well, since the answer holds for the
    // fighter as a whole.
    for (const TowerPreviewTile* tile : shown->AllBelow<TowerPreviewTile>())
        EXPECT_EQ(tile->GetState(), TowerPreviewTile::State::CannotBuild);
    // The field ends at x = 2, so the right half would need tiles around 2.5.
    shown->SetPosition({2, 0});
    EXPECT_FALSE(preview.CheckRoute({2, 0})) << "half of it stands beside the grid";
    EXPECT_FALSE(preview.IsOnTile());
}

TEST_F(Grid, DraggedCardsLandOnTheNearestFreeCorner)
{
    auto& listener = NewObject("ear").Add<DragListener>();
    UnitManager::AddMyUnitCard(static_cast<UnitType>(202));
    const auto card = UnitManager::GetMyCards().front();
    BattleEntity& unit = *UnitManager::GetUnit(A, card->l_id[0]);
    unit.SetUnitDragger();
    Player::Press({540, 960});
    UnitDragger::BeginDrag(unit);
    EXPECT_TRUE(unit.IsLock());
    Player::Move({545, 960});
    Player::Release({545, 960});
    EXPECT_TRUE(card->onStage);
    EXPECT_FALSE(unit.GetUnitDragger()->isDragging);
    EXPECT_EQ(unit.GetPos(), (Vec2{0, 0})) << "two above the finger there are no tiles";
    EXPECT_EQ(listener.heard, (std::vector{true, false}));

    UnitDragger::BeginDrag(unit);
    // Taking the card away in mid-drag must end the drag and tell the listeners, or they would
    // wait for an end that never comes.
    UnitManager::RemoveMyUnitCard(card); // merged away
    EXPECT_FALSE(unit.GetUnitDragger()->isDragging);
    EXPECT_EQ(listener.heard, (std::vector{true, false, true, false}));
}

TEST(TilePathFinder, FindsWaysRoundCorners)
{
    // Ones are walls, and positions are given as row, then column. From the top left the way to
    // the top right leads down and through the bottom row.
    const TilePathFinder maze({{0, 1, 0}, {0, 1, 0}, {0, 0, 0}});
    EXPECT_TRUE(maze.CanReachEnd(0, 0));
    EXPECT_TRUE(maze.CanReachEnd(0, 0, 0, 2));
    EXPECT_FALSE(maze.CanReachEnd(0, 1));
    EXPECT_FALSE(maze.CanReachEnd(0, 0, 0, 1));
    // The free cells touch only at a corner, which is no way through.
    EXPECT_FALSE(TilePathFinder(TilePathFinder::Grid{{0, 1}, {1, 0}}).CanReachEnd(0, 0));
    EXPECT_TRUE(TilePathFinder(TilePathFinder::Grid{{0}}).CanReachEnd(0, 0));
}
