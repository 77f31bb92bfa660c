/*
 * Checks what ordinary monsters have in common: their strength, the timing of their strikes, their
 * shots, their fall and their choice of a goal. The tests place monsters near dummies or the
 * stunned hero, let time run and compare the hit points lost. With the fixture's map a default
 * monster has 2000 hit points and strikes for 30, which is where most of the expected numbers come
 * from.
 */
#include "battle/monsters/monster_field.h"
#include "core/events/event_manager.h"
#include "engine/animation/animator.h"
#include "rules/stats/stat_type.h"

namespace {

class Monsters : public MonsterField
{
};

class NexusMap final : public Map
{
public:
    std::optional<Vec2> GetNexusPos() const override { return Vec2{-8, 0}; }
    // Left empty, so nothing that the base class does on its first frame happens here.
    void OnFirstFrame() override {}
};

} // namespace

TEST_F(Monsters, AreAsStrongAsTheirSpawnTheMapAndThePlayersStatsSay)
{
    const auto hp = [](int type) { return PlaceMonster(type, {8, 8}).GetFullHp(); };
    EXPECT_FLOAT_EQ(hp(1001), 2000);
    EXPECT_FLOAT_EQ(PlaceMonster(1001, {8, 8}).GetAtt(), 30);

    Give(A, StatType::Monster_Hp_Down, {50});
    Give(A, StatType::Boss_Hp_Down, {120}); // no more than 90
    EXPECT_FLOAT_EQ(hp(1001), 1000);
    // Of 2000 a cut of 90 percent leaves 200. The 50 percent for monsters doesn't apply to a boss
    // as well, or 100 would be left.
    EXPECT_FLOAT_EQ(hp(353), 200);

    Give(A, StatType::Curse_Mon_Hp_Up, {1.5f}, 1);
    Give(A, StatType::Curse_Mon_Hp_Up, {2.5f}, 2);
    // The two curses are added, 1.5 + 2.5 = 4, and make 4000 of the 1000 left. Multiplied they
    // would give 3750.
    EXPECT_FLOAT_EQ(hp(1001), 4000);
}

TEST_F(Monsters, BeginWithAFullIntervalAndStrike)
{
    Tables::Change(Chart::Chart_Unit, 1001, {{"AttackSpeed", "2"}});
    Unit& victim = PlaceDummy({5, 0});
    PlaceMonster(1001, {5.5f, 0});
    Run(2.3f);
    // The interval is 2 seconds, yet nothing is lost after 2.3. By 3.1 exactly one strike has
    // landed.
    EXPECT_EQ(Lost(victim), 0);
    Run(0.8f);
    EXPECT_FLOAT_EQ(Lost(victim), 30);
}

TEST_F(Monsters, ShootAtSeveralAtOnceAndMissWhoeverDiedMeanwhile)
{
    Tables::Change(Chart::Chart_Unit, 1003, {{"MonProjectTileCnt", "3"}, {"AttackSpeed", "1"}, {"MoveSpeed", "0"}});
    std::vector<Unit*> victims;
    for (const float y : {-1.0f, 0.0f, 1.0f, 2.0f})
        victims.push_back(&PlaceDummy({7, y}));
    Monster& shooter = PlaceMonster(1003, {4, 0});
    const auto shots = [] { return ProjectTileManager::GetProjectTileCount(ProjectTileType::EfAtk_Mon_L_1); };
    for (int i = 0; i < 600 && shots() == 0; ++i)
        Loop::Step();
    ASSERT_EQ(shots(), 3);

    // Dies and returns as the same object while a shot is on its way to it. That shot was meant
    // for its former life and must not hurt the new one.
    Unit& reused = *victims[1];
    reused.Dead();
    ASSERT_EQ(&Place(201, A, {7, 0}), &reused);
    shooter.Dead(); // what it has shot still strikes
    Run(0.6f);
    EXPECT_EQ(reused.GetHpRatio(), 1);
    EXPECT_FLOAT_EQ(Lost(*victims[0]), 30);
    EXPECT_FLOAT_EQ(Lost(*victims[2]), 30);
    // At a distance of about 3.6 it is the farthest of the four, so the three shots go to the
    // others.
    EXPECT_EQ(Lost(*victims[3]), 0);
}

TEST_F(Monsters, FallOnceAndLeave)
{
    struct
    {
        int returned = 0;
        void OnReturned() { ++returned; }
    } watcher;
    // The struct has no name, so its type is taken from the variable.
    EventManager::Add_Event(UEventType::UnitReturned, &watcher,
                            &std::remove_reference_t<decltype(watcher)>::OnReturned);
    Monster& monster = PlaceMonster(1001, {5, 0});
    Run(kArrival);
    Kill(monster);
    Kill(monster);
    Run(0.3f);
    EXPECT_EQ(monster.GetState(), BattleEntity::State::Dead);
    EXPECT_TRUE(monster.IsActive()) << "still falling";
    Kill(monster);
    Run(1);
    EXPECT_EQ(watcher.returned, 1);
    EXPECT_FALSE(monster.IsActive());

    // Its next life knows nothing of that.
    ASSERT_EQ(&PlaceMonster(1001, {5, 0}), &monster);
    Run(kArrival);
    EXPECT_EQ(monster.GetHpRatio(), 1);
    EXPECT_FALSE(monster.IsNotTargetAble());
    // Blows to a monster already falling must not return it twice, or it could be listed twice in
    // its next life.
    EXPECT_EQ(UnitManager::GetUnits(B).size(), 1u);
}

// All that the shipped tables let loose on the player can walk up, strike and fall.
TEST_F(Monsters, OfAllRegionsFight)
{
    constexpr int kRegions[] = {1001, 1101, 1201, 1401, 1501, 1601, 1701, 1801};
    for (const int region : kRegions)
        for (int type = region; type < region + 6; ++type) {
            SCOPED_TRACE(type);
            // Refilled for each type, so that a loss can be put down to this monster alone.
            Strengthen(hero());
            Monster& monster = PlaceMonster(type, {5, 0});
            Run(12);
            EXPECT_GT(Lost(hero()), 0);
            Kill(monster);
            Run(1);
            EXPECT_FALSE(monster.IsActive());
        }
}

TEST_F(Monsters, GoForTheNexusUnlessSomebodyIsNearer)
{
    MapManager::instance->SetMap(NewObject("defence").Add<NexusMap>());
    Monster& monster = PlaceMonster(1001, {-5, 8});
    hero().SetPos({9, -9});
    Run(3);
    const float way = Distance(monster.GetPos(), {-8, 0});
    // The way was about 8.5 at first, so it has come at least one unit nearer. The hero waits some
    // 22 units off, too far to draw it away.
    EXPECT_LT(way, 7.5f);
    EXPECT_EQ(monster.target, nullptr);
    EXPECT_TRUE(monster.IsAnimationPlaying("Move"));

    // Placed relative to where the monster is now, as it has been walking.
    Unit& near = PlaceDummy(monster.GetPos() + Vec2{3, 0});
    Run(0.6f);
    EXPECT_EQ(monster.target, &near);
}
