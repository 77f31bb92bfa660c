/*
 * Tests powers that reach the hero as stats and not through his kind: healing, earthquakes, auras
 * and blows that come by themselves or with his attack. Give puts a stat on his side, before or
 * after he is summoned, and it has to work either way. Where several powers are tried in a row,
 * each is removed before the next, as it would otherwise add to the following result.
 */
#include "battle/heroes/hero_field.h"
#include "rules/stats/stat_type.h"

namespace {

class Powers : public HeroField
{
};

} // namespace

TEST_F(Powers, GoRoundUntilTheyAreTakenAway)
{
    Hero& hero = Summon();
    hero.SetHp(1);
    Give(A, StatType::Hero_Heal_OtherUnit, {10, 0});
    // The first healing of 10 percent comes at once and the next after 3 seconds. At 2.9 seconds
    // there has been one, at 3.1 there have been two.
    Run(0.1f);
    const float once = hero.GetHp() - 1;
    EXPECT_FLOAT_EQ(once, hero.GetFullHp() * 0.1f);
    Run(2.8f);
    EXPECT_FLOAT_EQ(hero.GetHp(), 1 + once);
    Run(0.2f);
    EXPECT_FLOAT_EQ(hero.GetHp(), 1 + 2 * once);
    StatManager::RemoveStat(StatType::Hero_Heal_OtherUnit, A, Stat::STAT_GLOBAL);
    Run(4);
    EXPECT_FLOAT_EQ(hero.GetHp(), 1 + 2 * once);
}

TEST_F(Powers, BroughtFromOutsideWorkToo)
{
    // The stat is there before the hero, so he has to take it up when he arrives.
    Give(A, StatType::Hero_Heal_OtherUnit, {10, 0});
    Hero& hero = Summon();
    hero.SetHp(1);
    Run(3.1f);
    EXPECT_GT(hero.GetHp(), 1);
}

TEST_F(Powers, TwoSourcesOfEarthquakesAreNotSlowerThanOne)
{
    Summon();
    Unit& enemy = Dummy({1, 0});
    // The dummy's long stun would otherwise be counted as the work of the earthquakes.
    enemy.RemoveCC(CrowdControl::Stun, 0);
    for (const int source : {308, Stat::STAT_GLOBAL})
        StatManager::AddStat(StatType::Hero_Earthquake, A, Stat(StatType::Hero_Earthquake, source, {2, 1}));
    float stunned = 0;
    // Takes 38 samples, 0.1 seconds apart. A single stun of two seconds would give only about 2,
    // so more than 3 needs another that follows closely.
    for (int i = 0; i < 38; ++i, Run(0.1f))
        stunned += enemy.IsCC(CrowdControl::Stun) ? 0.1f : 0;
    EXPECT_GT(stunned, 3) << "two seconds at each, which come every two seconds";
}

TEST_F(Powers, TheHeroGetsMoreWhenHeAloneIsWounded)
{
    Give(A, StatType::Hero_Heal_OtherUnit, {10, 20});
    Hero& hero = Summon();
    // Starts from a health of 1 and runs for 3 seconds, the time between two healings, so that one
    // of them falls into each measurement. The result is a share of his full health.
    const auto healed = [&] {
        hero.SetHp(1);
        Run(3);
        return (hero.GetHp() - 1) / hero.GetFullHp();
    };
    // Alone he gets 10 + 20 percent. As soon as a friend is wounded too, only the 10 are left for
    // him.
    EXPECT_NEAR(healed(), 0.3f, 1e-3f);
    Unit& friendly = Place(201, A, {1, 0});
    Run(kArrival);
    friendly.SetHp(1);
    EXPECT_NEAR(healed(), 0.1f, 1e-3f);
}

TEST_F(Powers, AurasEndWithTheHero)
{
    Give(A, StatType::Hero_Near_Bleed, {50});
    Hero& hero = Summon();
    GameManager::Indata().life = 2;
    Unit& enemy = Dummy({1, 0});
    EXPECT_EQ(enemy.GetCCValue(CrowdControl::Bleed), 50);
    enemy.SetPos({9, 0});
    Run(0.1f);
    EXPECT_EQ(enemy.GetCCValue(CrowdControl::Bleed), 0);
    enemy.SetPos({1, 0});
    Run(0.1f);
    EXPECT_EQ(enemy.GetCCValue(CrowdControl::Bleed), 50);
    // He still has a life left, but the bleeding must end with this death and not when the battle
    // does.
    hero.GetDamage({nullptr, 1e9f});
    EXPECT_EQ(enemy.GetCCValue(CrowdControl::Bleed), 0);
}

// Each of them strikes an enemy in range by itself; none of the tables' values matter.
TEST_F(Powers, StrikeWhoIsNear)
{
    // One power, the values it is given and the distance at which its dummy stands.
    struct Blow
    {
        StatType stat;
        std::vector<float> values;
        float distance;
    };
    const Blow kBlows[] = {{StatType::Synergy_Necromancy, {100, 0, 5}, 3},
                           {StatType::Hero_GiantPunch_Timer, {5, 100, 0, 0}, 1.2f},
                           {StatType::Synergy_ClockHand, {100, 0, 0, 2}, 1.2f}};
    for (const auto& [stat, values, distance] : kBlows) {
        Summon(UnitType::Hero_101, 301); // unarmed: he can't strike with a weapon …
        Unit& enemy = Dummy({distance, 0});
        Give(A, stat, values);
        float most = 0;
        // Runs 3 seconds frame by frame and keeps the greatest loss seen, so that a blow counts
        // even if the health comes back later.
        for (int frame = 0; frame < 180; ++frame) {
            Loop::Step();
            // Set again after each step, since an unarmed hero's attack is 0 whenever it is
            // calculated anew.
            UnitManager::GetHero()->SetAtt(10); // … but is strong
            most = std::max(most, Lost(enemy));
        }
        EXPECT_GT(most, 0) << static_cast<int>(stat);
        StatManager::RemoveStat(stat, A, Stat::STAT_GLOBAL);
        enemy.Dead();
        Run(2);
    }
}

TEST_F(Powers, JoinTheAttack)
{
    for (const auto& [stat, values] : std::initializer_list<std::pair<StatType, std::vector<float>>>{
             {StatType::Hero_MeteorWhenAttack, {100, 1000}},
             {StatType::Hero_JellyPunch, {100, 1000, 0, 0, 0}},
             {StatType::Hero_Pierce_GiantArrow, {100, 1000, 0, 0}},
             {StatType::Hero_Static_Field, {100, 100}}}) {
        Hero& hero = Summon();
        Unit &enemy = Dummy({1, 0}), &other = Dummy({1.8f, 0});
        Give(A, stat, values);
        Run(2.5f);
        // The losses of both dummies are added, so it doesn't matter which of them a power hits.
        // The sum has to be more than four times his attack.
        EXPECT_GT(Lost(enemy) + Lost(other), hero.GetAtt() * 4) << static_cast<int>(stat);
        StatManager::RemoveStat(stat, A, Stat::STAT_GLOBAL);
        enemy.Dead();
        other.Dead();
        Run(1);
    }
}
