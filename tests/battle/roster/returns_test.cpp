#include "battle/battlefield.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/tutorials/tuto_manager.h"

#include <algorithm>

namespace {

class Returns : public Battlefield
{
protected:
    static constexpr auto kSwordsman = static_cast<UnitType>(201);

    Returns() { NewObject("things").Add<MapObjManager>(); }

    static UnitManager::Card AddCard()
    {
        UnitManager::AddMyUnitCard(kSwordsman);
        return UnitManager::GetMyCards().back();
    }
    static void Kill(const UnitManager::Card& card)
    {
        for (const int id : card->l_id)
            if (BattleEntity* member = UnitManager::GetUnit(A, id))
                member->Dead();
    }
};

} // namespace

TEST_F(Returns, FallenCardsComeBackInTime)
{
    const auto card = AddCard();
    const float time = UnitManager::GetData(kSwordsman).ReviveTime;
    UnitManager::GetUnit(A, card->l_id[0])->Dead();
    EXPECT_LE(card->reviveTimer, 0) << "one still fights";
    Kill(card);
    EXPECT_FLOAT_EQ(card->reviveTimer, time);
    EXPECT_FLOAT_EQ(card->GetRatio(), 1);
    Run(time / 2);
    EXPECT_NEAR(card->GetRatio(), 0.5f, 0.01f);
    EXPECT_TRUE(UnitManager::IsAllDead(*card));
    Run(time / 2 + 0.1f);
    EXPECT_EQ(UnitManager::GetUnitCnt(kSwordsman, A), static_cast<int>(card->l_id.size()));

    Give(A, StatType::All_Unit_Hero_ReviveTimeReduce, {50});
    Give(A, StatType::All_Unit_ReviveTimeReduce, {50});
    Kill(card);
    EXPECT_FLOAT_EQ(card->reviveTimer, time * 0.1f) << "never at once";
}

TEST_F(Returns, WaitingCardsTakeTheFirstFreePlace)
{
    std::vector<UnitManager::Card> cards;
    while (cards.empty() || !cards.back()->exceed)
        cards.push_back(AddCard());
    Run(0.1f);
    EXPECT_TRUE(cards.back()->exceed);
    Kill(cards.front());
    Run(0.1f);
    EXPECT_FALSE(cards.back()->exceed);
    EXPECT_FALSE(UnitManager::IsAllDead(*cards.back()));
}

TEST_F(Returns, BossesLeaveTheirTreasure)
{
    const auto& rows = UnitHelper::GetData();
    const auto boss = std::ranges::find_if(
        rows, [](const UnitRow& row) { return row.IsBoss && Instantiate(row.Resource, nullptr, {.active = false}); });
    ASSERT_NE(boss, rows.end());
    const auto kill = [&](bool drop) { Place(static_cast<int>(boss->t), B, {3, 3}, {.drop = drop, .hp = 10}).Dead(); };
    kill(false);
    EXPECT_TRUE(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).empty());
    TutoManager::tutoType = TutoType::Tuto_1;
    kill(true);
    TutoManager::tutoType = TutoType::None;
    EXPECT_TRUE(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).empty());
    EXPECT_EQ(UnitManager::instance->bossKillCnt, 1);
    kill(true);
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).size(), 1u);
    EXPECT_GE(MapObjManager::GetMapObjs(MapObjType::Exp).size(), 1u);
    EXPECT_EQ(UnitManager::instance->monKillCnt, 3);
    EXPECT_FLOAT_EQ(GameManager::Indata().exp, 2) << "1 for each that may drop";

    Place(static_cast<int>(boss->t), B, {}, {.drop = true, .hp = 10});
    UnitManager::ReGame();
    EXPECT_TRUE(UnitManager::GetUnits(B).empty());
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).size(), 1u) << "none when all starts again";
}
