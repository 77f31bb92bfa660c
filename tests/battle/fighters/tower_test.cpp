/*
 * Creates two towers through a TowerManager, fells one with a single point of damage from no
 * attacker, and checks that once returned it comes back alive for the other team.
 */
#include "battle/battlefield.h"
#include "characters/units/tower.h"

namespace {

class Towers : public Battlefield
{
};

} // namespace

TEST_F(Towers, ArePooledAndANexusFallsAtTheFirstHit)
{
    auto& towers = NewObject("towers").Add<TowerManager>();
    BattleEntity* first = towers.Create(static_cast<UnitType>(647), A);
    BattleEntity* second = towers.Create(static_cast<UnitType>(647), A);
    ASSERT_TRUE(first && second);
    EXPECT_NE(first, second);
    EXPECT_EQ(first->GetFullHp(), 1);
    first->GetDamage({nullptr, 1});
    EXPECT_TRUE(first->IsDead());
    towers.Return(*first);
    EXPECT_EQ(towers.Create(static_cast<UnitType>(647), B), first);
    EXPECT_FALSE(first->IsDead());
}
