/*
 * Checks how the roster answers events: chosen offers, new waves, broken barrels and the recall
 * button. Choose and BeginWave raise the same events that a test then judges by the number of
 * cards, the living units or their stats. Nothing is called on the roster directly to cause the
 * reaction, so the subscriptions are tested along with the effects. Stats given with Give must be
 * in place before the event that is to read them.
 */
#include "battle/battlefield.h"
#include "battle/buffs/buff_manager.h"
#include "battle/waves/wave_manager.h"
#include "rules/stats/stat_type.h"

namespace {

class Reactions : public Battlefield
{
protected:
    static constexpr auto kSwordsman = static_cast<UnitType>(201);

    static size_t Cards() { return UnitManager::GetMyCards().size(); }
    static void Choose(BuffType type, int etc = 0, UnitType unitType = {})
    {
        Buff_Select offer(type, unitType);
        offer.etc = etc;
        EventManager::Invoke_Event(UEventType::BuffChanged, offer);
    }
    static void BeginWave(int wave)
    {
        // The wave is set before the event, so that listeners reading WaveManager::wave see the
        // new one.
        WaveManager::wave = wave;
        EventManager::Invoke_Event(UEventType::WaveChanged, wave, 10);
    }
};

} // namespace

TEST_F(Reactions, OffersBringAndReviveUnits)
{
    Choose(BuffType::Unit_Add, 2, kSwordsman);
    ASSERT_EQ(Cards(), 2u);
    const auto whole = UnitManager::GetMyCards()[0], fallen = UnitManager::GetMyCards()[1];
    const int all = UnitManager::GetUnitCnt(kSwordsman, A), each = static_cast<int>(whole->l_id.size());
    // One card loses a single member and the other loses them all, which tells the two kinds of
    // revival apart.
    UnitManager::GetUnit(A, whole->l_id[0])->Dead();
    for (const int id : fallen->l_id)
        UnitManager::GetUnit(A, id)->Dead();
    Choose(BuffType::Many_Unit_Revive);
    EXPECT_EQ(UnitManager::GetUnitCnt(kSwordsman, A), each) << "fills up cards that still fight";
    Choose(BuffType::All_Unit_Revive);
    EXPECT_EQ(UnitManager::GetUnitCnt(kSwordsman, A), all);
    Choose(BuffType::Copy_Alive_FieldUnit);
    EXPECT_EQ(Cards(), 3u);
}

TEST_F(Reactions, AnOfferSwitchesFallenBotsOnAgain)
{
    Choose(BuffType::Unit_Add, 1, UnitType{237});
    Run(kArrival);
    BattleEntity& bot = *UnitManager::GetUnits(A).back();
    // Read before the fall, as the base for the comparison at the end.
    const float att = bot.GetAtt();
    bot.GetDamage({nullptr, 1e9f});
    Run(0.5f);
    ASSERT_TRUE(bot.IsNotTargetAble());
    Give(A, StatType::All_Unit_Atk_Per_Up, {50});
    Choose(BuffType::All_Unit_Revive);
    EXPECT_FALSE(bot.IsNotTargetAble());
    EXPECT_FLOAT_EQ(bot.GetAtt(), att * 1.5f) << "with what its side has gained meanwhile";
}

TEST_F(Reactions, OnlyStatsForAllCountAtOnce)
{
    Unit& unit = Place(201, A, {});
    const float hp = unit.GetFullHp(), att = unit.GetAtt();
    Give(A, StatType::All_Unit_Hp_Per_Up, {50});
    EXPECT_FLOAT_EQ(unit.GetFullHp(), hp);
    Give(A, StatType::All_Unit_Atk_Per_Up, {50});
    EXPECT_FLOAT_EQ(unit.GetAtt(), att * 1.5f);
    EXPECT_FLOAT_EQ(unit.GetFullHp(), hp * 1.5f) << "read together";
}

TEST_F(Reactions, WavesBringCards)
{
    Give(A, StatType::Start_Unit_Bonus, {2}, 201);
    Give(A, StatType::AddUnit_WaveChanged_UnitID, {100}, 202);
    Give(A, StatType::Copy_FieldUnit_EveryWave, {100});
    BeginWave(1);
    // Both cards are the start bonus; the other two stats add nothing on the first wave.
    EXPECT_EQ(Cards(), 2u);
    BeginWave(2);
    // One card comes from the 202 stat and one is a copy: 2 + 1 + 1.
    EXPECT_EQ(Cards(), 4u);
    UnitManager::RemoveAllUnitCards(A);
    // Leaves copying as the only stat that could still bring a card after the first wave.
    StatManager::RemoveStat(StatType::AddUnit_WaveChanged_UnitID, A, 202);
    BeginWave(3);
    EXPECT_EQ(Cards(), 0u) << "nothing to copy";
}

TEST_F(Reactions, BarrelsAddUpToTheirLimit)
{
    Unit& unit = Place(201, A, {});
    Give(A, StatType::Barrel_Break_Unit_Aspd_Stack_Up, {10, 5, 3});
    Give(A, StatType::Barrel_Break_Unit_Aspd_Up, {10, 20}); // each time the same
    // The stack grows by 5 percent up to three times, so the fourth barrel changes nothing. The
    // other stat stays at 20 percent and multiplies it: 1.15 * 1.2 = 1.38 at the end.
    for (const float expected : {1.05f, 1.1f, 1.15f, 1.15f}) {
        EventManager::Invoke_Event(UEventType::OakBarrel_Broken, nullptr);
        EXPECT_FLOAT_EQ(unit.GetCCValue(CrowdControl::Aspd), expected * 1.2f);
    }
}

TEST_F(Reactions, TheRecallHealsAndRevives)
{
    UnitManager::AddMyUnitCard(kSwordsman);
    const auto card = UnitManager::GetMyCards().front();
    Unit& wounded = Place(202, A, {});
    wounded.SetHp(wounded.GetFullHp() / 2);
    for (const int id : card->l_id)
        UnitManager::GetUnit(A, id)->Dead();
    // The first press comes without the stat and must leave the card fallen.
    EventManager::Invoke_Event(UEventType::RecallBtnPressed);
    EXPECT_TRUE(UnitManager::IsAllDead(*card)) << "only with the stat";
    Give(A, StatType::Recall_Heal_Hero_And_Unit_Hp_Per, {20, 100});
    EventManager::Invoke_Event(UEventType::RecallBtnPressed);
    // The 20 percent are of full health: 0.5 + 0.2. Taken from the health that is left, they would
    // give only 0.6.
    EXPECT_NEAR(wounded.GetHpRatio(), 0.7f, 1e-4f);
    EXPECT_FALSE(UnitManager::IsAllDead(*card));
}
