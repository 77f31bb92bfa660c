/*
 * Puts slows, changes of attack speed, stuns, pushes and taunts on fighters and checks how they
 * combine, run out and end with a life. A single fighter of team A stands at the origin, already
 * awake when a test begins. Effects are added through AddCC, where a duration of 0 means without
 * end, and the tests then read the resulting speed, state or signs. Enemies are placed where a
 * test needs them, so in the other tests nothing disturbs the fighter.
 */
#include "battle/battlefield.h"
#include "rules/stats/stat_type.h"

namespace {

class CrowdControls : public Battlefield
{
protected:
    // The member below is initialized before this body runs, so the unit is there and uses the
    // time to wake up.
    CrowdControls() { Run(kArrival); }

    // The value is a change in percent: -10 takes a tenth off the speed.
    static CC Slow(CrowdControl source, float duration, float value)
    {
        return CC::Of(CrowdControl::Slow, source, duration, value);
    }

    Unit& unit = Place(201, A, {});
};

} // namespace

TEST_F(CrowdControls, SourcesAddUpAndEachKeepsItsStrongest)
{
    unit.AddCC(Slow(CrowdControl::Slow_ByStat, 1, -10));
    unit.AddCC(Slow(CrowdControl::Slow_ByMushroom, 1, -20));
    unit.AddCC(Slow(CrowdControl::Slow_ByMushroom, 3, -5));
    unit.AddCC(Slow(CrowdControl::Slow_ByMushroom, 2, -5)); // a short one cuts no longer one off
    // The stat gives -10 and the mushroom the strongest of its three, -20. Within a source values
    // are not summed, between sources they are.
    EXPECT_FLOAT_EQ(unit.GetCCValue(CrowdControl::Slow), -30);
    EXPECT_EQ(unit.GetCCCnt(), 2);
    const CC* merged = unit.GetCC(CrowdControl::Slow, static_cast<int>(CrowdControl::Slow_ByMushroom));
    ASSERT_NE(merged, nullptr);
    EXPECT_EQ(merged->stack, 3);
    // The longest of 1, 3 and 2 seconds, while the strength still comes from the first one, which
    // was to last only 1.
    EXPECT_FLOAT_EQ(merged->duration, 3);
    EXPECT_FLOAT_EQ(unit.GetMoveSpeed(), unit.GetBattleData().moveSpeed * 0.7f);
}

TEST_F(CrowdControls, NobodyWalksBackwards)
{
    unit.AddCC(Slow(CrowdControl::Slow_BySUnit22, 0, -60));
    unit.AddCC(Slow(CrowdControl::Slow_BySUnit30, 0, -60));
    // Together they make -120 percent, which has to stop at a standstill.
    EXPECT_EQ(unit.GetMoveSpeed(), 0);
}

TEST_F(CrowdControls, AttackSpeedMultiplies)
{
    const float interval = unit.GetAspd();
    unit.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_BySUnit12, 0, 50));
    unit.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByStat, 0, -50));
    // The factors 1.5 and 0.5 give 0.75, where a sum of the two would have cancelled out. A lower
    // speed means a longer interval, hence the division.
    EXPECT_FLOAT_EQ(unit.GetAspd(), interval / 0.75f);
    unit.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByHero, 0, -100)); // would stop it for ever
    // A factor of 0 would divide by zero, so this one has no influence.
    EXPECT_FLOAT_EQ(unit.GetAspd(), interval / 0.75f);
    unit.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdUp_ByAdrenaline, 0, 10000));
    unit.ResetCoolTime();
    // However fast the attacks get, the wait does not fall below 0.1 seconds. The reduction after
    // it takes 30 percent of what is left and may go lower.
    EXPECT_FLOAT_EQ(unit.GetBattleData().coolTime, 0.1f);
    unit.ReduceCoolTime(30);
    EXPECT_FLOAT_EQ(unit.GetBattleData().coolTime, 0.07f);
}

TEST_F(CrowdControls, TimeIsTakenOffInSteps)
{
    unit.InitCC();
    Loop::Step(0.1f); // the next step begins here
    unit.AddCC(Slow(CrowdControl::Slow_ByStat, 0.25f, -10));
    unit.AddCC(Slow(CrowdControl::Slow_ByMushroom, 0, -10)); // for ever
    int frames = 0;
    while (unit.GetCCCnt() == 2 && frames < 100) {
        Loop::Step(0.04f);
        ++frames;
    }
    // Time is taken off once 0.1 seconds have gathered, and the count then starts afresh. Three
    // frames of 0.04 make one such step, and 0.25 seconds need three steps, so it takes nine
    // frames and not seven.
    EXPECT_EQ(frames, 9);
    Run(5);
    EXPECT_TRUE(unit.IsCC(CrowdControl::Slow));
}

TEST_F(CrowdControls, AStunStopsAndThenTheFightGoesOn)
{
    Unit& enemy = Place(201, B, {0.9f, 0});
    // The full hit points come first, as SetHp is capped by them. With this many neither fighter
    // dies during the test.
    enemy.SetFullHp(1e6f);
    enemy.SetHp(1e6f);
    unit.SetFullHp(1e6f);
    unit.SetHp(1e6f);
    Run(2);
    ASSERT_EQ(unit.GetState(), BattleEntity::State::Atk);
    const auto dealt = [&] { return StatisticsManager::GetStatistics(A, unit.unitType); };

    unit.AddCC(CC::Stun(2));
    Run(0.5f); // a blow that had already begun may still land
    float before = dealt();
    // Makes 1.9 seconds in all, just short of the stun's 2.
    Run(1.4f);
    EXPECT_EQ(dealt(), before);
    Run(3);
    EXPECT_GT(dealt(), before);

    Give(unit, StatType::Stun_Per_Down, {100}); // evades each stun and fights on
    before = dealt();
    // AddCC returns false for an effect that was evaded, and the state is not even interrupted.
    EXPECT_FALSE(unit.AddCC(CC::Stun(100)));
    EXPECT_EQ(unit.GetState(), BattleEntity::State::Atk);
    Run(3);
    EXPECT_GT(dealt(), before);
}

TEST_F(CrowdControls, KnockBackPushesEvenTheStunned)
{
    unit.AddCC(CC::Stun(1));
    unit.AddCC(CC::KnockBack({-1, 0}, 0.5f));
    Run(0.4f);
    EXPECT_LT(unit.GetPos().x, -0.3f);
}

TEST_F(CrowdControls, ATauntEndsWithItsTaunter)
{
    // A taunt without end and a long one must both go when the taunter dies, as neither would run
    // out in time.
    for (const float duration : {0.0f, 100.0f}) {
        Unit& first = Place(201, B, {5, 0});
        Unit& second = Place(202, B, {9, 0});
        unit.AddCC(CC::Taunt(duration, first));
        first.Dead();
        // The first taunter is dead by now, so the second must take its place.
        unit.AddCC(CC::Taunt(duration, second));
        EXPECT_EQ(unit.GetTaunter(), &second);
        second.Dead();
        Run(0.3f);
        EXPECT_FALSE(unit.IsCC(CrowdControl::Taunt));
        EXPECT_FALSE(unit.IsEf(Ef_Type::Ef_Taunt));
    }
}

// A sign over each of a crowd would hide it.
TEST_F(CrowdControls, OrdinaryMonstersShareTheirSigns)
{
    std::vector<Unit*> crowd;
    // Four rows of four, 0.7 apart, form one crowd. The lone monster stands 16 units away from it
    // and so needs a sign of its own.
    for (int i = 0; i < 16; ++i)
        crowd.push_back(
            &Place(1001, B, Vec2{static_cast<float>(i % 4), static_cast<float>(i / 4)} * 0.7f + Vec2{8, 0}));
    Unit& alone = Place(1001, B, {-8, 0});
    Run(kArrival);
    const auto marked = [&] { return std::ranges::count_if(crowd, [](Unit* m) { return m->IsEf(Ef_Type::Ef_Stun); }); };
    for (BattleEntity* enemy : UnitManager::GetUnits(B))
        enemy->AddCC(CC::Stun(5));
    Run(0.3f);
    EXPECT_TRUE(alone.IsEf(Ef_Type::Ef_Stun));
    EXPECT_GE(marked(), 1);
    EXPECT_LE(marked(), 4);
    for (Unit* monster : crowd)
        if (monster->IsEf(Ef_Type::Ef_Stun))
            monster->Dead();
    Run(0.3f);
    EXPECT_GE(marked(), 1) << "another one bears it";
    // More than the 5 seconds of the stun have passed by then, and the signs handed on must go
    // with it.
    Run(5);
    EXPECT_EQ(marked(), 0);
}

TEST_F(CrowdControls, EndWithTheLife)
{
    unit.AddCC(Slow(CrowdControl::Slow_ByStat, 0, -10));
    unit.Dead();
    Unit& again = Place(201, A, {});
    // The rest proves something only if it is the same object. The slow was without end, so
    // nothing but the new life can have removed it.
    ASSERT_EQ(&again, &unit) << "from the pool";
    EXPECT_EQ(again.GetCCCnt(), 0);
}
