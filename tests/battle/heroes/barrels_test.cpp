/*
 * Sets a hero under automatic play among barrels. He breaks those he can reach before he turns to
 * an enemy, leaves them alone while the pad is dragged, and gives up on one that doesn't break.
 * The tests lay the barrels before Play(true) and then run time in steps, so that the order of his
 * errands shows in what is broken when.
 */
#include "battle/heroes/hero_field.h"
#include "battle/objects/oak_barrel.h"
#include "field/ground/trigger_2d.h"

namespace {

class Barrels : public HeroField
{
protected:
    static OakBarrel& Lay(Vec2 position)
    {
        return *MapObjManager::CreateMapObj<OakBarrel>(MapObjType::OakBarrel, position);
    }
};

} // namespace

TEST_F(Barrels, ComeBeforeEnemies)
{
    Hero& hero = Summon();
    Dummy({-8, 0});
    const OakBarrel &near = Lay({4, 0}), &far = Lay({7, 0});
    Play(true);
    Run(2.5f);
    EXPECT_TRUE(near.IsBroken());
    EXPECT_TRUE(Navigation::Nearest(near.GetPos(), 0.1f)) << "the way is free";
    EXPECT_FALSE(far.IsBroken());
    Run(3.5f);
    EXPECT_TRUE(far.IsBroken());
    Run(6);
    EXPECT_LT(hero.GetPos().x, -3) << "then he fights";
}

TEST_F(Barrels, AreLeftToThePlayerWhenHeSteers)
{
    Summon();
    const OakBarrel& barrel = Lay({4, 0});
    Play(true);
    // No PadDrag follows, so the beginning of a drag must be enough to hold him back.
    EventManager::Invoke_Event(UEventType::PadBeginDrag);
    Run(4);
    EXPECT_FALSE(barrel.IsBroken());
    EventManager::Invoke_Event(UEventType::PadEndDrag);
    Run(4);
    EXPECT_TRUE(barrel.IsBroken());
}

TEST_F(Barrels, ThatDontBreakAreGivenUp)
{
    Hero& hero = Summon();
    const OakBarrel& odd = Lay({4, 0});
    odd.object->GetBelow<Stay2D>()->GetCollider()->SetExcludes({~0u}); // it never notices him
    const OakBarrel& good = Lay({-6, 0});
    Play(true);
    Run(4.5f);
    EXPECT_GT(hero.GetPos().x, 1) << "he waits beside it";
    Run(5);
    EXPECT_FALSE(odd.IsBroken());
    EXPECT_TRUE(good.IsBroken());
}

TEST_F(Barrels, OutOfReachDontKeepHim)
{
    Summon();
    Lay({40, 0}); // beyond the ground
    const OakBarrel& good = Lay({-6, 0});
    Play(true);
    Run(4);
    EXPECT_TRUE(good.IsBroken());
}
