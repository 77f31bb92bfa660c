/*
 * Places monsters by their type number on a test field, steps the game frame by frame and checks
 * the outcome through lost health, positions, unit counts and raised events. Many tests first
 * write known numbers into the unit chart, so that the expected damage or count can be worked out
 * by hand. Time passes either in fixed runs or in waits that end as soon as a condition holds.
 * Units are kept in shared managers and their objects are used again, so a count covers the whole
 * enemy team and an old reference can come to stand for a newly placed monster.
 */
#include "battle/monsters/monster_field.h"
#include "battle/synergies/synergy_manager.h"
#include "characters/monsters/ghost_monsters.h"
#include "characters/monsters/swamp_monsters.h"
#include "core/events/event_manager.h"
#include "rules/text/big_integer.h"

namespace {

class SpecialMonsters : public MonsterField
{
protected:
    // Counts over all of team B, so monsters left from an earlier round of a loop would be counted
    // too.
    static size_t Others(int type) { return UnitManager::GetUnits(B, static_cast<UnitType>(type)).size(); }
    // The type to be summoned travels in monEtc. The cast to a reference throws if the type does
    // not create a Monster, so a wrong number ends the test at once.
    static Monster& Summoner(int type, Vec2 at, int summons)
    {
        return dynamic_cast<Monster&>(Place(type, B, at, {.monEtc = summons, .hp = 1000, .att = 10}));
    }
    // Looks before each step, so a condition that already holds costs no frame. Two seconds allow
    // at most 120 steps. The condition is asked once more at the end, which counts the effect of
    // the last step but means that it must bear being called twice in the same frame.
    static bool Await(const std::function<bool()>& happens, float seconds)
    {
        for (int frames = Round(seconds * 60); frames > 0 && !happens(); --frames)
            Loop::Step();
        return happens();
    }
    // Gives the health really lost, not the damage sent. A result of 0 therefore means that the
    // hit left health alone, though it may still have raised an event.
    static float Hit(BattleEntity& victim, BattleEntity* attacker, float damage)
    {
        const float before = victim.GetHp();
        victim.GetDamage({attacker, damage});
        return before - victim.GetHp();
    }
};

struct ScoreWatcher
{
    std::vector<int64_t> damage;
    int touches = 0;

    // Scores are kept as whole numbers in the order in which they came, so a test can compare the
    // full list and notice a missing or an extra event.
    void OnDamage(const BigInteger& dealt) { damage.push_back(dealt.ToLong()); }
    void OnTouch() { ++touches; }
};

// Claims one active furnace without any having to be built. The empty first frame keeps the base
// map from doing its own start-up work in the test.
class FurnaceMap final : public Map
{
public:
    int GetActiveFurnaceCount() const override { return 1; }
    void OnFirstFrame() override {}
};
class DefenceMap final : public Map
{
public:
    // The nexus lies on the far side of the field from the flyer, which starts at x = 8, so the
    // way there leads towards smaller x.
    std::optional<Vec2> GetNexusPos() const override { return Vec2{-8, 0}; }
    void OnFirstFrame() override {}
};

} // namespace

// ---- Things that stand

TEST_F(SpecialMonsters, ObjectsActByTheClockWithNobodyNear)
{
    struct Case
    {
        int type;
        size_t summons; // each time
    };
    for (const auto& [type, summons] : {Case{3001, 1}, Case{3005, 2}, Case{3007, 1}}) {
        SCOPED_TRACE(type);
        Monster& object = Summoner(type, {8, 8}, 1001);
        // One interval between actions and 2.5 s more. The count is compared exactly, so a second
        // call within this time would fail as well as none.
        Run(object.GetAspd() + 2.5f);
        EXPECT_EQ(Others(1001), summons);
        EXPECT_LT(Distance(object.GetPos(), {8, 8}), 0.05f);
        // Without this the 1001s of this round would be added to the count of the next type.
        UnitManager::KillAllEnemy();
    }
}

TEST_F(SpecialMonsters, ObjectsStayWhereTheyArePutAndBreakAtOnce)
{
    Unit& enemy = PlaceDummy({2, 6});
    for (const int type : {3003, 3008, 3102}) {
        SCOPED_TRACE(type);
        Monster& object = PlaceMonster(type, {0, 6});
        EXPECT_TRUE(Await([&] { return Lost(enemy) > 0; }, 8));
        // The enemy goes out of reach and a short stun is laid on top, two things that could make
        // an object follow, slide or leave its attack state. The run is longer than one attack
        // interval, so it has had occasion to act in between.
        enemy.SetPos({9, -9});
        object.AddCC(CC::Stun(0.2f));
        Run(object.GetAspd() + 1);
        EXPECT_EQ(object.GetPos(), Vec2(0, 6));
        EXPECT_EQ(object.GetState(), BattleEntity::State::Atk);
        enemy.SetPos({2, 6});
        // Takes the loss back to zero. Otherwise the damage from the first wait would satisfy the
        // second one at once.
        Strengthen(enemy);
        EXPECT_TRUE(Await([&] { return Lost(enemy) > 0; }, 8)) << "it is back";
        Kill(object);
        Run(0.3f);
        EXPECT_FALSE(object.IsActive());
    }
}

TEST_F(SpecialMonsters, WhoStandsShutsNobodyIn)
{
    constexpr Vec2 kCorner{6, 0};
    for (const int type : {2901, 3001, 3102}) {
        SCOPED_TRACE(type);
        // Four neighbours stand 0.9 from the corner, for example at x = 5.1 and x = 6.9, and
        // enclose the monster placed in the middle afterwards. It reaches its attack state only if
        // it gets out between them.
        for (const Vec2 side : Constant::V_Dirs4)
            PlaceMonster(type, kCorner + side * 0.9f);
        Run(1);
        const Monster& inside = PlaceMonster(1002, kCorner);
        EXPECT_TRUE(Await([&inside] { return inside.GetState() == BattleEntity::State::Atk; }, 10));
        UnitManager::KillAllEnemy();
    }
}

TEST_F(SpecialMonsters, TotemsBringBackTheFallenButNotThoseSweptAway)
{
    Tables::Change(Chart::Chart_Unit, 3003, {{"Value_1", "100"}});
    PlaceMonster(3003, {8, 8});
    Monster& fallen = PlaceMonster(1002, {-8, 8});
    PlaceMonster(353, {-8, -8});
    Run(kArrival);
    Kill(fallen);
    // It fell at x = -8 and the totem stands at x = 8, so a positive x shows that it rose beside
    // the totem. The reference still works because the same object is used for the new life.
    ASSERT_TRUE(Await([&] { return Others(1002) == 1 && fallen.GetPos().x > 0; }, 2));
    // The speed must be that of the table again, with nothing left over from the life before.
    EXPECT_FLOAT_EQ(fallen.GetMoveSpeed(), UnitManager::GetData(fallen.unitType).MoveSpeed);
    Kill(*UnitManager::GetUnits(B, static_cast<UnitType>(353))[0]);
    Run(1);
    EXPECT_EQ(Others(353), 0u) << "bosses stay dead";

    // Sweeps the totem away together with those it could bring back. The second that follows would
    // show anyone who returned all the same.
    UnitManager::KillAllEnemy();
    Run(1);
    EXPECT_TRUE(UnitManager::GetUnits(B).empty());
}

TEST_F(SpecialMonsters, HealersWaitForSomebodyToHeal)
{
    // The value is a percentage of full health: 40 percent left and 25 healed give the 0.65
    // checked below.
    Tables::Change(Chart::Chart_Unit, 3006, {{"Value_2", "25"}});
    PlaceMonster(3006, {8, 8});
    // The healer is alone long enough for its action to fall due. The heal must then come within
    // 0.2 s of the hurt monster's arrival, which it would miss if the idle time had used the
    // action up.
    Run(6);
    Monster& hurt = PlaceMonster(3008, {7, 7});
    hurt.SetHp(hurt.GetFullHp() * 0.4f);
    Run(kArrival + 0.2f);
    EXPECT_NEAR(hurt.GetHpRatio(), 0.65f, 0.01f);
}

TEST_F(SpecialMonsters, ThornsReachUnitsButNotTheHero)
{
    Unit& unit = PlaceDummy({1, 1});
    Summoner(3007, {1, 0}, 1001);
    Run(kArrival + 2.2f);
    // An exact sum, so one tick too many or too few within the 2.2 s fails the test.
    EXPECT_FLOAT_EQ(Lost(unit), 3 * 30);
    EXPECT_EQ(Lost(hero()), 0);
}

TEST_F(SpecialMonsters, ACrossStrikesEachEnemyOnce)
{
    // Both have the id 0, as all that come without a card.
    Unit &first = PlaceDummy({1.5f, 0.4f}), &second = PlaceDummy({-1.5f, 0.4f});
    Monster& flower = PlaceMonster(3102, {0, 0.4f});
    hero().SetPos({3, 0.4f});
    // Four shots in flight are the whole cross. The two units stand on its left and right arms, at
    // the same height as the flower.
    ASSERT_TRUE(
        Await([] { return ProjectTileManager::GetProjectTileCount(ProjectTileType::Ef_Atk_ObjectMon_2) == 4; }, 9));
    // A long interval and a fresh cooldown keep a second cross from starting during the run, so
    // the 30 below belongs to a single one.
    flower.SetAspd(100);
    flower.ResetCoolTime();
    Run(2.2f);
    EXPECT_FLOAT_EQ(Lost(first), 30);
    EXPECT_FLOAT_EQ(Lost(second), 30);
}

TEST_F(SpecialMonsters, BombsBlowUpOnce)
{
    for (const bool isShielded : {false, true}) {
        SCOPED_TRACE(isShielded);
        // The chart is changed before the units are placed, so that both of this round begin with
        // the right shield.
        Tables::Change(Chart::Chart_Unit, 201, {{"ShieldType", isShielded ? "2" : "0"}});
        Tables::Change(Chart::Chart_Unit, 510, {{"Value_1", "400"}});
        Unit &first = PlaceDummy({6, 0}), &second = PlaceDummy({6, 0.8f});
        Monster& bomb = PlaceMonster(510, {6.6f, -0.2f});
        ASSERT_TRUE(Await([&] { return Lost(first) > 0; }, 6));
        // The bomb has struck by now but stays for a while: still there after 0.7 s, gone after
        // 0.9 s. The losses are read after that, so a second strike in between would show.
        Run(0.7f);
        EXPECT_TRUE(bomb.IsActive());
        Run(0.2f);
        EXPECT_FALSE(bomb.IsActive());
        // With a shield the bomb does 400 percent of 30, which is 120, and the shield halves this
        // to 60. In that round the second unit is spared, while without shields both lose 30.
        EXPECT_FLOAT_EQ(Lost(first), isShielded ? 30 * 4 / 2 : 30) << "a shield halves what it takes";
        EXPECT_FLOAT_EQ(Lost(second), isShielded ? 0 : 30);
        first.Dead();
        second.Dead();
    }
}

TEST_F(SpecialMonsters, ScarecrowsFallAfterFiveHitsOfAnyStrength)
{
    // Given 100000 health, yet one hit leaves 4. Its health is a count of hits, and neither the
    // number given here nor the strength of a blow matters.
    Monster& scarecrow = PlaceMonster(518, {5, 0}, 100000);
    Run(kArrival);
    for (int left = 4; left > 0; --left) {
        scarecrow.GetDamage({&hero(), kPlenty});
        EXPECT_FLOAT_EQ(scarecrow.GetHp(), static_cast<float>(left));
    }
    // The fifth hit is an execution, to show that this kind also ends it in the ordinary way.
    SetDamageInfo execution{&hero(), kPlenty};
    execution.execution = true;
    scarecrow.GetDamage(execution);
    Run(0.5f);
    EXPECT_FALSE(scarecrow.IsActive());
}

// ---- Curses

TEST_F(SpecialMonsters, UntouchablesStrikeTheHeroWhoLetsThemComeNear)
{
    ScoreWatcher watcher;
    EventManager::Add_Event(UEventType::GhostTouchHero, &watcher, &ScoreWatcher::OnTouch);
    Tables::Change(Chart::Chart_Unit, 507, {{"Value_1", "20"}});
    struct Case
    {
        int type;
        float share;
    };
    // The first share follows from the 20 written into row 507. Row 1507 is left as it is and has
    // a share of its own.
    for (const auto& [type, share] : {Case{507, 0.2f}, Case{1507, 0.3f}}) {
        SCOPED_TRACE(type);
        // Brings the hero back to full health, so the loss from the first ghost does not count for
        // the second.
        Strengthen(hero());
        PlaceDummy({2, 0}); // in the way
        Monster& ghost = PlaceMonster(type, {4, 0});
        Run(kArrival);
        EXPECT_EQ(Hit(ghost, &hero(), kPlenty), 0);
        ASSERT_TRUE(Await([&] { return Lost(hero()) > 0; }, 4));
        EXPECT_FLOAT_EQ(Lost(hero()), kPlenty * share);
        EXPECT_FALSE(ghost.IsActive());
    }
    // Two ghosts have touched the hero but one event was raised, so just one of the two types
    // reports it.
    EXPECT_EQ(watcher.touches, 1);
}

TEST_F(SpecialMonsters, SawsBounceBetweenWalls)
{
    for (const Vec2 side : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, 1}, Vec2{0, -1}}) {
        Object& wall = NewObject("wall");
        wall.tag = "Wall";
        wall.SetLayer(Layers::Find("Tile_Wall"));
        // Each wall is 2 thick with its middle 5 from the centre, so the inner faces lie at 4. The
        // corners of the room are then 4 times the root of 2 away, about 5.66, which gives the
        // limit of 5.7 below.
        wall.SetPosition(side * 5);
        wall.Add<Collider>().SetSize({side.x != 0 ? 2.0f : 12, side.y != 0 ? 2.0f : 12});
    }
    hero().SetPos({20, 20});
    Monster& saw = PlaceMonster(508, {0, 0});
    float way = 0;
    for (int second = 0; second < 20; ++second) {
        const Vec2 before = saw.GetPos();
        Run(1);
        // Measures the straight line between two places one second apart. A bounce in between
        // makes it shorter than the real path, so the sum errs on the low side.
        way += Distance(before, saw.GetPos());
        EXPECT_LT(saw.GetPos().Length(), 5.7f);
    }
    EXPECT_GT(way, 20) << "it never stands still";
}

TEST_F(SpecialMonsters, GunnersTakeAShareOfTheHeroOnly)
{
    Tables::Change(Chart::Chart_Unit, 509, {{"Value_1", "10"}});
    Unit& unit = PlaceDummy({2, 0});
    PlaceMonster(509, {4, 0}).AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_ByStat, 0, -100));
    ASSERT_TRUE(Await([&] { return Lost(hero()) > 0; }, 9));
    // Value_1 is a percentage of the hero's health, here a tenth. The unit in between takes the
    // plain 30 instead.
    EXPECT_FLOAT_EQ(Lost(hero()), kPlenty / 10);
    EXPECT_FLOAT_EQ(Lost(unit), 30);
}

// ---- Bosses of the runs

TEST_F(SpecialMonsters, JellyBossCountsItsDamageAndCallsDropsUntilItHitsTheHero)
{
    ScoreWatcher watcher;
    EventManager::Add_Event(UEventType::JellyBossDamaged, &watcher, &ScoreWatcher::OnDamage);
    Tables::Change(Chart::Chart_Unit, 2601, {{"Value_1", "3"}, {"Value_2", "4"}, {"AttackSpeed", "1"}});
    Monster& boss = PlaceMonster(2601, {9, 9});
    // Keeps this boss far from the hero, since hitting him ends the calling of drops.
    boss.SetMoveSpeed(0);
    Run(kArrival);
    // No health is lost, yet the event carries the damage, cut from 1234.7 to 1234.
    EXPECT_EQ(Hit(boss, &hero(), 1234.7f), 0);
    EXPECT_EQ(watcher.damage, std::vector<int64_t>{1234});
    Run(5 - kArrival);
    EXPECT_EQ(Others(1107), 4u);

    UnitManager::KillAllEnemy();
    // This one stands next to the hero. It gets 6 s, more than the 5 in which the first had called
    // its four, and must have called nobody.
    PlaceMonster(2601, {1, 0});
    Run(6);
    EXPECT_GT(Lost(hero()), 0);
    EXPECT_EQ(Others(1107), 0u);
}

TEST_F(SpecialMonsters, BossesThatCountDamageCannotBeHeldForGood)
{
    for (const int type : {2601, 4001}) {
        SCOPED_TRACE(type);
        Unit& unit = PlaceDummy({0, 3});
        Monster& boss = PlaceMonster(type, {0, 5});
        Run(kArrival);
        const float before = StatisticsManager::GetStatistics(Team::A, unit.unitType);
        Hit(boss, &unit, 500);
        // The full 500 goes to the unit's statistics although the boss is one that counts damage.
        EXPECT_FLOAT_EQ(StatisticsManager::GetStatistics(Team::A, unit.unitType), before + 500);
        int stunned = 0;
        constexpr int kSeconds = 30;
        // Three hundred samples, each after a new stun of 2 s that far outlasts the 0.1 s step. A
        // boss without resistance would be stunned in nearly all of them, while fewer than 150 are
        // allowed.
        for (int i = 0; i < kSeconds * 10; ++i) {
            boss.AddCC(CC::Stun(2));
            Run(0.1f);
            stunned += boss.IsCC(CrowdControl::Stun);
        }
        EXPECT_GT(stunned, 0);
        EXPECT_LT(stunned, kSeconds * 5);
        boss.Dead();
        unit.Dead();
    }
}

TEST_F(SpecialMonsters, JelliesSplitOnceWhenHalfIsGone)
{
    Tables::Change(Chart::Chart_Unit, 2101, {{"Value_5", "100"}, {"Value_6", "3"}});
    Monster& jelly = PlaceMonster(2101, {8, 8});
    Run(kArrival);
    // Above half nothing happens, and at 0.2 three jellies come. Healing to 0.9 and falling to 0.3
    // passes the half again, but the count must stay at three.
    for (const float ratio : {0.6f, 0.2f, 0.9f, 0.3f}) {
        jelly.SetHp(jelly.GetFullHp() * ratio);
        Run(2);
        EXPECT_EQ(Others(1107), ratio > 0.5f && ratio < 0.9f ? 0u : 3u);
    }
}

TEST_F(SpecialMonsters, AreaBossesStrikeAllAroundThem)
{
    Tables::Change(Chart::Chart_Unit, 2101, {{"Value_1", "100"}, {"Value_2", "200"}, {"Value_3", "0"}});
    Tables::Change(Chart::Chart_Unit, 2203, {{"Value_1", "100"}});
    for (const int type : {2101, 2102, 2202, 2203}) {
        SCOPED_TRACE(type);
        Strengthen(hero());
        Unit& unit = PlaceDummy({1.5f, 1});
        Monster& boss = PlaceMonster(type, {1.5f, 0});
        EXPECT_TRUE(Await([&] { return Lost(hero()) > 0 && Lost(unit) > 0; }, 6));
        // The boss goes first and the hero is restored after it. Any loss in the next 2 s can then
        // come only from something the boss left behind.
        boss.Dead();
        Strengthen(hero());
        Run(2);
        EXPECT_EQ(Lost(hero()), 0) << "what it carried with it is gone too";
        unit.Dead();
    }
}

TEST_F(SpecialMonsters, PigeonBossStrollsUntilItGoesMad)
{
    Tables::Change(Chart::Chart_Unit, 2701, {{"Value_1", "4"}, {"Value_2", "0"}, {"Value_3", "100"}});
    constexpr int kCalm = 1;
    // Placed by hand because the calm mood has to be passed in monEtc.
    auto& boss = dynamic_cast<Monster&>(Place(2701, B, {1.5f, 0}, {.monEtc = kCalm, .hp = 1000, .att = 10}));
    Run(10);
    EXPECT_EQ(Lost(hero()), 0);
    EXPECT_NE(boss.GetPos(), Vec2(1.5f, 0));
    const float calmSpeed = boss.GetMoveSpeed();

    // The chart changes while the boss is already walking, so the test relies on Value_2 being
    // read again after the placing.
    Tables::Change(Chart::Chart_Unit, 2701, {{"Value_2", "100"}});
    ASSERT_TRUE(Await([&] { return boss.IsAnimationPlaying("On"); }, 5));
    EXPECT_FLOAT_EQ(boss.GetMoveSpeed(), calmSpeed * 1.6f);
    EXPECT_TRUE(Await([] { return Lost(hero()) > 0; }, 20));
    Kill(boss);
    Run(1);
    EXPECT_FALSE(boss.IsActive());
    // The pool hands out the same object, so the old reference now stands for the new boss. This
    // one is placed without the calm value and begins mad.
    ASSERT_EQ(&PlaceMonster(2701, {8, 8}), &boss);
    EXPECT_TRUE(boss.IsAnimationPlaying("Set_Crazy")) << "some are mad from the start";
}

TEST_F(SpecialMonsters, MissingTripletsMakeTheOthersAngry)
{
    Tables::Change(Chart::Chart_Unit, 2201, {{"Value_1", "3"}, {"Value_2", "40"}, {"AttackSpeed", "2"}});
    Monster& first = PlaceMonster(2201, {8, 8});
    // Three belong together and each missing one adds 40 percent. Alone, two are missing, so the
    // interval of 2 is divided by 1.8. With all three it is 2 again, and after one death it is
    // divided by 1.4.
    EXPECT_FLOAT_EQ(first.GetAspd(), 2 / 1.8f);
    Monster& second = PlaceMonster(2201, {8, 6});
    EXPECT_FLOAT_EQ(PlaceMonster(2201, {8, 4}).GetAspd(), 2);
    EXPECT_FLOAT_EQ(first.GetAspd(), 2) << "all are there now";
    second.Dead();
    EXPECT_FLOAT_EQ(first.GetAspd(), 2 / 1.4f);
}

TEST_F(SpecialMonsters, SwampBossIsHurtByOneSideOnly)
{
    Unit& unit = PlaceDummy({-8, -8});
    auto& boss = dynamic_cast<Mon_R5_Boss&>(PlaceMonster(2901, {8, 8}, 1e5f));
    for (const bool isHidden : {false, true}) {
        SCOPED_TRACE(isHidden);
        boss.SetHide(isHidden);
        Run(kArrival);
        EXPECT_TRUE(boss.IsAnimationPlaying(isHidden ? "Hide_Move" : "Move"));
        // In the open the units do full damage and the hero 1, and in hiding it is the other way
        // round. A hit from nobody does nothing in either state.
        EXPECT_EQ(Hit(boss, &unit, 1000), isHidden ? 1 : 1000);
        EXPECT_EQ(Hit(boss, &hero(), 1000), isHidden ? 1000 : 1);
        EXPECT_EQ(Hit(boss, nullptr, 1000), 0);
    }
    unit.SetPos({8, 6});
    Run(0.2f);
    EXPECT_EQ(unit.GetTaunter(), nullptr);
    boss.SetHide(false);
    // The unit leaves and comes back with a run in between, so that the taunt is tested on a fresh
    // approach to the boss in the open.
    unit.SetPos({-8, 8});
    Run(0.2f);
    unit.SetPos({8, 6});
    Run(0.2f);
    EXPECT_EQ(unit.GetTaunter(), &boss);
}

TEST_F(SpecialMonsters, GhostBossGrowsAndIsOnlyAScore)
{
    ScoreWatcher watcher;
    EventManager::Add_Event(UEventType::GhostBossDamaged, &watcher, &ScoreWatcher::OnDamage);
    std::vector<Unit*> units;
    for (int i = 0; i < 6; ++i)
        units.push_back(&PlaceDummy({static_cast<float>(i) - 3, 4}));
    auto& boss = dynamic_cast<Mon_R6_Boss&>(PlaceMonster(4001, {0, 7}));
    boss.AddExtraProjectile(1);
    boss.SetBossAtkMultiplier(2);
    ASSERT_TRUE(
        Await([&] { return std::ranges::count_if(units, [](Unit* unit) { return Lost(*unit) > 0; }) == 4; }, 9));
    EXPECT_FLOAT_EQ(std::ranges::max(units, {}, [](Unit* unit) { return Lost(*unit); }) ? 60.0f : 0.0f, 60);

    // Three hits follow and none costs health. Just two scores arrive, 500 and 1, so one of the
    // hits must raise no event.
    EXPECT_EQ(Hit(boss, units[0], 500), 0);
    EXPECT_EQ(Hit(boss, &hero(), 500), 0);
    MapManager::instance->SetMap(NewObject("furnaces").Add<FurnaceMap>());
    EXPECT_EQ(Hit(boss, units[0], 500), 0);
    EXPECT_EQ(watcher.damage, (std::vector<int64_t>{500, 1}));
}

// ---- Ways

TEST_F(SpecialMonsters, FlyersPassOverWallsAndFindTheNexus)
{
    Object& wall = NewObject("wall");
    wall.SetLayer(Layers::Find("Tile_Wall"));
    // The wall reaches from y = -20 to 20, so walking round it would be a long detour.
    wall.SetPosition({4, 0});
    wall.Add<Collider>().SetSize({1, 40});
    Monster& flyer = PlaceMonster(1006, {8, 0});
    EXPECT_TRUE(Await([] { return Lost(hero()) > 0; }, 15));
    flyer.Dead();

    MapManager::instance->SetMap(NewObject("defence").Add<DefenceMap>());
    // The hero waits at the lower right. A flyer that went for him would gain in x, so falling
    // below 5 shows that it makes for the nexus beyond the wall.
    hero().SetPos({29, -29});
    ASSERT_EQ(&PlaceMonster(1006, {8, 0}), &flyer);
    Run(4);
    EXPECT_LT(flyer.GetPos().x, 5);
}
