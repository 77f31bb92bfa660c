/*
 * Exercises the bookkeeping of who stands on the field: how cards number their fighters, how many
 * fit, who is found in a circle and when summoned monsters arrive. The tests talk to the static
 * UnitManager, while the fixture's Place, Give and Run set the scene. As that state is shared,
 * each result depends on the calls before it, and the order inside a test matters. A placed
 * fighter needs its collider switched on before a circle can find it.
 */
#include "battle/battlefield.h"
#include "battle/fighters/unit_range.h"
#include "rules/stats/stat_type.h"

namespace {

class Roster : public Battlefield
{
};

UnitType operator""_u(unsigned long long id)
{
    return static_cast<UnitType>(id);
}

} // namespace

TEST_F(Roster, CardsNumberTheirMembers)
{
    UnitManager::AddMyUnitCard(201_u);
    UnitManager::AddMyUnitCard(201_u);
    const auto& cards = UnitManager::GetMyCards();
    ASSERT_EQ(cards.size(), 2u);
    const int each = UnitManager::GetUnitSummonCount(201_u);
    EXPECT_EQ(cards[0]->l_id[0], 201001);
    EXPECT_EQ(cards[1]->l_id[0], 201001 + each);
    EXPECT_EQ(UnitManager::GetUnits(Team::A).size(), static_cast<size_t>(2 * each));
    EXPECT_EQ(UnitManager::GetMyCard(201001 + each), cards[1]);

    // The handle is copied so that the card can still be asked about its members after its
    // removal.
    const UnitManager::Card first = cards[0];
    UnitManager::RemoveMyUnitCard(first);
    EXPECT_TRUE(UnitManager::IsAllDead(*first));
    // With n fighters a card, the second one holds 201001 + n to 201000 + 2n, so 201001 + 2n comes
    // next; the gap that the first card left is not filled.
    EXPECT_EQ(UnitManager::GetNewId(201_u, 0), 201001 + 2 * each) << "after the highest that is left";
    UnitManager::RemoveAllUnitCards(Team::A);
    EXPECT_EQ(UnitManager::GetNewId(201_u, 0), 201001);
    EXPECT_TRUE(UnitManager::GetUnits(Team::A).empty());
}

TEST_F(Roster, FullTypesWaitForRoom)
{
    while (UnitManager::GetUnitCnt(201_u, Team::A) < UnitManager::UNIT_MAX())
        UnitManager::AddMyUnitCard(201_u);
    const int count = UnitManager::GetUnitCnt(201_u, Team::A);
    UnitManager::AddMyUnitCard(201_u);
    EXPECT_TRUE(UnitManager::GetMyCards().back()->exceed);
    EXPECT_EQ(UnitManager::GetUnitCnt(201_u, Team::A), count);
}

TEST_F(Roster, KilledEnemiesMakeRoomWhileTheyFall)
{
    // Starting at 1 leaves one place free. The killed monster no longer counts although it is
    // still active, so the first newcomer makes the limit minus one, and the second reaches the
    // limit and ends the battle.
    for (int i = 1; i < UnitManager::MAX_MON_COUNT(); ++i)
        Place(1001, B, {5, 5}, {.hp = 50});
    BattleEntity& killed = *UnitManager::GetUnits(B).front();
    killed.EnableCollider(true); // it has arrived
    killed.GetDamage({nullptr, 1e9f});
    ASSERT_TRUE(killed.IsActive() && killed.IsDead());
    Place(1001, B, {5, 5}, {.hp = 50});
    EXPECT_EQ(GameManager::Indata().state, GameState::Battle);
    Place(1001, B, {5, 5}, {.hp = 50});
    EXPECT_EQ(GameManager::Indata().state, GameState::GameEnd);
}

TEST_F(Roster, GradesBecomeLikelierWithTheLevel)
{
    EXPECT_FLOAT_EQ(UnitManager::GetUnitInGradePer(UnitGrade::Rare), 4);
    EXPECT_FLOAT_EQ(UnitManager::GetUnitInGradePer(UnitGrade::Normal), 95);
    // The 5 points move from Normal to Rare: 95 - 5 = 90 and 4 + 5 = 9.
    Give(Team::A, StatType::Unit_Ingrade_Percentage_UP, {5}, 1);
    EXPECT_FLOAT_EQ(UnitManager::GetUnitInGradePer(UnitGrade::Rare), 9);
    EXPECT_FLOAT_EQ(UnitManager::GetUnitInGradePer(UnitGrade::Normal), 90);
    EXPECT_FLOAT_EQ(UnitManager::GetUnitInGradePer(UnitGrade::Mystic), 0);
}

TEST_F(Roster, CirclesFindWhoCanBeHit)
{
    Unit& near = Place(201, B, {1, 0});
    Unit& far = Place(201, B, {4, 0});
    Unit& friendly = Place(201, A, {0, 1});
    EXPECT_TRUE(UnitManager::GetRangeUnits(B, {}, 2).empty()) << "still arriving";
    for (Unit* unit : {&near, &far, &friendly})
        unit->EnableCollider(true);
    EXPECT_EQ(UnitManager::GetRangeUnits(B, {}, 2), UnitManager::Fighters{&near});

    const UnitRange& range = *friendly.object->GetBelow<UnitRange>();
    EXPECT_FALSE(range.Contains(near.GetCollider2D())) << "switched off";
    friendly.Activate_UnitRange(true);
    // The near enemy is about 1.41 away and the far one about 4.12, so a range of 1.5 parts them.
    friendly.object->GetBelow<UnitRange>()->SetRange(1.5f);
    EXPECT_TRUE(range.Contains(near.GetCollider2D()));
    EXPECT_FALSE(range.Contains(far.GetCollider2D()));
}

TEST_F(Roster, SummonedMonstersComeAfterTheirMark)
{
    BattleEntity* came = nullptr;
    UnitManager::SummonMonster(1001_u, B, {3, 3}, ExtraData{.hp = 50, .att = 5},
                               [&](BattleEntity& monster) { came = &monster; });
    EXPECT_EQ(came, nullptr);
    Run(3);
    ASSERT_NE(came, nullptr);
    EXPECT_EQ(came->GetExtraData().hp, 50);
    EXPECT_EQ(UnitManager::GetUnits(B, 1001_u).size(), 1u);
}
