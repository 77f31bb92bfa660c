/*
 * Lets ordinary units fight dummies, mostly one kind at a time, and measures what the dummies
 * lost. Awake places a unit and waits for its arrival, so the times in the tests count from when
 * it can act.
 */
#include "battle/monsters/monster_field.h"

namespace {

class BasicUnits : public MonsterField
{
protected:
    static Unit& Awake(int type, Vec2 position)
    {
        Unit& unit = Place(type, A, position);
        Run(kArrival);
        return unit;
    }
};

} // namespace

TEST_F(BasicUnits, OfTheFirstLinesStrike)
{
    Unit& enemy = PlaceDummy({6, 0}, B);
    for (const int type : {201, 202, 203, 204, 205, 206, 207, 208, 209, 212, 401, 402, 403, 404, 405,
                           406, 407, 408, 409, 410, 411, 412, 413, 414, 415, 416, 417, 418, 423, 424}) {
        SCOPED_TRACE(type);
        Strengthen(enemy);
        Unit& unit = Awake(type, {4, 0});
        Run(4);
        EXPECT_GT(Lost(enemy), 0);
        // The extra second lets shots still in the air land, so that they don't count for the next
        // type.
        unit.Dead();
        Run(1);
    }
}

TEST_F(BasicUnits, ArchersAimAtMoreWithTheirValue)
{
    // A Value_1 of 2 means two enemies besides the target, so three of the four are hit. Without
    // critical hits each loses just the archer's attack.
    Tables::Change(Chart::Chart_Unit, 203, {{"Value_1", "2"}, {"Cri", "0"}});
    std::vector<Unit*> enemies;
    for (const float y : {-1.5f, -0.5f, 0.5f, 1.5f})
        enemies.push_back(&PlaceDummy({7, y}, B));
    Unit& archer = Awake(203, {4, 0});
    const float att = archer.GetAtt();
    // Time for one volley only: a second one would double the loss and fail the comparison with
    // att.
    Run(0.8f);
    archer.Dead(); // the arrows fly on
    Run(1);
    const auto hit =
        std::ranges::count_if(enemies, [&](const Unit* enemy) { return std::abs(Lost(*enemy) - att) < 1; });
    EXPECT_EQ(hit, 3);
}

TEST_F(BasicUnits, FireBurnsAllAroundEvenWhenItsTargetIsGone)
{
    Unit& target = PlaceDummy({7, 0}, B);
    Unit& near = PlaceDummy({7.5f, 0.5f}, B);
    Unit& far = PlaceDummy({9.5f, 0}, B);
    Awake(205, {4, 0});
    // Waits for the shot to exist, at most 200 frames, so that the target dies while the fire is
    // on its way. The near dummy stands 0.7 from the target, the far one 2.5.
    for (int i = 0; i < 200 && ProjectTileManager::GetProjectTileCount(ProjectTileType::Unit_05_Ef) == 0; ++i)
        Loop::Step();
    target.Dead();
    Run(0.5f);
    EXPECT_GT(Lost(near), 0);
    EXPECT_EQ(Lost(far), 0);
}

TEST_F(BasicUnits, SkeletonsRiseBesideALivingHero)
{
    Tables::Change(Chart::Chart_Unit, 204, {{"Value_1", "100"}});
    const auto skeletons = [] { return UnitManager::GetUnits(A, UnitType::Unit_04); };
    Kill(Awake(204, {6, 0}));
    Run(0.3f);
    ASSERT_EQ(skeletons().size(), 1u);
    EXPECT_LT(Distance(skeletons()[0]->GetPos(), hero().GetPos()), 0.5f);

    // With the hero down, the risen skeleton's own death must bring no other.
    hero().SetHp(0);
    Run(kArrival);
    Kill(*skeletons()[0]);
    Run(0.3f);
    EXPECT_TRUE(skeletons().empty());
}
