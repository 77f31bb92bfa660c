/*
 * Starts normal stages with the real game assets and moves time on by hand with Loop::Step. A test
 * calls Begin, which stores the loadout, creates the managers and gives back the running map; the
 * test then asks that map, the navigation and the static managers, or sends events as the game
 * would. The engine, the loadout and AssetManager are shared by the whole process, so the fixture
 * resets the loop and takes its flag back after each test.
 */
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/account/account.h"
#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/navigation/navigation.h"
#include "engine/time/loop.h"
#include "field/camera/main_camera.h"
#include "field/ground/pool_manager.h"
#include "field/records/unsent_results.h"
#include "paths.h"
#include "rules/maps/map_helper.h"

#include <gtest/gtest.h>

namespace {

class NormalStage : public testing::Test
{
protected:
    NormalStage()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        AtStart::RunAll();
        // The flag sits in a singleton and would stay set for later tests in the same process, so
        // the destructor clears it again.
        AssetManager::Get().noBuff = true;
    }
    ~NormalStage() override
    {
        Loop::Reset();
        AssetManager::Get().noBuff = false;
    }

    static Map& Begin(int mapId)
    {
        OutGameData loadout;
        loadout.mapId = mapId;
        loadout._hero.t = UnitType::Hero_101;
        // The map id reaches the map only by way of this loadout, so it has to be stored before
        // MapManager is created and stepped.
        GameManager::SetOutData(loadout);
        NewObject("things").Add<PoolManager>();
        NewObject("map").Add<MapManager>();
        // The map comes up during these steps; the line after the loop dereferences it and needs
        // it to be there.
        for (int i = 0; i < 6; ++i)
            Loop::Step();
        return *MapManager::GetMap();
    }
};

} // namespace

TEST_F(NormalStage, NoFieldLocksAnybodyOut)
{
    for (int stage = 1; stage <= 20; ++stage) {
        const int mapId = MapHelper::GetMapID(MapType::Normal, stage);
        Map& map = Begin(mapId);
        const auto layout = AssetManager::LoadMapData(MapHelper::GetData(mapId).MapData);
        // A wall must have cut its place out of the walkable ground: nothing to stand on may be
        // found within 0.3 of its position.
        for (const auto& wall : layout->l_walls)
            EXPECT_FALSE(Navigation::Nearest(wall.GetPos(), 0.3f)) << "stage " << stage;

        int sides[4] = {};
        NavPath path;
        for (int i = 0; i < 200; ++i) {
            const Vec2 entry = map.GetSummonPosition();
            EXPECT_TRUE(map.IsInMap(entry));
            const float x = std::abs(entry.x), y = std::abs(entry.y);
            // Sorts an entry by the edge it is nearest to in proportion: 0 left, 1 right, 2
            // bottom, 3 top. For {6, -3}, 6 / 5.9 is more than 3 / 6.9, so x decides and gives 1;
            // for {2, -7}, y decides and gives 2.
            ++sides[x / 5.9f > y / 6.9f ? entry.x > 0 : 2 + (entry.y > 0)];
            // A path that stops short of the hero is not enough, so its complete flag is asked for
            // as well.
            EXPECT_TRUE(Navigation::FindPath(entry, map.GetHeroPosition(), path) && path.complete)
                << "stage " << stage << " from " << entry.x << ", " << entry.y;
            const Vec2 barrel = map.GetMapRandPositionWithOutNavObstacle();
            EXPECT_TRUE(Navigation::Nearest(barrel, 1)) << "stage " << stage << " at " << barrel.x << ", " << barrel.y;
        }
        // An even spread would give each side 50 of the 200 entries; the limit of 20 leaves room
        // for chance but still notices a side that is hardly used.
        for (const int side : sides)
            EXPECT_GT(side, 20);
        // The fixture is built once for all twenty stages, so the loop has to be reset here before
        // Begin creates the next set of managers.
        Loop::Reset();
    }
}

TEST_F(NormalStage, TheFinalBossDecides)
{
    const PlayerFiles files;
    Map& map = Begin(11);
    auto& boss = NewObject("boss").Add<BattleEntity>();
    boss.unitType = MapHelper::GetData(11).GetMonFromKey("Boss");
    EventManager::Invoke_Event(UEventType::UnitReturned, &boss);
    EXPECT_FALSE(map._isGameEnd()); // not in the first wave

    WaveManager::instance->GoToWave(WaveManager::finalWave);
    // In the final wave the kind of unit still matters: this monster's return leaves the game
    // open, and the same event with the boss ends it.
    auto& monster = NewObject("monster").Add<BattleEntity>();
    monster.unitType = MapHelper::GetData(11).GetMonFromKey("A");
    EventManager::Invoke_Event(UEventType::UnitReturned, &monster);
    EXPECT_FALSE(map._isGameEnd());
    EventManager::Invoke_Event(UEventType::UnitReturned, &boss);
    EXPECT_TRUE(map._isGameEnd());
    EXPECT_TRUE(WaveManager::_stopSummoning());
    Orvane::Account.emplace().UserId = "anna";
    NewObject("battle").Add<GameManager>().OnQuit(); // only the end was missing
    // With no stored result value_or supplies a default one, so that an empty optional is never
    // read.
    EXPECT_TRUE(UnsentResults::Oldest().value_or(GameResult()).clear);
    Orvane::Account.reset();
    // The state changes between the 90th and the 92nd step after the win, about a second and a
    // half at sixty steps a second.
    for (int i = 0; i < 89; ++i)
        Loop::Step();
    EXPECT_EQ(GameManager::Indata().state, GameState::Battle);
    for (int i = 0; i < 3; ++i)
        Loop::Step();
    EXPECT_EQ(GameManager::Indata().state, GameState::GameEnd);
}

TEST_F(NormalStage, EnemiesAreAsStrongAsTheRowAndTheModeSay)
{
    Map& map = Begin(15);
    const MapHelper::Data& row = MapHelper::GetData(15);
    map.SetHPUp(1.5f);
    // Health is the row's value times the factor of the mode, while attack must stay at the row's
    // value although a factor was set.
    EXPECT_FLOAT_EQ(MapManager::GetMapHpUp(), row.HP * 1.5f);
    EXPECT_FLOAT_EQ(MapManager::GetMapAttUp(), row.ATK);
}

TEST_F(NormalStage, ShowsNothingBeyondItsEdgesToADeadHerosPlayer)
{
    const Map& map = Begin(MapHelper::GetMapID(MapType::Normal, 1));
    const Ref<Object> view = Instantiate("DeathCam", nullptr, {.position = map.GetHeroPosition()});
    // The drag points almost straight down, and the 300 steps give the view time to reach the
    // lower edge.
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{0.1f, -1});
    for (int i = 0; i < 300; ++i)
        Loop::Step();
    EXPECT_LT(view->Position().y, map.GetHeroPosition().y - 3);
    // The factor draws the position slightly towards the origin, so a view exactly on the edge
    // still counts as inside: a y of -7 would be tested as -6.93.
    EXPECT_TRUE(map.IsInMap(view->Position() * 0.99f)) << view->Position().y; // the camera stops at the edge
}
