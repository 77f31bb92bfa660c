/*
 * Strikes single blows by hand and checks what they cost: reductions, criticals, shields,
 * executions, splash, lifesteal and death. The attacker and its target are stunned for the whole
 * test, so no blow lands except those a test deals. Both have 1000 hit points, which makes
 * percentages easy to read. GetDamage applies a blow to the one it is called on, while Hit goes
 * through the attacker and brings its own stats into play.
 */
#include "battle/battlefield.h"
#include "battle/tables.h"
#include "rules/stats/stat_type.h"

namespace {

class Hits : public Battlefield
{
protected:
    Tables tables;

    // Two units face each other, strong enough to live through every blow.
    Hits()
    {
        Run(kArrival);
        // Done after the arrival, and with the full hit points set before the current ones, which
        // they limit.
        for (Unit* fighter : {&attacker, &target}) {
            fighter->AddCC(CC::Stun(1000)); // they strike only when told
            fighter->SetFullHp(1000);
            fighter->SetHp(1000);
        }
    }

    // The blow is really dealt: the target loses what is returned, so repeated calls wear it down.
    float DamageOf(float dmg) { return target.GetDamage({&attacker, dmg}).dmg; }

    Unit& attacker = Place(201, A, {-5, 0});
    Unit& target = Place(202, B, {5, 0});
};

} // namespace

TEST_F(Hits, StatsOfTheTargetTakeTheirPart)
{
    struct Case
    {
        StatType stat;
        std::vector<float> values;
        float damage; // left of 100
    };
    // The second value of a pair goes far beyond 100 percent and shows the floor: 1 for two of the
    // stats, but 0 for Damage_Reduction. All seven cases together cost 207 of the 1000 hit points.
    const Case cases[] = {
        {StatType::GetLessDamage, {30}, 70},          {StatType::GetLessDamage, {500}, 1},
        {StatType::Damage_Reduction, {40}, 60},       {StatType::Damage_Reduction, {400}, 0},
        {StatType::Damage_Reduced_By_Unit, {25}, 75}, {StatType::Damage_Reduced_By_Unit, {250}, 1},
        {StatType::Skip_Damage_Per, {100}, 0},
    };
    for (const Case& c : cases) {
        Give(B, c.stat, c.values);
        EXPECT_NEAR(DamageOf(100), c.damage, 0.01f) << static_cast<int>(c.stat) << " " << c.values[0];
        // Taken away again, or the cases would add up.
        StatManager::RemoveStat(c.stat, B, Stat::STAT_GLOBAL);
    }
}

TEST_F(Hits, ACriticalOneHasAllOfAUsualOneAndMore)
{
    attacker.SetCriDmg(50);
    // Chances of 0 and 100 percent leave nothing to luck.
    attacker.SetCri(0);
    const float usual = attacker.GetAttInfo(&target).dmg;
    attacker.SetCri(100);
    EXPECT_FLOAT_EQ(attacker.GetAttInfo(&target).dmg, 1.5f * usual);
}

TEST_F(Hits, HurtNobodyWhileAFightIsPrepared)
{
    MapManager::Prepare();
    // The blow is refused as a whole: nothing is reported and nothing is taken off.
    EXPECT_EQ(DamageOf(100), 0);
    EXPECT_EQ(target.GetHp(), 1000);
}

TEST_F(Hits, ShieldsHalveWhatTheyAreMadeFor)
{
    Unit& archer = Place(203, A, {-8, 0});
    const auto damages = [&](const char* shield) {
        // The target was placed long before, so the shield must be looked up at the time of the
        // blow. Type 1 halves what the archer deals, type 2 what the attacker beside it deals.
        Tables::Change(Chart::Chart_Unit, 202, {{"ShieldType", shield}});
        return std::pair(target.GetDamage({&archer, 100}).dmg, target.GetDamage({&attacker, 100}).dmg);
    };
    EXPECT_EQ(damages("0"), std::pair(100.0f, 100.0f));
    EXPECT_EQ(damages("1"), std::pair(50.0f, 100.0f));
    EXPECT_EQ(damages("2"), std::pair(100.0f, 50.0f));
}

TEST_F(Hits, ExecutionKillsAllButBosses)
{
    SetDamageInfo blow(&attacker, 1);
    blow.Execution_UnderHp = 50;
    // At full hit points the limit of 50 percent is not met, and the blow takes its plain 1.
    EXPECT_FLOAT_EQ(target.GetDamage(blow).dmg, 1);
    target.SetHp(500);
    const GetDamageInfo result = target.GetDamage(blow);
    EXPECT_TRUE(result.isKillCnt);
    // At exactly half the limit is met. The damage reported is the full 1000, not the 500 that
    // were left.
    EXPECT_FLOAT_EQ(result.dmg, 1000);
    EXPECT_FALSE(target.GetDamage(blow).isKillCnt) << "dead already";

    // Changed before the fighter is placed, so that it is created as a boss.
    Tables::Change(Chart::Chart_Unit, 203, {{"Sort", "12"}});
    Unit& boss = Place(203, B, {9, 9});
    boss.EnableCollider(true);
    boss.SetFullHp(1000);
    boss.SetHp(400);
    blow.execution = true;
    blow.perDmg = 10;
    // The boss has 40 percent left, below the limit, and the blow also asks for an outright
    // execution and a share of its hit points. None of this adds to the 1.
    EXPECT_FLOAT_EQ(boss.GetDamage(blow).dmg, 1);
}

TEST_F(Hits, SplashAndLifestealLeaveTheBlowAsItWas)
{
    Unit& neighbour = Place(202, B, {5.6f, 0});
    neighbour.EnableCollider(true);
    neighbour.SetFullHp(1000);
    neighbour.SetHp(400);
    attacker.SetHp(100);
    Give(attacker, StatType::Splash_Attack, {50});
    Give(attacker, StatType::BloodSucking, {10});
    for (Unit* fighter : {&attacker, &target, &neighbour}) // new stats have set the full hit points anew
        fighter->SetFullHp(1000);
    attacker.SetHp(100);
    target.SetHp(1000);
    neighbour.SetHp(400);

    SetDamageInfo blow(&attacker, 100);
    // The splash carries the limit along: half of 100 would leave the neighbour 350, yet at 40
    // percent it is executed. The target itself is at 100 percent.
    blow.Execution_UnderHp = 45; // only the neighbour has so little left
    const GetDamageInfo result = attacker.Hit(target, blow);
    EXPECT_FLOAT_EQ(result.dmg, 100);
    EXPECT_TRUE(neighbour.IsDead());
    // A tenth of the 100 dealt to the target. What the neighbour lost heals nothing.
    EXPECT_FLOAT_EQ(attacker.GetHp(), 110);
}

TEST_F(Hits, TheKilledDieWhenTheBlowHasBeenSeenAndCannotBeHealed)
{
    const int life = target.life;
    target.GetDamage({&attacker, 5000});
    // Dead and inactive are two things: the killed stays on the field for a moment, and both heals
    // must leave it dead.
    EXPECT_TRUE(target.IsActive());
    target.HealRatio(1);
    target.HealAmount(100);
    EXPECT_TRUE(target.IsDead());
    Run(0.25f);
    EXPECT_FALSE(target.IsActive());
    EXPECT_EQ(target.life, life + 1);
    EXPECT_TRUE(UnitManager::GetUnits(B).empty());
    EXPECT_EQ(StatisticsManager::GetKillCount(A, attacker.unitType), 1);
}

TEST_F(Hits, HitPointsStayInTheirBounds)
{
    target.SetHp(2000);
    // The upper bound is the full hit points, not what was asked for.
    EXPECT_FLOAT_EQ(target.GetHp(), 1000);
    target.SetHp(0);
    EXPECT_FLOAT_EQ(target.GetHp(), -1);
    target.SetHp(-50);
    EXPECT_FLOAT_EQ(target.GetHp(), 0);
    target.SetFullHp(0);
    // With no full hit points to divide by, the ratio reads as 1.
    EXPECT_FLOAT_EQ(target.GetHpRatio(), 1);
}
