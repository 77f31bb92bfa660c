/*
 * Arms a hero with one weapon after another and judges it by what the dummies around him have
 * lost, and after how many frames. The tests place dummies, grant stats or change table rows, then
 * step the loop until a hit lands. Table changes come before the summoning, while stats may also
 * be granted in mid-fight.
 */
#include "battle/heroes/hero_field.h"
#include "characters/heroes/main_weapon.h"
#include "rules/items/item_helper.h"
#include "rules/stats/stat_type.h"

namespace {

class Weapons : public HeroField
{
protected:
    // Frames until the condition holds, at most those of 10 seconds.
    template <class Condition>
    static int Await(const Condition& condition)
    {
        int frames = 0;
        // The condition is asked before the first step, so one that already holds costs 0 frames.
        // A condition that fails to come yields 600, which breaks the upper bounds the tests set,
        // such as 180.
        for (; !condition() && frames < 600; ++frames)
            Loop::Step();
        return frames;
    }
};

} // namespace

// The ways to strike differ, but each weapon must hurt who stands in its range.
TEST_F(Weapons, EachOneOfTheTablesHits)
{
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item)) {
        if (row.Int("Sort") != static_cast<int>(ItemSort::MainWeapon))
            continue;
        const Hero& hero = Summon(UnitType::Hero_101, row.id);
        ASSERT_TRUE(hero.object->GetBelow<MainWeapon>()) << row.id;
        // The dummy stands exactly at the edge of the range, the hardest place still to be hit.
        Unit& enemy = Dummy({hero.GetRange(), 0});
        EXPECT_LT(Await([&] { return Lost(enemy) > 0; }), 180) << row.id;
        enemy.Dead();
    }
}

TEST_F(Weapons, SendOneShotToEachTarget)
{
    std::vector<Unit*> enemies;
    for (int i = 0; i < 4; ++i)
        enemies.push_back(&Dummy(Vec2::FromAngle(static_cast<float>(i) * 20) * 2));
    // The fraction must not bring a third shot: 1.7 has to end in two struck enemies out of four.
    Give(A, StatType::Hero_ProjectTile_Up, {1.7f});
    Summon(UnitType::Hero_101, 111);
    Await([&] { return Lost(*enemies[0]) > 0; });
    // Gives the other shots of the volley time to land after the first.
    Run(0.2f);
    EXPECT_EQ(std::ranges::count_if(enemies, [](const Unit* enemy) { return Lost(*enemy) > 0; }), 2);
}

TEST_F(Weapons, SplashReachesThoseNearby)
{
    Unit &aimedAt = Dummy({2, 0}), &beside = Dummy({2.9f, 0}), &away = Dummy({2, 2.6f});
    Summon(UnitType::Hero_101, 134); // with twice the reach
    Await([&] { return Lost(aimedAt) > 0; });
    // Checked in the very frame in which the target was hit, so the splash has to hurt at once.
    // This dummy is 0.9 from the target, the other one 2.6.
    EXPECT_GT(Lost(beside), 0);
    EXPECT_EQ(Lost(away), 0);
}

TEST_F(Weapons, ALargerAxeSweepsFurther)
{
    Unit &near = Dummy({1.5f, 0}), &far = Dummy({-2.7f, 0});
    Summon(UnitType::Hero_101, 123);
    Await([&] { return Lost(near) > 0; });
    // One more second lets the axe come round, so that the miss is due to its size and not to the
    // time.
    Run(1);
    EXPECT_EQ(Lost(far), 0);
    Give(A, StatType::Hero_Projecttile_Size, {1.5f});
    EXPECT_LT(Await([&] { return Lost(far) > 0; }), 180);
}

TEST_F(Weapons, AxesSweepAsFarAsTheHeroStands)
{
    Give(A, StatType::Hero_Range, {0.3f});
    const Hero& hero = Summon(UnitType::Hero_101, 123);
    // The range is read after the bonus was given, so the dummy stands 0.2 beyond the enlarged
    // range.
    const Unit& enemy = Dummy({0, -hero.GetRange() - 0.2f});
    Run(3);
    EXPECT_GT(Lost(enemy), 0);
}

TEST_F(Weapons, AxesStrikeMoreOftenWhenTheyStrikeTwice)
{
    const Unit& enemy = Dummy({1.5f, 0});
    Summon(UnitType::Hero_101, 123);
    const auto lostIn = [&](float seconds) {
        const float before = Lost(enemy);
        Run(seconds);
        return Lost(enemy) - before;
    };
    const float once = lostIn(6);
    Give(A, StatType::Hero_DoubleAttPer, {90});
    EXPECT_GT(lostIn(6), 1.5f * once);
}

TEST_F(Weapons, CannonsReloadWhenTheMagazineIsEmpty)
{
    tables.Change(Chart::Chart_Item, 181, {{"Value_3", "3"}, {"Value_4", "4"}});
    const Unit& enemy = Dummy({2, 0});
    Dummy({-2, 0});
    Give(A, StatType::Hero_ProjectTile_Up, {1}); // so that the third shot isn't the last of its volley
    Give(A, StatType::Hero_DoubleAttPer, {100}); // hurries all but the reloading
    Summon(UnitType::Hero_101, 181);
    // The inner capture is taken anew at each call, so each call waits for a further hit and not
    // for the first one.
    const auto untilHit = [&] { return Await([&, before = Lost(enemy)] { return Lost(enemy) > before; }); };
    untilHit();
    EXPECT_LT(untilHit(), 60);
    const int pause = untilHit();
    // The reload of 4 seconds is 240 frames, which the bounds of 200 and 260 enclose.
    EXPECT_GT(pause, 200);
    EXPECT_LT(pause, 260);
}

TEST_F(Weapons, TheBlasterFiresForAWhile)
{
    tables.Change(Chart::Chart_Item, 185, {{"Value_3", "2"}, {"Value_4", "5"}});
    Dummy({2, 0});
    Hero& hero = Summon(UnitType::Hero_101, 185);
    // The limit of 3 lies below the pause of 5, so it tells the long pause from shorter waits.
    const auto isCooling = [&] { return hero.GetBattleData().coolTime > 3; };
    Await(isCooling);
    const int fire = Await([&] { return !isCooling(); }) + Await(isCooling);
    EXPECT_NEAR(fire, (5 + 2) * 60, 60) << "from one pause to the next";
}
