/*
 * Checks how cards of the player's units are chosen for removal and used up when units are
 * combined. Cards are added through UnitManager, put into a state by hand, and then looked for
 * again in its list. That list is shared, so the order in which a test adds cards matters to what
 * it expects.
 */
#include "battle/battlefield.h"
#include "rules/stats/stat_type.h"

#include <algorithm>

namespace {

class Merging : public Battlefield
{
protected:
    static constexpr auto kSwordsman = static_cast<UnitType>(201);

    static UnitManager::Card AddCard(int type)
    {
        UnitManager::AddMyUnitCard(static_cast<UnitType>(type));
        // The new card is taken from the end of the list.
        return UnitManager::GetMyCards().back();
    }
    static void ForMembers(const UnitManager::Card& card, auto call)
    {
        for (const int id : card->l_id)
            if (BattleEntity* member = UnitManager::GetUnit(A, id))
                call(*member);
    }
};

} // namespace

TEST_F(Merging, TheLeastUsefulCardGoesFirst)
{
    // Added nearly in reverse of the expected order, so the place in the list alone cannot give
    // the right answer. Only between the two healthy cards does the earlier one go first.
    const auto healthy = AddCard(201), alsoHealthy = AddCard(201), wounded = AddCard(201), onStage = AddCard(201),
               fallen = AddCard(201);
    ForMembers(wounded, [](BattleEntity& member) { member.SetHp(member.GetFullHp() / 2); });
    onStage->onStage = true;
    ForMembers(fallen, [](BattleEntity& member) { member.Dead(); });

    for (const auto& next : {fallen, onStage, wounded, healthy, alsoHealthy}) {
        // Stops at the first wrong card, since the later rounds build on this removal.
        ASSERT_EQ(UnitManager::FindForRemoval(kSwordsman), next);
        UnitManager::RemoveMyUnitCard(next);
    }
    EXPECT_EQ(UnitManager::FindForRemoval(kSwordsman), nullptr);
}

TEST_F(Merging, MaterialsBecomeTheCombinedUnit)
{
    constexpr auto kTwinAxe = static_cast<UnitType>(601); // of 402 and 403
    AddCard(402);
    EXPECT_EQ(UnitManager::GetNeedForMix(kTwinAxe), std::vector{static_cast<UnitType>(403)});
    AddCard(403);
    AddCard(403);
    ASSERT_TRUE(UnitManager::IsMixAble(kTwinAxe));
    UnitManager::Mix(kTwinAxe);
    std::vector<int> left;
    for (const auto& card : UnitManager::GetMyCards())
        left.push_back(static_cast<int>(card->t));
    // One 402 and one 403 are taken, the spare 403 stays, and the new card is last.
    EXPECT_EQ(left, (std::vector{403, 601}));
    EXPECT_EQ(UnitManager::GetUnitCnt(kTwinAxe, A), 1);
}

TEST_F(Merging, RunesAreLimited)
{
    // The limit is read from the unit's data, so the test follows the tables.
    const int most = static_cast<int>(UnitManager::GetData(UnitType::SUnit_Rune).GetValue(1));
    for (int i = 0; i < most; ++i)
        AddCard(643);
    const auto material = UnitHelper::GetMergeUnits(UnitType::SUnit_Rune).front();
    AddCard(static_cast<int>(material));
    UnitManager::Mix(UnitType::SUnit_Rune);
    EXPECT_TRUE(UnitManager::IsMyCard(material)) << "nothing is taken for nothing";
    // With this stat at 1 there is room for one more, and the same call now takes the material.
    Give(A, StatType::SUnit_43_1, {1}, 643);
    UnitManager::Mix(UnitType::SUnit_Rune);
    EXPECT_FALSE(UnitManager::IsMyCard(material));
}
