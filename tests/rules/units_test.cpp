/*
 * Checks the rules for units, heroes and loadouts against the charts of the game's own assets.
 * ChartManager is shared by the whole process, so the fixture resets it around each test, and
 * tests that need other data replace a chart through it and expect the helpers to follow at once.
 * Tests about owned units point ServerData at a local save and must take the pointer back before
 * that save goes out of scope.
 */
#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/loadout.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

namespace {

UnitType operator""_u(unsigned long long id)
{
    return static_cast<UnitType>(id);
}
using UnitList = std::vector<UnitType>;

class UnitsTest : public testing::Test
{
protected:
    UnitsTest()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
    }
    ~UnitsTest() override
    {
        CSVReader::SetTextSource(nullptr);
        // A chart that a test has published would otherwise still count in the next test.
        ChartManager::Reset();
    }

    // Changes what a row of the shipped chart says in its first column of this name.
    static void Publish(UnitType t, std::string_view column, const std::string& value)
    {
        // A published chart replaces the whole one before it, so the other rows have to be copied
        // along. Since this starts from the chart that counts now, changes from several calls add
        // up.
        const ChartTable& shipped = ChartManager::GetChart(Chart::Chart_Unit);
        ChartTable table("Chart_Unit", shipped.Columns().Names());
        for (const ChartRow& row : shipped) {
            std::vector<ChartRow::Cell> cells;
            for (const std::string& name : shipped.Columns().Names())
                cells.emplace_back(row.id == static_cast<int>(t) && name == column ? value
                                                                                   : std::string(row.Text(name)));
            table.Add(row.id, cells);
        }
        ChartManager::SetServerChart(std::move(table));
    }
};

} // namespace

// Newer tables may drop a fighter whom others of them, or a guild's collection, still name.
TEST_F(UnitsTest, NothingIsLeftOfWhatIsDropped)
{
    constexpr int kLeft = 106, kGone = 999'999;
    ChartManager::SetServerChart(ChartTable::FromJson("Chart_Unit", {JsonObject{{"ParserID", kLeft}}}));
    EXPECT_FALSE(HeroHelper::GetAllSkins().empty());
    // Hero 106 is the only row left, so the skins of others have to vanish, even though their own
    // chart still lists them.
    EXPECT_EQ(HeroHelper::GetAllSkins(), HeroHelper::GetSkinList(UnitType{kLeft}));

    GuildStatueData collection;
    // The statue of 2003 remains, and the one whose fighter is gone is skipped without an error.
    collection.p = {{2003, 1, 0}, {kGone, 3, 0}};
    Loadout loadout;
    loadout.SetGuildStatues(collection, MapType::Normal); // or no member could begin a battle
    EXPECT_EQ(loadout.guildStatueBuffs.size(), 1u);
}

TEST_F(UnitsTest, GrowWithTheirLevel)
{
    const UnitRow& row = UnitHelper::GetData(UnitType::Unit_01);
    EXPECT_FLOAT_EQ(UnitHelper::GetUnitAtk(row.t, 1), row.Atk);
    // Level 25 is 24 steps above the first: 1 + 24 * 0.1 gives 3.4 for attack, and 1 + 24 * 0.05
    // gives 2.2 for health.
    EXPECT_FLOAT_EQ(UnitHelper::GetUnitAtk(row.t, 25), row.Atk * 3.4f);
    EXPECT_FLOAT_EQ(UnitHelper::GetUnitHp(row.t, 25), row.Hp * 2.2f);
    EXPECT_EQ(row.l_Abilities.size(), 4u);
    EXPECT_THROW(UnitHelper::GetData(9999_u), ChartError);
}

TEST_F(UnitsTest, PublishedChartCountsAtOnce)
{
    // Reads the row before it is changed, which proves that 77 is new and that no earlier result
    // is kept.
    ASSERT_NE(UnitHelper::GetData(UnitType::Unit_01).Atk, 77);
    Publish(UnitType::Unit_01, "Atk", "77");
    EXPECT_EQ(UnitHelper::GetData(UnitType::Unit_01).Atk, 77);
}

TEST_F(UnitsTest, StandInMergeLinesOfThree)
{
    const UnitList line = {201_u, 401_u, 402_u};
    // Asking for any member gives the whole line, from its lowest unit up.
    for (const UnitType t : line)
        EXPECT_EQ(UnitHelper::GetAllNormalMergeUnits(t), line);
    EXPECT_TRUE(UnitHelper::IsInLine(402_u, 201_u));
    EXPECT_FALSE(UnitHelper::IsInLine(402_u, 202_u));
    EXPECT_EQ(UnitHelper::GetPrevMergeUnit(401_u), 201_u);
    EXPECT_EQ(UnitHelper::GetPrevMergeUnit(201_u), UnitType::None);
    EXPECT_EQ(UnitHelper::GetAllNormalMergeUnits(1001_u), UnitList{1001_u}); // a monster alone

    Publish(402_u, "Merge", "1001"); // a fourth unit begins a line of its own
    EXPECT_EQ(UnitHelper::GetAllNormalMergeUnits(201_u), line);
    EXPECT_EQ(UnitHelper::GetAllNormalMergeUnits(1001_u), UnitList{1001_u});
}

TEST_F(UnitsTest, CombineFromWhatTheirMaterialsLinesOffer)
{
    // Takes a suitable unit from the charts and not a fixed id, so that the test outlives changes
    // to the recipes.
    const auto rows = UnitHelper::GetData();
    const auto combined = std::ranges::find_if(rows, [](const UnitRow& row) {
        return row.Available && row.InGrade == UnitGrade::Legend && !row.l_merges.empty();
    });
    ASSERT_NE(combined, rows.end());
    UnitList sources = combined->l_merges;
    const auto offers = [&] {
        const UnitList units = UnitHelper::GetCombinableUnits(sources);
        return std::ranges::find(units, combined->t) != units.end();
    };
    EXPECT_TRUE(offers());
    // Each material is replaced by the lowest unit of its merge line. The combination must still
    // be offered, because those units can be merged up to the materials.
    for (UnitType& t : sources)
        t = UnitHelper::GetAllNormalMergeUnits(t)[0];
    EXPECT_TRUE(offers());
    sources.clear();
    EXPECT_FALSE(offers());
}

TEST_F(UnitsTest, UnknownGradesLookNormal)
{
    // A number that the enum doesn't name must fall back to the look of Normal, not read past a
    // table.
    const auto odd = static_cast<UnitGrade>(7);
    EXPECT_EQ(UnitHelper::GetUnitInGradeName(odd), UnitHelper::GetUnitInGradeName(UnitGrade::Normal));
    EXPECT_EQ(UnitHelper::GetInGradeColorString(odd), "#FFFFFF");
    EXPECT_EQ(UnitHelper::GetGradeIcon(odd).name, "Grade_01");
    EXPECT_EQ(UnitHelper::GetGradeIcon(UnitGrade::Legend).name, "Grade_05");
    EXPECT_FLOAT_EQ(UnitHelper::GetInGradeColor(UnitGrade::Legend).r, 241 / 255.0f);
}

TEST_F(UnitsTest, SkinsDressTheHeroAndHisSkulls)
{
    const UnitRow& hero = UnitHelper::GetData(UnitType::Hero_101);
    EXPECT_EQ(UnitHelper::GetResourceName(hero.t, 0), hero.Resource);
    EXPECT_EQ(UnitHelper::GetResourceName(hero.t, 1011), "Hero_101_Skin1");
    // A skin changes only its own hero and what belongs to him, so other units keep the resource
    // from their row.
    EXPECT_EQ(UnitHelper::GetResourceName(UnitType::Unit_01, 1011), UnitHelper::GetData(UnitType::Unit_01).Resource);
    EXPECT_EQ(UnitHelper::GetResourceName(511_u, 1011), UnitHelper::GetData(511_u).Resource); // that skin has none
}

TEST_F(UnitsTest, WhatNewerTablesDroppedStaysAtHome)
{
    constexpr UnitType kDropped{9999};
    ServerData save;
    ServerData::SetCurrent(&save);
    // The dropped unit has the higher level, so a choice that went by level alone would take it.
    save.UnitData.units = {{kDropped, 9, 0}, {UnitType::Unit_01, 5, 0}};
    save.HeroData.l_h = {{kDropped, 9, 0, 0}};
    EXPECT_EQ(Loadout::OwnedMercenaries().size(), 1u);
    EXPECT_FALSE(Contains(UnitHelper::PickRandUnit(2, UnitGrade::Normal), kDropped, &UnitData::Unit::t));
    EXPECT_FALSE(Contains(HeroHelper::PickRandHero(1), kDropped, &HeroData::Hero::t));
    ServerData::SetCurrent(nullptr);
}

TEST_F(UnitsTest, NothingIsMergedIntoWhatNewerTablesDropped)
{
    // 9999 has no row. A merge target like that reads as None, and a material like that leaves the
    // recipe empty.
    Publish(201_u, "Merge", "9999");
    Publish(601_u, "Merge_2", "9999");
    EXPECT_EQ(UnitHelper::GetData(201_u).Merge, UnitType::None);
    EXPECT_TRUE(UnitHelper::GetMergeUnits(601_u).empty());
}

TEST_F(UnitsTest, PickRandTopsUpWithNormalUnits)
{
    ServerData save;
    ServerData::SetCurrent(&save);
    // 203 is the only owned unit that fits, as 601 has another grade. With 201 excluded, the
    // second place goes to 202, which the player doesn't own and which therefore comes at level 1.
    save.UnitData.units = {{203_u, 7, 0}, {601_u, 3, 0}};
    const UnitList except = {201_u};
    const auto picked = UnitHelper::PickRandUnit(2, UnitGrade::Normal, except);
    ASSERT_EQ(picked.size(), 2u);
    EXPECT_EQ(picked[0].t, 203_u);
    EXPECT_EQ(picked[0].l, 7);
    EXPECT_EQ(picked[1].t, 202_u);
    EXPECT_EQ(picked[1].l, 1);
    ServerData::SetCurrent(nullptr);
}
