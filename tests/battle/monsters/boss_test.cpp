/*
 * Checks the bosses one by one: their shots, jumps, rushes and helpers, how they cope with
 * obstacles, and that nothing of one life reaches the next. A test places a boss with
 * PlaceMonster, waits with Await for an animation, shot or effect, and then measures positions,
 * hit points or unit counts. The hero is stunned by the fixture, so he moves only when a test
 * moves him. Units are reused after Dead(), and several tests place the same type again and
 * compare addresses to be sure that they got the same object.
 */
#include "battle/monsters/monster_field.h"
#include "characters/monsters/boss_patterns.h"
#include "engine/animation/animator.h"
#include "engine/navigation/nav_obstacle.h"
#include "rules/maps/map_helper.h"

namespace {

class BossTest : public MonsterField
{
protected:
    // Until it happens or the time is over.
    static bool Await(const std::function<bool()>& happens, float seconds = 30)
    {
        // Counts 60 frames to the second, so 0.5 seconds are 30 steps. The condition is asked
        // before each step and once more at the end; if it holds already, no time passes.
        for (int frames = Round(seconds * 60); frames > 0 && !happens(); --frames)
            Loop::Step();
        return happens();
    }
    // Keeps a reference to the boss but a copy of the name, so the boss has to outlive the
    // returned function.
    static std::function<bool()> Shows(const Unit& boss, const std::string& state)
    {
        return [&boss, state] { return boss.IsAnimationPlaying(state); };
    }
    static int Shots(ProjectTileType type) { return ProjectTileManager::GetProjectTileCount(type); }
    static void SetRatio(BattleEntity& fighter, float ratio) { fighter.SetHp(fighter.GetFullHp() * ratio); }
};

} // namespace

TEST_F(BossTest, EachUsesWhatItIsKnownFor)
{
    struct Case
    {
        int type;
        ProjectTileType shot;
        int count; // at once
    };
    using enum ProjectTileType;
    constexpr Case kCases[] = {
        {351, Boss_01_ProjectTile, 8},  {353, Boss_01_ProjectTile, 4}, {354, Boss_01_ProjectTile, 8},
        {361, EfSkill_Boss_A_1, 3},     {362, EfSkill_Boss_A_2, 3},    {363, EfSkill_Boss_A_3, 4},
        {364, EfSkill_Boss_A_4, 1},     {365, EfSkill_Boss_A_5, 1},    {366, EfSkill_Boss_A_6, 1},
        {367, EfSkill_Boss_A_7, 6},     {368, EfSkill_Boss_A_8, 2},    {374, EfSkill_Boss_B_4, 1},
        {380, EfSkill_Boss_B_10, 4},    {381, EfSkill_Boss_B_11, 4},   {391, EfSkill_Boss_R3_4, 1},
        {3108, Boss_01_ProjectTile, 4},
    };
    PlaceDummy({1, 1}); // somebody else to strike
    for (const auto& [type, shot, count] : kCases) {
        SCOPED_TRACE(type);
        Strengthen(hero()); // some take a share of his hit points
        Monster& boss = PlaceMonster(type, {5, 0}, kPlenty);
        EXPECT_TRUE(Await([&, wanted = shot, atLeast = count] { return Shots(wanted) >= atLeast; }, 40));
        boss.Dead();
        Run(3);
        // Several types share a shot: the 8 of type 351 would otherwise satisfy the 4 that type
        // 353 has to fire itself.
        ProjectTileManager::HideAll(shot);
    }
}

TEST_F(BossTest, WalksOutOfTheObstacleThatItHasTrampledInto)
{
    constexpr float kStride = 0.2f;
    Monster& boss = PlaceMonster(351, {8, 0}, kPlenty);
    Run(kArrival);
    auto& rocks = NewObject("rocks").Add<NavObstacle>();
    rocks.size = {3, 3};
    rocks.object->SetPosition({8, 0});
    Run(0.1f);
    // Put back in the middle, since it may have walked towards the hero before the rocks were
    // there.
    boss.SetPos({8, 0});
    ASSERT_FALSE(boss.IsOnNavMesh(1));
    for (int frame = 0; frame < 600 && !boss.IsOnNavMesh(0.1f); ++frame) {
        const Vec2 before = boss.GetPos();
        Loop::Step();
        // The limit for each frame tells walking out from being moved to the edge in one leap.
        ASSERT_LT(Distance(boss.GetPos(), before), kStride);
    }
    EXPECT_TRUE(boss.IsOnNavMesh(0.1f));
}

TEST_F(BossTest, IsReachedInsideAnObstacle)
{
    const Ref<Object> wall = Instantiate("Object_Wall", nullptr, {.position = Vec2{8, 0}, .active = true});
    wall->Add<NavObstacle>().size = {1.9f, 1.7f};
    Monster& boss = PlaceMonster(351, {8, 0}, kPlenty);
    // Without speed it cannot leave the wall, so the attacker has to reach it there. The hero is
    // stunned, which leaves the unit placed below to do the damage.
    boss.SetMoveSpeed(0);
    Strengthen(Place(414, A, {4, 0})); // a unit with a short range
    Run(kArrival);
    ASSERT_FALSE(boss.IsOnNavMesh(1));
    EXPECT_TRUE(Await([&boss] { return boss.GetHpRatio() < 1; }, 5));
}

TEST_F(BossTest, JumpsOutOfReachAndLandsWhereTheHeroStood)
{
    Monster& boss = PlaceMonster(375, {6, 0}, kPlenty);
    ASSERT_TRUE(Await(Shows(boss, "Skill1_Jump")));
    Loop::Step();
    EXPECT_TRUE(boss.IsNotTargetAble());
    const float hp = boss.GetHp();
    // The blow is twice the boss's full hit points, so unchanged hit points show that it was
    // ignored altogether.
    Kill(boss);
    EXPECT_EQ(boss.GetHp(), hp);
    boss.AddCC(CC::Stun(0.5f)); // must not bring it back among its enemies
    EXPECT_FALSE(boss.GetCollider2D()->Enabled());

    hero().SetPos({-5, 3});
    Run(0.8f); // it is in the air
    // Read before the hero is moved again: the landing has to use this place, not the one he goes
    // to while the boss comes down.
    const Vec2 stood = hero().GetPos();
    hero().SetPos({5, 5});
    ASSERT_TRUE(Await(Shows(boss, "Skill1_Down"), 3));
    EXPECT_LT(Distance(boss.GetPos(), stood), 0.1f);
    Run(1);
    EXPECT_FALSE(boss.IsNotTargetAble());

    // A boss that was removed in mid-air starts afresh when it is used again.
    ASSERT_TRUE(Await(Shows(boss, "Skill1_Jump")));
    Run(1);
    boss.Dead();
    // The same address proves that the boss was reused. Being a target again, and not landing in
    // the next seconds, shows that the old jump was dropped.
    ASSERT_EQ(&PlaceMonster(375, {8, 8}), &boss);
    Run(kArrival);
    EXPECT_FALSE(boss.IsNotTargetAble());
    Run(2.5f);
    EXPECT_FALSE(boss.IsAnimationPlaying("Skill1_Down"));
}

TEST_F(BossTest, TheFirstStageTeachesToLeaveTheCircle)
{
    Monster& boss = PlaceMonster(static_cast<int>(MapHelper::GetData(11).GetMonFromKey("MidBoss")), {4, 0}, kPlenty);
    // Returns the share of his full hit points that the hero loses in one jump. He is healed
    // first, so the two calls don't add up.
    const auto landOn = [&](Vec2 goal) { // the hero walks there while the circle closes
        EXPECT_TRUE(Await(Shows(boss, "Skill1_Jump")));
        Run(1); // the circle has his place
        SetRatio(hero(), 1);
        hero().SetPos(goal);
        EXPECT_TRUE(Await(Shows(boss, "Skill1_Down"), 3));
        Run(0.5f);
        return 1 - hero().GetHpRatio();
    };
    const Vec2 stands = hero().GetPos();
    const float share = landOn(stands);
    // The hero has 1e7 hit points and the boss was placed with an attack of 10, so losing a third
    // of them takes a blow that goes by his full hit points.
    EXPECT_GT(share, 0.3f);
    EXPECT_LT(share, 0.6f);
    EXPECT_LT(landOn(stands + Vec2{0, -3}), 0.01f);
}

TEST_F(BossTest, StrikesNobodyAsAllEnemiesAreCleared)
{
    PlaceMonster(364, {5, 0}, kPlenty);
    const auto aims = [] {
        return std::ranges::any_of(EfTr::GetTr(EfTrType::World)->AllBelow<EffectBase>(true), [](const auto* effect) {
            return effect->GetEfType() == Ef_Type::EfSkill_Boss_A_4_Sign;
        });
    };
    ASSERT_TRUE(Await(aims));
    // Called while the sign is showing, so the strike is already on its way and has to be called
    // off together with its sign.
    UnitManager::KillAllEnemy();
    EXPECT_EQ(Shots(ProjectTileType::EfSkill_Boss_A_4), 0);
    EXPECT_FALSE(aims());
}

TEST_F(BossTest, RushesThroughTheHeroButNotInItsNextLife)
{
    Monster& boss = PlaceMonster(3107, {7, 0}, 1000, 10);
    boss.SetMoveSpeed(0);
    ASSERT_TRUE(Await(Shows(boss, "Skill_Gauge")));
    Run(2.1f);
    // The rush goes a fifth of the distance beyond the hero at x = 0: from 7 it ends at -1.4.
    EXPECT_NEAR(boss.GetPos().x, -0.2f * 7, 0.3f);
    // The attack of 10 times the map's factor of 3. A second hit on the way through would make it
    // 60.
    EXPECT_FLOAT_EQ(Lost(hero()), 30) << "once";

    ASSERT_TRUE(Await(Shows(boss, "Skill_Gauge")));
    Run(1.2f); // under way
    boss.Dead();
    ASSERT_EQ(&PlaceMonster(3107, {-8, -8}), &boss);
    Run(0.3f);
    EXPECT_EQ(boss.GetPos(), Vec2(-8, -8));
}

TEST_F(BossTest, RushesStayInsideTheFence)
{
    hero().Teleport({-8.5f, 0});
    Monster& boss = PlaceMonster(3107, {8, 0});
    ASSERT_TRUE(Await(Shows(boss, "Skill_Gauge")));
    Run(2.1f);
    // From 8 to the hero at -8.5 are 16.5, and a fifth more would end near -11.8. The map's
    // corners at -9 stop it.
    EXPECT_NEAR(boss.GetPos().x, -9, 0.1f);
}

TEST_F(BossTest, RageEndsWithTheLife)
{
    Tables::Change(Chart::Chart_Unit, 365, {{"Value_3", "1"}, {"Value_1", "1000"}});
    // Leaves out the boss itself. The size is unsigned, so this may be asked only while some unit
    // of team B is there; with none it would wrap to a huge number.
    const auto helpers = [] { return UnitManager::GetUnits(B).size() - 1; };
    Monster& boss = PlaceMonster(365, {9, 0}, kPlenty);
    Run(3);
    EXPECT_EQ(helpers(), 0u);
    SetRatio(boss, 0.3f);
    Run(4);
    EXPECT_GE(helpers(), 2u);

    for (BattleEntity* fighter : UnitManager::GetUnits(B))
        fighter->Dead();
    Run(3); // helpers that were on their way arrive
    for (BattleEntity* fighter : UnitManager::GetUnits(B))
        fighter->Dead();
    ASSERT_EQ(&PlaceMonster(365, {9, 0}, kPlenty), &boss);
    Run(4);
    EXPECT_EQ(helpers(), 0u);
}

TEST_F(BossTest, QueensBringMoreWhenTheyAreHurt)
{
    const auto brood = [] { return UnitManager::GetUnits(B, UnitType::Boss_6_Token); };
    Monster& queen = PlaceMonster(356, {8, 0});
    for (const auto& [ratio, count] : {std::pair{1.0f, 2u}, std::pair{0.5f, 4u}}) {
        SetRatio(queen, ratio);
        ASSERT_TRUE(Await([&] { return !brood().empty(); }));
        // Gives the whole brood time to appear, as the wait ends with the first of them.
        Run(0.1f);
        ASSERT_EQ(brood().size(), count);
        for (BattleEntity* token : brood()) {
            token->SetStats(); // as an offer makes it do
            // The queen's 1000 hit points are doubled by the map, so each token has 2000 * 0.08 =
            // 160, and working out its stats again must not change that.
            EXPECT_FLOAT_EQ(token->GetHp(), queen.GetFullHp() * 0.08f);
            token->Dead();
        }
    }
}

TEST_F(BossTest, LightsCountDownToTheBurst)
{
    Monster& boss = PlaceMonster(381, {1, 0}, kPlenty);
    const Object& lights = *boss.object->FindBelow("lights");
    const auto lit = [&] { return std::ranges::count_if(lights.Children(), &Object::ActiveSelf); };
    // Each round waits for the next change, whatever it is, so a skipped or repeated number fails.
    // After the last light goes out, four come on again together with the four shots.
    for (const int left : {3, 2, 1, 0, 4, 3}) {
        const auto before = lit();
        ASSERT_TRUE(Await([&] { return lit() != before; }));
        EXPECT_EQ(lit(), left);
        if (left == 4) {
            EXPECT_EQ(Shots(ProjectTileType::EfSkill_Boss_B_11), 4);
        }
    }
}

TEST_F(BossTest, ShowersFollowTheQuartersThatAreGone)
{
    Tables::Change(Chart::Chart_Unit, 363, {{"Value_1", "1"}, {"Value_2", "1"}});
    Monster& boss = PlaceMonster(363, {1, 0}, kPlenty);
    Run(kArrival);
    SetRatio(boss, 0.1f);
    const auto land = [&] {
        Strengthen(hero()); // his numbers are worked out anew when he gains a level
        EXPECT_TRUE(Await(Shows(boss, "Skill1_Down")));
        Run(1);
        // Writes back the same value: the ratio stays as it is, and just the call itself can set
        // something off.
        boss.SetHp(boss.GetHp());
        Run(4);
        const auto helpers = UnitManager::GetUnits(B).size() - 1;
        for (BattleEntity* fighter : UnitManager::GetUnits(B))
            if (fighter != &boss)
                fighter->Dead();
        return helpers;
    };
    // At a tenth of its hit points three quarters are gone, so three landings bring 21 helpers
    // each and the fourth brings none.
    EXPECT_EQ(land(), 21u);
    EXPECT_EQ(land(), 21u);
    EXPECT_EQ(land(), 21u);
    EXPECT_EQ(land(), 0u);
}
