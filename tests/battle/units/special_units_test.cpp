/*
 * Checks the peculiar ways of fighting of single unit kinds, and some rules that every kind has to
 * keep, by placing them against enemies that are made up in the tables. A test changes the rows
 * first, then places units, runs the loop and reads health, positions or states. Several tests go
 * through many kinds or sides and start a new battle for each; the pool and the effects must then
 * be furnished again, while the changed tables stay. Tests that need a hero use the second
 * fixture.
 */
#include "battle/heroes/hero_field.h"
#include "characters/units/rolling_unit.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

#include <ranges>

namespace {

constexpr int kSparring = 9998; // stands still, is hard to kill and harmless
constexpr int kWeak = 9997;     // dies of the first hit
constexpr int kBoss = 9996;

// Steps of 45 degrees, so 0 to 7 go once round: 0, 45, 90 and so on to 315. Multiplied by a
// distance it gives a place around the origin.
Vec2 Side(int number)
{
    return Vec2::FromAngle(45.0f * static_cast<float>(number));
}

class SpecialUnits : public Battlefield
{
protected:
    // Tests that begin another battle and want everything back call this themselves.
    void SetUp() override
    {
        Furnish();
        AddEnemy(kSparring, "1000000");
        AddEnemy(kWeak, "1");
        AddEnemy(kBoss, "1000000", "12");
    }

    // These objects belong to one battle, so this has to follow each Begin.
    static void Furnish()
    {
        NewObject("pool").Add<ProjectTileManager>();
        NewObject("effects").Add<EfTr>(); // for the interface
    }
    // With no attack, no speed and hardly any range such an enemy stays where it is put and takes
    // no health. A sort of "12" also marks it as a boss.
    static void AddEnemy(int id, const std::string& hp, const std::string& sort = "11")
    {
        Tables::Change(Chart::Chart_Unit, id,
                       {{"Resource", "Unit_A_1_1"},
                        {"Sort", sort},
                        {"IsBoss", sort == "12" ? "1" : "0"},
                        {"Atk", "0"},
                        {"Hp", hp},
                        {"AttackSpeed", "1"},
                        {"Range", "0.1"},
                        {"MoveSpeed", "0"}});
    }
    // A unit whose chances are certain, or as the test wants them.
    static Unit& PlaceWith(int type, Vec2 position, const Tables::Cells& cells)
    {
        // The row is changed before the unit is placed, so that the unit starts out with these
        // cells.
        Tables::Change(Chart::Chart_Unit, type, cells);
        return Place(type, A, position);
    }
    // The damage has no source and goes the usual way, so that reviving or hiding can step in,
    // which a plain Dead() would not test.
    static void Kill(BattleEntity& fighter) { fighter.GetDamage({nullptr, 1e9f}); }
    // Alone with enemies that stand in one line from it, in a battle of their own.
    std::vector<std::reference_wrapper<Unit>> Meet(int type, int side, const std::vector<float>& distances,
                                                   const Tables::Cells& cells = {})
    {
        // Ends the battle before, so references from an earlier call must not be used after this
        // one. The result keeps the order of the distances.
        End();
        Begin(3);
        Furnish();
        if (!cells.empty())
            Tables::Change(Chart::Chart_Unit, type, cells);
        std::vector<std::reference_wrapper<Unit>> enemies;
        for (const float distance : distances)
            enemies.emplace_back(Place(kSparring, B, Side(side) * distance));
        Run(kArrival); // some mercenaries choose their way as they come
        Place(type, A, {});
        return enemies;
    }

    // Resets the tables before SetUp and again after the test, so no changed cell reaches the next
    // one.
    Tables tables;
};

class SpecialUnitsWithHero : public HeroField
{
};

int Count(Team team, int type)
{
    return UnitManager::GetUnitCnt(static_cast<UnitType>(type), team);
}

} // namespace

// Whatever a kind's way to fight is, its template has to bring all that it needs, and no side may be a blind one.
TEST_F(SpecialUnits, EveryMercenaryStrikesOnAllSides)
{
    // The rows are a copy that lives as long as the loop, so row stays valid while battles end and
    // begin inside it.
    for (const std::vector<UnitRow> rows = UnitHelper::GetData(); const UnitRow& row : rows) {
        const int type = static_cast<int>(row.t);
        // These are left out: two kinds that don't fight and those that circle the hero, who have
        // their own test with a hero.
        const bool waits = row.t == UnitType::SUnit_Mystery || row.t == UnitType::SUnit_Rune;
        const bool circlesTheHero = row.Resource.starts_with("Unit_A_18_");
        if (row.Sort != UnitSort::Unit || waits || circlesTheHero)
            continue;
        for (int side = 0; side < 8; ++side) {
            Unit& enemy = Meet(type, side, {2})[0];
            // At most 15 seconds of 60 frames, but the first scratch ends the wait.
            for (int patience = 15 * 60; patience > 0 && enemy.GetHpRatio() == 1; --patience)
                Loop::Step();
            EXPECT_LT(enemy.GetHpRatio(), 1) << row.Resource << " misses on side " << side;
        }
    }
}

TEST_F(SpecialUnitsWithHero, BladesCutAllAroundTheHero)
{
    // Without a weapon the hero does no harm himself, so what the dummies lose comes from the
    // blades.
    constexpr int kUnarmed = 301; // a helmet
    for (const int type : {236, 435, 436}) {
        End();
        Begin(3);
        Furnish();
        Summon(UnitType::Hero_101, kUnarmed);
        std::vector<Unit*> enemies;
        for (int side = 0; side < 8; ++side)
            enemies.push_back(&Dummy(Side(side) * 2));
        Place(type, A, {});
        Run(kArrival + 6);
        for (const Unit* enemy : enemies)
            EXPECT_GT(Lost(*enemy), 0) << type << " at " << enemy->GetPos().x << ", " << enemy->GetPos().y;
    }
}

TEST_F(SpecialUnits, PiercingShotsReachWhoStandsBehindTheTarget)
{
    const Tables::Cells always = {{"Value_1", "100"}};
    // The distances suit each kind's reach: the near enemy is the target and the far one stands
    // behind it on the same line. Cells of 100 make certain what would otherwise happen by chance.
    const struct
    {
        int type;
        float near, far; // from the shooter
        Tables::Cells cells = {};
    } kCases[] = {
        {411, 0.9f, 1.7f},
        {412, 0.9f, 1.7f},
        {416, 0.9f, 1.7f},
        {209, 1.5f, 4.5f},
        {418, 1.5f, 4.5f},
        {602, 1.5f, 4.5f, {{"Value_2", "100"}}},
        {607, 1, 4, always},
        {618, 1, 2},
        {610, 1.5f, 4.5f, {{"Value_4", "100"}}},
        {619, 1, 4, always},
        {636, 3.5f, 6.5f},
        {615, 1.5f, 4.5f, {{"Value_3", "100"}}},
        {616, 1.5f, 4.5f, {{"Value_1", "1"}, {"Value_2", "100"}}},
    };
    for (const auto& [type, near, far, cells] : kCases)
        for (int side = 0; side < 8; ++side) {
            const auto enemies = Meet(type, side, {near, far}, cells);
            Run(kArrival + 2);
            EXPECT_LT(enemies[0].get().GetHpRatio(), 1) << type << " on side " << side;
            EXPECT_LT(enemies[1].get().GetHpRatio(), 1) << type << " on side " << side;
        }
}

TEST_F(SpecialUnits, FireReachesAsFarAsTheDragonlingStands)
{
    // With more range the unit stops farther away from its enemy, and its fire has to grow by as
    // much to touch it.
    Give(A, StatType::Synergy_10, {1, 0}); // range
    const Unit& enemy = Place(kSparring, B, {6, 0});
    Place(618, A, {});
    Run(kArrival + 4);
    EXPECT_LT(enemy.GetHpRatio(), 1);
}

TEST_F(SpecialUnits, SomeStayWhereTheyArePut)
{
    for (const int type : {232, 240, 643}) {
        Place(kSparring, B, {6, 0});
        const Unit& unit = Place(type, A, {});
        Run(kArrival + 2);
        // Compared exactly, so even a small push or a first step towards the enemy fails.
        EXPECT_EQ(unit.GetPos(), Vec2()) << type;
        EXPECT_TRUE(unit.IsAnimationPlaying("Idle")) << type;
        End();
        Begin(3);
        SetUp();
    }
}

// On the defence map nobody calls units back. So all but assassins and rolling units have to keep their posts.
TEST_F(SpecialUnits, WhoHoldsAPostStaysThereAfterAKill)
{
    for (const std::vector<UnitRow> rows = UnitHelper::GetData(); const UnitRow& row : rows) {
        if (row.Sort != UnitSort::Unit || row.Resource.starts_with("Unit_A_18_"))
            continue;
        End();
        Begin(3);
        Furnish();
        GameManager::outData().mapId = MapHelper::GetMapID(MapType::Rank_Defense);
        // Weak enemies on all sides tempt the unit away with each kill, and the one at 12 is still
        // there as a lure when they are dead.
        for (int side = 0; side < 8; ++side)
            Place(kWeak, B, Side(side));
        Place(kSparring, B, {12, 0});
        const Unit& unit = Place(static_cast<int>(row.t), A, {});
        Run(kArrival + 6);
        // Units that may roam pass whatever they do; the distance counts only for the stationary
        // ones that don't roll.
        const bool stays = unit.IsStationary() && !dynamic_cast<const RollingUnit*>(&unit);
        EXPECT_TRUE(!stays || unit.GetPos().Length() < 0.5f) << row.Resource;
    }
}

// Being called back to the hero must not make them roll to and fro on one line, past the enemy.
TEST_F(SpecialUnitsWithHero, RollersComeBackToWhomTheyMissed)
{
    for (const int type : {626, 210}) {
        End();
        Begin(3);
        Furnish();
        Summon(UnitType::Hero_101, 301);
        Unit& roller = Place(type, A, {});
        Run(kArrival);
        roller.SetPos({0, -9}); // so far from the hero that he calls it back
        Unit& enemy = Dummy({4, 1});
        Run(6);
        EXPECT_GT(Lost(enemy), 0) << type;
    }
}

TEST_F(SpecialUnits, AurasLastWhileOneStandsInThem)
{
    constexpr int kWarden = 606;                  // less damage to allies
    Give(A, StatType::SUnit_06_1, {30}, kWarden); // and haste to all
    Unit& first = Place(kWarden, A, {});
    Unit& second = Place(kWarden, A, {1, 0});
    // Stands 0.7 from both wardens and so in both auras. When the first one dies, its end must not
    // take away the protection that the second still gives.
    Unit& ally = Place(201, A, {0.5f, 0.5f});
    Unit& far = Place(201, A, {8, 0});
    Unit& enemy = Place(kSparring, B, {0.5f, -0.8f});
    const auto isGuarded = [](const Unit& unit) { return unit.IsCC(CrowdControl::ReduceDmg); };
    Run(kArrival + 0.1f);
    EXPECT_TRUE(isGuarded(ally));
    EXPECT_FALSE(isGuarded(far));
    EXPECT_FALSE(isGuarded(enemy));
    first.Dead();
    Run(0.1f);
    EXPECT_TRUE(isGuarded(ally)) << "the other one is still there";
    // Haste is held as a Slow with a positive value.
    EXPECT_EQ(second.GetCCValue(CrowdControl::Slow), 30);
    second.Dead();
    Run(0.1f);
    EXPECT_FALSE(isGuarded(ally));
}

TEST_F(SpecialUnits, MedicsHealTheWeakestOther)
{
    Unit& medic = PlaceWith(603, {}, {{"Value_1", "1"}});
    Unit& hurt = Place(402, A, {1, 1});
    Unit& scratched = Place(402, A, {-1, 1});
    Place(kSparring, B, {2, 0});
    Run(kArrival);
    // Health is set only after the arrival. The medic is as weak as the hurt one but must not
    // choose itself, and the scratched one must get nothing while a weaker one is there.
    medic.SetHp(1);
    hurt.SetHp(1);
    scratched.SetHp(scratched.GetFullHp() * 0.9f);
    Run(1);
    EXPECT_EQ(medic.GetHp(), 1);
    EXPECT_GT(hurt.GetHp(), 1);
    EXPECT_NEAR(scratched.GetHpRatio(), 0.9f, 0.001f);
}

TEST_F(SpecialUnits, KillsBringTheFarthestEnemyButNoBoss)
{
    // The kill at 1 must pull in the enemy at 9. The boss at 12 is farther away but is passed
    // over, and the one at 5 is not the farthest.
    Unit& pirate = Place(611, A, {});
    Place(kWeak, B, {1, 0});
    Unit& near = Place(kSparring, B, {5, 0});
    Unit& far = Place(kSparring, B, {9, 0});
    Unit& boss = Place(kBoss, B, {12, 0});
    Run(3);
    EXPECT_LT(Distance(far.GetPos(), pirate.GetPos()), 3);
    EXPECT_NEAR(near.GetPos().x, 5, 1);
    EXPECT_NEAR(boss.GetPos().x, 12, 1);
}

TEST_F(SpecialUnits, WhoDiesInFlightDoesNotFlyOnInTheNextLife)
{
    Unit& count = Place(623, A, {});
    Place(kWeak, B, {1, 0});
    Place(kSparring, B, {20, 0});
    float before = 0;
    // Steps until one frame moves the unit by 0.1 or more, which only its flight does, so that it
    // dies in mid-air.
    for (int i = 0; i < 300 && count.GetPos().x - before < 0.1f; ++i) {
        before = count.GetPos().x;
        Loop::Step();
    }
    ASSERT_GT(count.GetPos().x, 0.1f);
    count.Dead();
    // The same object has to come back, or the test would prove nothing about what is left from
    // the former life.
    ASSERT_EQ(&Place(623, A, {-10, 0}), &count);
    Run(0.5f);
    EXPECT_NEAR(count.GetPos().x, -10, 0.01f);
}

TEST_F(SpecialUnits, MushroomsAreFewAndGoAgain)
{
    // Value_1 makes each mushroom certain, Value_3 allows two at once and Value_2 lets them stay
    // for 3 seconds. So four blows bring two, and both are gone 3.2 seconds after their arrival.
    Unit& mother = PlaceWith(628, {}, {{"Value_1", "100"}, {"Value_2", "3"}, {"Value_3", "2"}});
    Run(kArrival);
    for (int i = 0; i < 4; ++i)
        mother.GetDamage({nullptr, 1});
    EXPECT_EQ(Count(A, 504), 2);
    Run(kArrival + 3.2f);
    EXPECT_EQ(Count(A, 504), 0);
}

TEST_F(SpecialUnits, WerewolvesBeginEachLifeAsMen)
{
    Unit& wolf = PlaceWith(627, {}, {{"Value_1", "100"}, {"Value_4", "2"}});
    Run(kArrival);
    wolf.GetDamage({nullptr, 1});
    EXPECT_EQ(wolf.GetMoveAnimation(), "Move_2");
    // Value_4 keeps the changed shape for 2 seconds, so it has just ended.
    Run(2.1f);
    EXPECT_EQ(wolf.GetMoveAnimation(), "Move");
    // Struck again so that it dies in the changed shape; the next life must not inherit that.
    wolf.GetDamage({nullptr, 1});
    wolf.Dead();
    ASSERT_EQ(&Place(627, A, {}), &wolf);
    EXPECT_EQ(wolf.GetMoveAnimation(), "Move");
}

TEST_F(SpecialUnits, OnlyTheFirstBlowStuns)
{
    PlaceWith(641, {}, {{"Value_1", "100"}, {"Value_2", "0.5"}, {"Value_3", "0"}});
    Unit& enemy = Place(kSparring, B, {1, 0});
    int stuns = 0;
    for (bool was = false; int i : std::views::iota(0, 600)) {
        static_cast<void>(i);
        Loop::Step();
        const bool is = enemy.IsCC(CrowdControl::Stun);
        // Counts the beginnings of a stun, not its frames: a stun of half a second adds one, and a
        // second one would add another.
        stuns += is && !was;
        was = is;
    }
    EXPECT_EQ(stuns, 1);
    EXPECT_LT(enemy.GetHpRatio(), 1);
}

TEST_F(SpecialUnits, AssassinsLeaveWhomTheyHaveStruck)
{
    Unit& assassin = Place(234, A, {});
    Unit& first = Place(kSparring, B, {1, 0});
    Unit& second = Place(kSparring, B, {5, 2});
    Run(1.6f);
    const float hp = first.GetHp();
    ASSERT_LT(hp, first.GetFullHp());
    Run(5);
    // Exactly equal: not one more blow may fall on the first enemy, though it is alive and nearer.
    EXPECT_EQ(first.GetHp(), hp);
    EXPECT_LT(second.GetHpRatio(), 1);
    EXPECT_EQ(assassin.GetState(), BattleEntity::State::Idle) << "nobody is left for it";
}

TEST_F(SpecialUnits, GolemsFightOnWhenNobodyStrikesThemAnyMore)
{
    Unit& golem = Place(235, A, {});
    Unit& enemy = Place(kSparring, B, {1, 0});
    Run(kArrival);
    // Three small blows by hand are all that the golem ever gets, as its enemy has no attack. It
    // must still strike in the 3.5 seconds after them and in the 2 after that.
    for (int i = 0; i < 3; ++i)
        golem.GetDamage({nullptr, 1});
    Run(3.5f);
    const float hp = enemy.GetHp();
    ASSERT_LT(hp, enemy.GetFullHp());
    Run(2);
    EXPECT_LT(enemy.GetHp(), hp);
}

TEST_F(SpecialUnits, EmptyMagazinesTakeTime)
{
    // Three shots to a magazine and 4 seconds to load it. So the first 4 seconds see three hits,
    // and by 6.5 the next magazine is in use.
    PlaceWith(633, {}, {{"Value_1", "3"}, {"Value_2", "4"}, {"Value_3", "0"}});
    Unit& enemy = Place(kSparring, B, {2, 0});
    int hits = 0;
    float hp = enemy.GetHp();
    for (int frame = 0; frame < 60 * 4; ++frame) {
        Loop::Step();
        // A frame in which health fell counts as one hit.
        hits += enemy.GetHp() < hp;
        hp = enemy.GetHp();
    }
    EXPECT_EQ(hits, 3);
    Run(2.5f);
    EXPECT_LT(enemy.GetHp(), hp) << "loaded again";
}

TEST_F(SpecialUnits, GunnersQuickenOnOneEnemyWhileTheyHitOthersToo)
{
    // A large magazine, so that loading doesn't interrupt the row of hits.
    Unit& gunner = PlaceWith(633, {}, {{"Value_1", "100"}, {"Value_3", "0"}});
    Give(gunner, StatType::SameTarget_Aspd_Stack_Up, {10, 60});
    Give(gunner, StatType::Projecttile_Cnt, {1});
    Place(kSparring, B, {2, 0});
    Place(kSparring, B, {3, 0});
    Run(kArrival);
    const float before = gunner.GetAspd();
    Run(5);
    // GetAspd is the time between shots, so it falls as the unit quickens. Steps of 10 end at 60
    // percent, which divides it by 1.6: 0.8 would become 0.5. Hits on the enemy behind must not
    // start the count anew.
    EXPECT_NEAR(gunner.GetAspd(), before / 1.6f, 0.01f);
}

TEST_F(SpecialUnits, EnemiesNoticeWhoeverComesBackBesideThem)
{
    constexpr int kSwordsman = 201, kGuard = 233, kLion = 641, kChameleon = 645;
    for (const int type : {kSwordsman, kGuard, kLion, kChameleon}) {
        SCOPED_TRACE(type);
        End();
        Begin(3);
        SetUp();
        // The chameleon returns through its own Value_7, the others through the Revive stat below.
        Unit& unit = PlaceWith(type, {}, {{"Value_7", "1"}});
        if (type != kChameleon)
            Give(unit, StatType::Revive, {100});
        Unit& enemy = Place(kSwordsman, B, {1, 0});
        // The enemy must outlive all three returns.
        enemy.SetFullHp(1e9f);
        enemy.SetHp(1e9f);
        Run(kArrival + 1);
        for (int returns = 0; returns < 3; ++returns) {
            Kill(unit);
            Run(1.6f);
            ASSERT_FALSE(unit.IsNotTargetAble());
            // Filled up again, so that anything missing two seconds later was struck after the
            // return.
            unit.SetHp(unit.GetFullHp());
            Run(2);
            EXPECT_LT(unit.GetHpRatio(), 1) << returns;
        }
    }
}

TEST_F(SpecialUnits, ChameleonsHideInsteadOfDying)
{
    // Value_7 is the time in hiding, here 2 seconds: after 1 it still hides with 1 health, and
    // after 2.5 it is back with all of it.
    Unit& chameleon = PlaceWith(645, {}, {{"Value_7", "2"}});
    Run(kArrival);
    Kill(chameleon);
    Run(1);
    EXPECT_TRUE(chameleon.IsActive());
    EXPECT_TRUE(chameleon.IsNotTargetAble());
    EXPECT_FLOAT_EQ(chameleon.GetHp(), 1);
    Run(1.5f);
    EXPECT_FALSE(chameleon.IsNotTargetAble());
    EXPECT_EQ(chameleon.GetHpRatio(), 1);
}

TEST_F(SpecialUnitsWithHero, BatteryBotsWorkAgainOnceHeStandsBesideThem)
{
    // The hero has to stand beside the bot for 1 second: 0.8 are too few, and 0.4 more are enough.
    Tables::Change(Chart::Chart_Unit, 237, {{"Value_2", "1"}});
    Hero& hero = Summon();
    Unit& merged = Place(237, A, {0.5f, 0});
    Run(kArrival);
    // This first life is spent next to the hero. The same object is then placed far away, and the
    // time gathered here must not revive it there.
    merged.Dead();
    Run(0.1f);
    Unit& bot = Place(237, A, {10, 10});
    ASSERT_EQ(&bot, &merged);
    Run(kArrival);
    bot.GetDamage({nullptr, 1e9f});
    Run(2);
    EXPECT_TRUE(bot.IsNotTargetAble()) << "he stood beside it in another life";
    const Object& call = *bot.object->FindBelow("call"); // tells the player whom it needs
    EXPECT_TRUE(call.ActiveSelf());
    hero.Teleport({10, 10.5f});
    Run(0.8f);
    EXPECT_TRUE(bot.IsNotTargetAble());
    Run(0.4f);
    EXPECT_FALSE(bot.IsNotTargetAble());
    EXPECT_FALSE(call.ActiveSelf());
}

TEST_F(SpecialUnitsWithHero, DeadWerewolvesDontChangeBack)
{
    Tables::Change(Chart::Chart_Unit, 627, {{"Value_1", "100"}, {"Value_4", "2"}});
    Unit& wolf = Place(627, A, {});
    Run(kArrival);
    wolf.GetDamage({nullptr, 1});
    // The change leaves an effect in the world. Changing back after 2 seconds would leave another,
    // so an empty world at 2.1 shows that the dead wolf did nothing.
    const Object& world = *EfTr::GetTr(EfTrType::World);
    EXPECT_FALSE(world.AllBelow<EffectBase>(true).empty());
    wolf.Dead();
    Run(2.1f);
    EXPECT_TRUE(world.AllBelow<EffectBase>(true).empty());
}
