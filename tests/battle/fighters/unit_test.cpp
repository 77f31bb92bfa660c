/*
 * Lets fighters walk, choose targets, return when recalled and grow by stats, synergies and kills,
 * and checks the bars and rings drawn on them. Most tests place a few fighters, run the loop for
 * the arrival and a little longer, and then read state, position or values. Where a test needs a
 * fixed target, it takes away its speed or stuns it. Stats and synergies are given to a team or a
 * kind after the fighters are placed, who must take them up while they live. Dead fighters return
 * to a pool, and several tests rely on getting the same object again.
 */
#include "battle/battlefield.h"
#include "battle/synergies/synergy_manager.h"
#include "engine/drawing/sprite.h"
#include "engine/objects/world.h"
#include "field/effects/hp_bar.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

namespace {

class Units : public Battlefield
{
};

// Turns fighters into the ids they were placed with, so that a failed comparison prints readable
// numbers instead of addresses.
std::vector<int> Ids(const std::vector<BattleEntity*>& fighters)
{
    std::vector<int> ids;
    for (const BattleEntity* fighter : fighters)
        ids.push_back(fighter->GetId());
    return ids;
}
using List = std::vector<int>;

} // namespace

TEST_F(Units, WalkToTheEnemyAndStrikeIt)
{
    Unit& unit = Place(201, A, {-3, 0});
    Unit& enemy = Place(1001, B, {3, 1}, {.hp = 1000});
    EXPECT_TRUE(enemy.IsNotTargetAble()) << "still arriving";
    Run(kArrival);
    EXPECT_FALSE(enemy.IsNotTargetAble());
    // It stands still from here on, so it is the unit that has to cover the distance.
    enemy.SetMoveSpeed(0);
    Run(5);
    EXPECT_EQ(unit.GetState(), BattleEntity::State::Atk);
    EXPECT_EQ(unit.dir, Dir::Right);
    EXPECT_LT(enemy.GetHpRatio(), 1);
}

TEST_F(Units, GetRoundThoseWhoStandInTheirWay)
{
    Unit& target = Place(201, A, {});
    Unit& walker = Place(1001, B, {6, 0});
    // Seven monsters from -1.8 to 1.8, closer together than a walker could pass, stand right
    // between it and its target.
    for (float y = -1.8f; y < 2; y += 0.6f)
        Place(1001, B, {3.5f, y}).SetMoveSpeed(0);
    Run(kArrival);
    // Stunned for the whole test, the wall neither fights nor makes way. The target is held too,
    // so a walker beyond the wall has gone round it.
    for (BattleEntity* fighter : UnitManager::GetUnits(B))
        if (fighter != &walker)
            fighter->AddCC(CC::Stun(1000));
    target.AddCC(CC::Stun(1000));
    Run(20);
    EXPECT_LT(walker.GetPos().x, 2);
}

TEST_F(Units, TurnToTheNextEnemyAtOnce)
{
    Unit& unit = Place(203, A, {});
    Unit& near = Place(201, B, {8, 0});
    Unit& far = Place(201, B, {-12, 0});
    Run(kArrival + 0.2f);
    ASSERT_EQ(unit.target, &near);
    near.Dead();
    // Three frames: the new target must not wait for some slower search.
    Run(0.05f);
    EXPECT_EQ(unit.target, &far);
}

TEST_F(Units, ReusedFightersAreNotTakenForTheOldOnes)
{
    Unit& archer = Place(203, A, {});
    Unit& enemy = Place(201, B, {3, 0});
    Run(kArrival + 0.2f);
    ASSERT_EQ(archer.GetValidRangeUnits().size(), 1u);
    enemy.Dead();
    // The same object now lives again, far out of range. An archer that remembered the address
    // alone would still count it as near.
    ASSERT_EQ(&Place(201, B, {20, 0}), &enemy);
    Run(kArrival + 0.2f);
    EXPECT_TRUE(archer.GetValidRangeUnits().empty());
    EXPECT_EQ(archer.GetState(), BattleEntity::State::Move);
}

TEST_F(Units, HurryBackWhenRecalledAndPassEnemies)
{
    Unit& unit = Place(201, A, {12, 0}); // without a hero they gather at the origin
    Place(201, B, {8, 1}).SetMoveSpeed(0);
    Run(kArrival);
    const float pace = unit.GetMoveSpeed();
    unit.RecallToHero();
    ASSERT_EQ(unit.GetState(), BattleEntity::State::Move_Force);
    EXPECT_FLOAT_EQ(unit.GetMoveSpeed(), pace * 5);
    // A fighter on its way back cannot be talked into another state.
    unit.SetState(BattleEntity::State::Atk);
    EXPECT_EQ(unit.GetState(), BattleEntity::State::Move_Force);
    // Time enough for 11 of the 12 units at five times the pace. At the usual pace it would have
    // come little more than 2 units nearer.
    Run(11 / (pace * 5));
    EXPECT_LT(unit.GetPos().Length(), 2.5f);
    EXPECT_NE(unit.GetState(), BattleEntity::State::Move_Force);
}

TEST_F(Units, FightOnWhenTheyCannotComeAlong)
{
    constexpr int kTotem = 232, kShadowCat = 632;
    for (const int type : {kTotem, kShadowCat}) {
        SCOPED_TRACE(type);
        Unit& unit = Place(type, A, {12, 0}); // without a hero they gather at the origin
        Unit& enemy = Place(1001, B, {13, 0}, {.hp = 1e6f});
        // The enemy stands one unit away with a million hit points, so it is under attack before
        // the recall and survives long enough to show whether the attack continues.
        Run(3);
        const float hp = enemy.GetHp();
        EXPECT_LT(hp, enemy.GetFullHp());
        unit.RecallToHero();
        Run(3);
        EXPECT_LT(enemy.GetHp(), hp);
        EXPECT_NE(unit.GetState(), BattleEntity::State::Move_Force);
        // Both go, so that the next kind meets an empty field.
        enemy.Dead();
        unit.Dead();
    }
}

TEST_F(Units, ReturnToTheNearestGround)
{
    constexpr float kEdge = 30;
    // Begins two units outside the surface, with an enemy inside to draw it in.
    Unit& unit = Place(201, A, {kEdge + 2, 5});
    Place(1001, B, {0, 5}).SetMoveSpeed(0);
    Run(kArrival + 1);
    EXPECT_NEAR(unit.GetPos().x, kEdge, 2) << "it has set out already";
}

TEST_F(Units, StayUntilANewRoomHasItsGround)
{
    Object& field = *World::SceneRoot().FindBelow("field");
    field.Get<NavSurface>()->SetEnabled(false);
    Unit& unit = Place(201, A, {-6, 3});
    Place(1001, B, {6, 3}, {.hp = 1000}).SetMoveSpeed(0);
    Run(kArrival + 1);
    // Exactly where it was placed: without a surface it must not move at all, though an enemy is
    // in sight.
    EXPECT_EQ(unit.GetPos(), Vec2(-6, 3));
    field.Get<NavSurface>()->SetEnabled(true);
    Run(1);
    EXPECT_GT(unit.GetPos().x, -6);
}

TEST_F(Units, HoldTheirGroundOnTheDefenceMap)
{
    // Set before anyone is placed. Begin sets the map anew, so the next test is not affected.
    GameManager::outData().mapId = MapHelper::GetMapID(MapType::Rank_Defense);
    Unit& unit = Place(201, A, {});
    Unit& monster = Place(1001, B, {6, 0});
    Run(kArrival + 1);
    EXPECT_EQ(unit.GetState(), BattleEntity::State::Idle);
    EXPECT_LT(unit.GetPos().Length(), 0.1f);
    // The monster still advances; the map holds back the player's units alone.
    EXPECT_LT(monster.GetPos().x, 5.9f);
}

TEST_F(Units, ChooseByPriorityThenDistanceThenOrder)
{
    const std::vector<BattleEntity*> from = {&Place(201, B, {3, 0}, {.id = 1}), &Place(201, B, {1, 0}, {.id = 2}),
                                             &Place(201, B, {-1, 0}, {.id = 3}), &Place(201, B, {5, 0}, {.id = 4})};
    Unit& me = Place(201, A, {});
    // All four are of one kind, so distance decides. Ids 2 and 3 are both 1 unit away, and the
    // earlier in the list wins.
    EXPECT_EQ(BattleHelper::FindBestTargetSingle(&me, from, {})->GetId(), 2);
    // The last argument leaves one fighter out, which brings up the other of the two.
    EXPECT_EQ(BattleHelper::FindBestTargetSingle(&me, from, {}, from[1])->GetId(), 3);
    EXPECT_EQ(Ids(BattleHelper::FindBestTarget(&me, from, {}, 3)), (List{2, 3, 1}));
    EXPECT_EQ(Ids(BattleHelper::GetFarthestUnit(from, {}, 2)), (List{4, 1}));
    const auto id = [](const BattleEntity& fighter) { return static_cast<float>(fighter.GetId()); };
    // Nine are asked for, but three remain without the excluded one, and a shorter list is
    // returned.
    EXPECT_EQ(Ids(BattleHelper::GetMaxBy(from, id, 9, from[3])), (List{3, 2, 1}));

    me.AddCC(CC::Taunt(10, *from[3]));
    // One target was asked for and two come back: the taunter goes first and takes no place from
    // the others.
    EXPECT_EQ(Ids(BattleHelper::FindBestTarget(&me, from, {}, 1)), (List{4, 2})) << "on top of the usual one";
    from[3]->Dead();
    EXPECT_EQ(BattleHelper::FindBestTargetSingle(&me, {}, {}), nullptr) << "the taunter has died";
}

TEST_F(Units, StatsSpeakToGradesDistancesAndLines)
{
    Unit& sword = Place(201, A, {});
    Unit& archer = Place(203, A, {2, 0});
    const float hp = sword.GetFullHp(), att = sword.GetAtt(), archerAtt = archer.GetAtt(), range = archer.GetRange();
    sword.SetHp(hp / 2);
    Give(A, StatType::All_Unit_Hp_Per_Up, {50});
    Give(A, StatType::Normal_Unit_Hp_Per_Up, {50});
    Give(A, StatType::Near_Unit_Atk_Per_Up, {100});
    Give(A, StatType::Stat_203_RangeUp_1, {1});
    Give(A, StatType::Legend_God_Unit_Atk_Per_Up, {1000}); // everybody reads the stats anew
    // The two bonuses of 50 percent are summed to 100, which doubles the hit points. Multiplied
    // they would give 2.25.
    EXPECT_FLOAT_EQ(sword.GetFullHp(), hp * 2);
    EXPECT_FLOAT_EQ(sword.GetHp(), hp) << "half of it, as before";
    EXPECT_FLOAT_EQ(sword.GetAtt(), att * 2);
    // The bonus for near fighters passes the archer by, just as the one to its range names its
    // kind alone.
    EXPECT_FLOAT_EQ(archer.GetAtt(), archerAtt);
    EXPECT_FLOAT_EQ(archer.GetRange(), range + 1);

    EXPECT_EQ(sword.GetProjectTileCnt(), 1);
    Give(A, StatType::Projecttile_Cnt, {1.9f});
    // The fraction is dropped: 1 and 1.9 make 2, not 3.
    EXPECT_EQ(sword.GetProjectTileCnt(), 2);
}

TEST_F(Units, FeelASynergyFromItsFirstToItsLastCard)
{
    NewObject("synergies").Add<SynergyManager>();
    const auto sword = static_cast<UnitType>(201), axe = static_cast<UnitType>(202);
    UnitManager::AddMyUnitCard(sword);
    const BattleEntity& unit = *UnitManager::GetUnits(A, sword).at(0);
    const float att = unit.GetAtt();
    UnitManager::AddMyUnitCard(axe);
    // The second card completes a synergy that also lifts the unit already standing there.
    EXPECT_GT(unit.GetAtt(), att * 1.1f);

    for (BattleEntity* fallen : UnitManager::GetUnits(A, axe))
        fallen->Dead();
    // The synergy hangs on the card, not on living fighters, so it outlasts the fall of all the
    // axes and ends when the card is removed.
    EXPECT_GT(unit.GetAtt(), att * 1.1f);
    UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(axe));
    EXPECT_FLOAT_EQ(unit.GetAtt(), att);
}

TEST_F(Units, OnlyThePlayersGrowWithTheBirds)
{
    NewObject("synergies").Add<SynergyManager>();
    // Places a fighter for just one reading and removes it, so the later readings come from
    // fighters placed after the stack was added.
    const auto attack = [](Team team) {
        Unit& unit = Place(team == A ? 201 : 1001, team, {}, {.att = 10});
        const float att = unit.GetAtt();
        unit.Dead();
        return att;
    };
    const float own = attack(A), other = attack(B);
    SynergyManager::AddBirdAtkStack(50, 100);
    EXPECT_FLOAT_EQ(attack(A), own * 1.5f);
    EXPECT_FLOAT_EQ(attack(B), other);
}

TEST_F(Units, GrowWithTheirKillsUpToALimit)
{
    Unit& vampire = Place(202, A, {});
    const float att = vampire.GetAtt();
    Give(vampire, StatType::Synergy_11, {20, 50});
    // A kill adds 20 percent up to a total of 50: after 20 and 40 the third stops at 50 instead of
    // 60, and the fourth adds nothing.
    for (const float factor : {1.2f, 1.4f, 1.5f, 1.5f}) {
        Unit& victim = Place(1001, B, {9, 0}, {.hp = 1});
        Run(kArrival);
        vampire.Hit(victim, {&vampire, 10});
        EXPECT_FLOAT_EQ(vampire.GetAtt(), att * factor);
    }
}

TEST_F(Units, SkeletonsMayHealTheOthersWhenTheyFall)
{
    Unit& hurt = Place(201, A, {});
    Unit& skeleton = Place(204, A, {1, 0});
    Run(kArrival);
    hurt.SetHp(hurt.GetFullHp() / 2);
    Give(A, StatType::Stat_204_OnDeath_TeamHealHpPct_3, {10});
    skeleton.GetDamage({nullptr, 1e9f});
    // The death follows a moment after the deadly blow, and the heal comes with it.
    Run(0.3f);
    // A tenth of the full hit points on top of the half it had.
    EXPECT_NEAR(hurt.GetHpRatio(), 0.6f, 1e-4f);
}

TEST_F(Units, TheRingAtItsFeetTellsWhoseItIs)
{
    Unit& unit = Place(201, A, {});
    const Sprite& ring = *unit.object->FindBelow("ring")->Get<Sprite>();
    auto* bar = unit.object->GetBelow<HpBar>();
    const Color own = ring.color;
    bar->SetTeam(B);
    // The colour must change both ways, or a reused fighter would wear the ring of its former
    // team.
    EXPECT_NE(ring.color, own);
    bar->SetTeam(A); // fighters are pooled
    EXPECT_EQ(ring.color, own);
}

TEST_F(Units, AShieldIsSeenFromTheBeginning)
{
    const auto isSeen = [](Unit& unit, const char* part) {
        // Asks for the whole chain of parents, as a part that is on below one that is off isn't
        // seen. No step has run, so this is the state right after placing.
        return unit.object->GetBelow<HpBar>()->object->FindBelow(part)->ActiveInHierarchy();
    };
    Unit &shielded = Place(1004, B, {}), &plain = Place(1001, B, {2, 0});
    EXPECT_TRUE(isSeen(shielded, "oShield"));
    EXPECT_FALSE(isSeen(shielded, "oImage")) << "unhurt";
    EXPECT_FALSE(isSeen(plain, "oShield"));
}

TEST_F(Units, TheBarShowsWhatWasJustLost)
{
    Unit& unit = Place(201, A, {});
    const HpBar* bar = unit.object->GetBelow<HpBar>();
    const Object& colored = *bar->object->FindBelow("trBar");
    const Object& white = *bar->object->FindBelow("whiteBar");
    const float full = colored.LocalScale().x;
    // Both widths are shares of the full bar: the coloured part is what is left, the white part
    // what was just taken.
    const auto shown = [&] { return std::pair(colored.LocalScale().x / full, white.Scale().x / full); };
    unit.SetHp(unit.GetFullHp() / 2);
    EXPECT_FLOAT_EQ(shown().first, 0.5f);
    EXPECT_FLOAT_EQ(shown().second, 0.5f);
    unit.SetHp(unit.GetFullHp() / 4);
    EXPECT_FLOAT_EQ(shown().second, 0.25f) << "the second loss alone";
    Run(1.6f);
    // The white part has shrunk away by now, leaving the coloured one alone.
    EXPECT_NEAR(shown().second, 0, 1e-4f);
}
