/*
 * Checks how stats are stored and how a loadout is turned into them. The first tests work on a
 * bare StatStore: entries are added up by team, type and id, and queried as sums or products. The
 * later ones change a few table rows, fill a loadout and let StatManager calculate a new store
 * from it, so that every source of a bonus can be seen alone. The expected numbers come from the
 * changed rows, and a new value there has to be followed here.
 */
#include "battle/stats/stat_manager.h"
#include "battle/tables.h"
#include "engine/assets/asset_root.h"
#include "field/records/out_game_data.h"
#include "paths.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr StatType kAttack = StatType::Att_Percent_Up;

TEST(StatStore, AddsUpByIdAndKeepsEverybodysApart)
{
    StatStore store;
    store.Add(Team::A, Stat(kAttack, 201, {10}));
    EXPECT_EQ(store.GetStatValueWithID(kAttack, Team::A, 201), 10);
    store.Add(Team::A, Stat(kAttack, 201, {5}));
    store.Add(Team::A, Stat(kAttack, 202, {40}));
    store.Add(Team::A, Stat(kAttack, Stat::STAT_GLOBAL, {100}));
    // The two entries for 201 have become one of 15 that counts 2 additions, next to those for 202
    // and for everybody.
    ASSERT_EQ(store.GetStats(kAttack, Team::A).size(), 3u);
    EXPECT_EQ(store.GetStats(kAttack, Team::A)[0].cnt, 2);

    // The unit's own 15 and the common 100. Asking without an id adds up all entries instead: 15 +
    // 40 + 100 = 155.
    EXPECT_EQ(store.GetStatValueWithID(kAttack, Team::A, 201), 115) << "also when it was asked before";
    EXPECT_EQ(store.GetStatValueWithID(kAttack, Team::A, 207), 100);
    EXPECT_EQ(store.GetStatValue(kAttack, Team::A), 155);
    EXPECT_EQ(store.GetStatValue(kAttack, Team::B, {.defaultValue = 7}), 7);
    EXPECT_TRUE(store.IsStat(kAttack, Team::A, 202));
    EXPECT_FALSE(store.IsStat(kAttack, Team::A, 207));

    // Set replaces the 40 and doesn't add to it: 3 + 100 = 103.
    store.Set(Team::A, Stat(kAttack, 202, {3}));
    EXPECT_EQ(store.GetStatValueWithID(kAttack, Team::A, 202), 103);
}

TEST(StatStore, RemembersThatAStatWasThere)
{
    StatStore store;
    EXPECT_FALSE(store.Remove(kAttack, Team::A, 1));
    store.Add(Team::A, Stat(kAttack, 1, {3}));
    // The result tells whether the team has had this stat, not whether the id was found: nothing
    // is stored under 2.
    EXPECT_TRUE(store.Remove(kAttack, Team::A, 2));
    EXPECT_TRUE(store.Remove(kAttack, Team::A, 1));
    EXPECT_FALSE(store.IsStat(kAttack, Team::A));
    // The default is for a stat that was not there at all. Once it has been, an empty sum is 0 and
    // an empty product 1.
    EXPECT_EQ(store.GetStatValue(kAttack, Team::A, {.defaultValue = 5}), 0);
    EXPECT_EQ(store.GetStatValue(kAttack, Team::A, {.defaultValue = 5, .multiply = true}), 1);
}

TEST(StatStore, MultipliesFactorsAndPassesMissingValues)
{
    StatStore store;
    store.Add(Team::B, Stat(StatType::Curse_Mon_Hp_Up, 1, {2}));
    store.Add(Team::B, Stat(StatType::Curse_Mon_Hp_Up, 2, {2, 9}));
    EXPECT_EQ(store.GetStatValue(StatType::Curse_Mon_Hp_Up, Team::B, {.multiply = true}), 4);
    // The first entry has no second value and is passed over. Counted as 0, it would turn the
    // product into 0 instead of 9.
    EXPECT_EQ(store.GetStatValue(StatType::Curse_Mon_Hp_Up, Team::B, {.index = 1, .multiply = true}), 9);
    EXPECT_EQ(store.GetStatValue(StatType::Curse_Mon_Hp_Up, Team::B, {.index = 1}), 9);

    // The entry under 1 grows from {2} to {3, 4}, so the second values are 4 + 9 = 13.
    store.Add(Team::B, Stat(StatType::Curse_Mon_Hp_Up, 1, {1, 4})); // longer than what is there
    EXPECT_EQ(store.GetStatValue(StatType::Curse_Mon_Hp_Up, Team::B, {.index = 1}), 13);
}

TEST(HeroAbilities, AllThatHaveATextBelongToAHero)
{
    constexpr int kFirst = 41'000, kEnd = 44'000;
    SetAssetRoot(GAME_ASSETS);
    // Loads the tables as they are, without the changes that other tests make.
    const Tables shipped;
    std::set<int> given;
    for (const UnitRow& row : UnitHelper::GetData())
        for (const Stat& ability : row.l_Abilities)
            given.insert(static_cast<int>(ability.statType));
    // Goes through every number from 41000 to 43999: where there is an explanation, some unit must
    // have the ability. The number is printed on failure.
    for (int stat = kFirst; stat < kEnd; ++stat)
        EXPECT_TRUE(given.contains(stat) || !Lan::Has("Stat_Explain_" + std::to_string(stat))) << stat;
}

class CalculationTest : public testing::Test
{
protected:
    CalculationTest()
    {
        SetAssetRoot(GAME_ASSETS);
        // Repeats one stat within a row on purpose, so that the sums show how many abilities are
        // unlocked: 1 for the first, 11 for the first two.
        Tables::Change(Chart::Chart_Unit, 101,
                       {{"ExtraAbility_1", "501|1"},
                        {"ExtraAbility_2", "501|10"},
                        {"ExtraAbility_3", "502|100"},
                        {"Union_StatType", "122"},
                        {"Union_V3", "12"},
                        {"Union_SSBonus_StatType", "1034"},
                        {"Union_SSBonus_Value", "2"}});
        for (const int unit : {201, 202})
            Tables::Change(Chart::Chart_Unit, unit,
                           {{"ExtraAbility_1", "1004|5"},
                            {"ExtraAbility_2", "1004|6"},
                            {"ExtraAbility_3", "107|7e0"},
                            {"ExtraAbility_4", "1005|8"}});
        loadout._hero.t = UnitType::Hero_101;
        loadout._hero.l = 1;
    }

    float Value(StatType type, int id) const
    {
        // Calculates everything anew on each call, so a test may change the loadout or the tables
        // between two of them.
        return StatManager::CalCulateStats(loadout).GetStatValueWithID(type, Team::A, id);
    }

    Tables tables;
    OutGameData loadout;
};

TEST_F(CalculationTest, AbilitiesUnlockByLevel)
{
    // The first ability is missing at level 2 and there at level 3, and the second is there by
    // level 6: 1 + 10 = 11.
    const std::pair<int, float> kHero[] = {{2, 0}, {3, 1}, {6, 11}, {20, 11}};
    for (const auto& [level, attack] : kHero) {
        loadout._hero.l = level;
        EXPECT_EQ(Value(StatType::Hero_Atk, 0), attack) << "level " << level;
    }
    // At level 8 a unit has its first two abilities, 5 + 6 = 11, and at level 12 the third as
    // well, but not the fourth. That the grade bonus is 7 and not 14 shows that 201 doesn't have
    // the third yet.
    loadout.l_units = {{UnitType::Unit_01, 8, 1}, {UnitType::Unit_02, 12, 1}};
    EXPECT_EQ(Value(StatType::Cri_Up, 201), 11);
    EXPECT_EQ(Value(StatType::Cri_Up, 202), 11);
    EXPECT_EQ(Value(StatType::Cri_Up, 203), 0);
    EXPECT_EQ(Value(StatType::Unit_Ingrade_AtkPer_Up, 0), 7) << "of a grade, not of the unit that brings it";
    EXPECT_EQ(Value(StatType::CriDmg_Up, 202), 0);
    EXPECT_EQ(Value(StatType::Cri_Up, 201), 11) << "the table's own stats stay as they are";
}

TEST_F(CalculationTest, UnionsGiveMoreAtTheHighestGrade)
{
    loadout.l_union = {{UnitType::Hero_101, 3}};
    // The 12 is the value for grade 3, which also brings the extra stat. That one is stored for
    // hero 101 and nobody else.
    EXPECT_EQ(Value(StatType::Monster_Atk_Down, 0), 12);
    EXPECT_EQ(Value(StatType::Start_Unit_Bonus, 101), 2);
    EXPECT_EQ(Value(StatType::Start_Unit_Bonus, 102), 0);
}

TEST_F(CalculationTest, OfPartsThatCountOnceTheStrongestDoes)
{
    const KelmirType type{101};
    Tables::Change(
        Chart::Chart_Kelmir, 101,
        {{"SubStat", "601"}, {"Value_1", "8"}, {"Value_2", "12"}, {"Value_3", "5"}, {"IsNotDuplicate", "1"}});
    // The values by rank are 8, 12 and 5. The strongest is in the middle, so taking simply the
    // first or the last part would be noticed. Without the flag they add up to 25.
    for (const int rank : {1, 2, 3}) {
        KelmirData::Kelmir part;
        part.t = type;
        part.r = rank;
        part.g = KelmirGrade::Rare;
        part.m = StatType::Hero_Atk;
        part.l_e = {{StatType::Hero_Hp, 4}}; // more points than a rare part may use
        loadout.l_kelmir.push_back(part);
    }
    EXPECT_EQ(Value(StatType::All_Atk_Per_Up, 0), 12);
    // The other stats of the parts are not touched by the flag and add up over all three.
    EXPECT_EQ(Value(StatType::Hero_Hp, 0), 3 * 20);
    EXPECT_NEAR(Value(StatType::Hero_Atk, 0), 3 * 1.2f, 1e-4f);

    Tables::Change(Chart::Chart_Kelmir, 101, {{"IsNotDuplicate", "0"}});
    EXPECT_EQ(Value(StatType::All_Atk_Per_Up, 0), 25);
}

TEST_F(CalculationTest, EarthquakesOfAnItemLeaveRoomForThoseOfASynergy)
{
    // The item's stat has to be stored under an id of its own, which keeps the global entry free.
    loadout.l_items = {{0, ItemType{308}, ItemGrade::Normal, 1, 0, {}}};
    const StatStore store = StatManager::CalCulateStats(loadout);
    EXPECT_TRUE(store.IsStat(StatType::Hero_Earthquake, Team::A));
    EXPECT_FALSE(store.IsStat(StatType::Hero_Earthquake, Team::A, Stat::STAT_GLOBAL));
}

TEST_F(CalculationTest, AbilitiesOfGearStayWhenAFighterOfTheSameNumberSetsHis)
{
    constexpr int kNumber = 113;
    loadout.l_items = {{0, ItemType{kNumber}, ItemGrade::Normal, 1, 0, {{1, 1}}}}; // a rolled ability
    StatStore store = StatManager::CalCulateStats(loadout);
    const float own = store.GetStatValue(StatType::Hero_Atk, Team::A);
    EXPECT_GT(own, 0);
    // Item and fighter share the number 113. If the gear were stored under the bare number, this
    // Set would replace it and leave 5 instead of own + 5.
    store.Set(Team::A, Stat(StatType::Hero_Atk, kNumber, {5}));
    EXPECT_EQ(store.GetStatValue(StatType::Hero_Atk, Team::A), own + 5);
}

TEST_F(CalculationTest, WhatNoTableKnowsAnyMoreCostsItsOwnBonusOnly)
{
    constexpr int kGone = 99'999;
    KelmirData::Kelmir part;
    part.t = KelmirType{kGone};
    loadout._hero.l = 6;
    loadout.skinID = kGone;
    loadout.allSkins = {kGone};
    // In each list the unknown entry stands beside a good one or alone, and the sums below must be
    // those of the good ones: hero 1 + 10, unit 5 + 6 and union 12.
    loadout.l_units = {{UnitType{kGone}, 20, 1}, {UnitType::Unit_01, 8, 1}};
    loadout.l_items = {{0, ItemType{kGone}, ItemGrade::Normal, 1, 0, {{kGone, 1}}},
                       {0, ItemType{113}, ItemGrade::Normal, 1, 0, {}}};
    loadout.l_ab = {{0, kGone}};
    loadout.l_union = {{UnitType{kGone}, 3}, {UnitType::Hero_101, 3}};
    loadout.l_kelmir = {part};
    EXPECT_EQ(Value(StatType::Hero_Atk, 0), 11);
    EXPECT_EQ(Value(StatType::Cri_Up, 201), 11);
    EXPECT_GT(Value(StatType::Hero_Cri, 0), 0);
    EXPECT_EQ(Value(StatType::Monster_Atk_Down, 0), 12);

    // Completing the loadout drops the unknown item and the unknown unit of the deck, so they
    // don't reach a battle.
    loadout.SetUnits(loadout.l_units, {UnitType{kGone}, UnitType::Unit_01});
    loadout.Check();
    EXPECT_EQ(loadout.l_items.size(), 1u);
    EXPECT_EQ(loadout.e_units, std::vector{UnitType::Unit_01});
}

TEST_F(CalculationTest, WhomAHeroBringsMergesWithAllAbilities)
{
    constexpr UnitType kMilitia{208}, kMerged{415};
    loadout._hero = {UnitType{112}, 6};
    // 208 is owned at level 16 but not in the deck. It comes with the hero, and its merged form
    // 415 must have every ability at that level.
    loadout.SetUnits({{UnitType::Unit_01, 1, 0}, {kMilitia, 16, 0}}, {UnitType::Unit_01});
    const StatStore store = StatManager::CalCulateStats(loadout);
    for (const Stat& ability : UnitHelper::GetExtraAbility(kMerged))
        EXPECT_TRUE(store.IsStat(ability.statType, Team::A, static_cast<int>(kMerged)))
            << static_cast<int>(ability.statType);
}

TEST_F(CalculationTest, DoubleAttacksStaySeparate)
{
    Tables::Change(Chart::Chart_Skin, 1011,
                   {{"Stat_Equip_1", "510|10"}, {"Stat_Equip_2", "501|10"}, {"Stat_Possess_1", "510|20"}});
    Tables::Change(Chart::Chart_Skin, 1021, {{"Stat_Possess_1", "501|3"}});
    // The worn skin is also among those owned, so it gives both its equipped and its possessed
    // stats.
    loadout.skinID = 1011;
    loadout.allSkins = {1011, 1021};
    const StatStore store = StatManager::CalCulateStats(loadout);
    // The double attacks of 10 and 20 remain two entries, while the attack of both skins becomes
    // one: 10 + 3 = 13.
    EXPECT_EQ(store.GetStats(StatType::Hero_DoubleAttPer, Team::A).size(), 2u);
    ASSERT_EQ(store.GetStats(StatType::Hero_Atk, Team::A).size(), 1u);
    EXPECT_EQ(store.GetStats(StatType::Hero_Atk, Team::A)[0].l_value[0], 13);
}

} // namespace
