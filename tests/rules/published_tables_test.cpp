/*
 * Checks how a table published as JSON takes the place of one that comes with the game.
 * TakePublishedTable gets the name of a chart and its rows: what it can't read throws a
 * ChartError, and what it can read is merged with those of the game's rows that must remain.
 * Accepted tables stay in ChartManager until they are dropped, so the fixture resets the charts
 * before and after each test.
 */
#include "engine/assets/asset_root.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/shared/published_tables.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

class PublishedTables : public testing::Test
{
protected:
    PublishedTables()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
    }
    ~PublishedTables() override { ChartManager::Reset(); }
};

TEST_F(PublishedTables, CountOnlyWhenTheGameCanReadThem)
{
    // The name decides which columns are checked. The cases cover a table without rows, text that
    // isn't JSON, missing cells, and words where numbers belong.
    const std::pair<const char*, const char*> cases[] = {
        {"Chart_AbilityPage", "[]"},
        {"Chart_AbilityPage", "none"},
        {"Chart_Unit", R"([{"Name": "without an id"}])"},
        {"Chart_Unit", R"([{"ParserID": 101}])"}, // without a figure
        {"Chart_Unit", R"([{"ParserID": 101, "Resource": "Hero_101", "Atk": "strong"}])"},
        {"Chart_Unit", R"([{"ParserID": 101, "Resource": "Hero_101", "ExtraAbility_2": "1001"}])"},
        {"Chart_Item", R"([{"ParserID": 111, "MainOption": "attack"}])"},
        {"Chart_Shop", R"([{"ParserID": 2001, "Price": 100, "Reward_1": "diamonds"}])"},
        {"Chart_Bingo", R"([{"ParserID": 1, "Sort": 1}])"}, // nothing to win
        {"Chart_MapManager", R"([{"ParserID": 11, "Type": 2, "Sotang": "half"}])"},
        {"Normal_1", R"([{"ParserID": 1, "Wave": 1}])"}, // without monsters
        {"Normal_1", R"([{"ParserID": 1, "Wave": "first", "Mon_1": "A"}])"},
        {"Normal_1", R"([{"ParserID": 1, "Wave": 1, "Kind": 1, "Mon_1": "A"}])"}, // without a boss
    };
    for (const auto& [name, rows] : cases) {
        EXPECT_THROW(TakePublishedTable(name, rows), ChartError) << name << " " << rows;
        // A refused table must leave nothing behind, or the game would go on with half of it.
        EXPECT_FALSE(ChartManager::HasServerChart(name));
    }
}

TEST_F(PublishedTables, WithdrawOnlyWhatTheGameItselfDoesNotName)
{
    const struct
    {
        // Each case publishes one id and expects a second to survive although the new table lacks
        // it, and a third to be gone.
        Chart chart;
        int published, kept, withdrawn; // 0: none can be
    } cases[] = {
        {Chart::Chart_Unit, 102, 123, 401},         // the new hero
        {Chart::Chart_Unit, 401, 501, 402},         // a monster of the waves
        {Chart::Chart_Item, 112, 111, 113},         // everybody's first sword
        {Chart::Chart_ContentsReward, 200, 201, 0}, // the check-in
        {Chart::Chart_DailyShop, 9, 2, 3},          // one of them comes first every day
        {Chart::Chart_Pass, 201, 301, 299},         // a month without extra boxes
        {Chart::Chart_Lv, 700, 1, 0},
    };
    for (const auto& [chart, published, kept, withdrawn] : cases) {
        // The published table has a single row, so any other id found afterwards comes from the
        // game's own table.
        TakePublishedTable(ChartName(chart),
                           R"([{"Resource": "Unit", "ParserID": )" + std::to_string(published) + "}]");
        EXPECT_TRUE(ChartManager::IsIDExist(chart, published)) << ChartName(chart);
        EXPECT_TRUE(ChartManager::IsIDExist(chart, kept)) << ChartName(chart) << " " << kept;
        // Where withdrawn is 0 this holds anyway, because no row has that id.
        EXPECT_FALSE(ChartManager::IsIDExist(chart, withdrawn)) << ChartName(chart) << " " << withdrawn;
        // Published ids can lie below the kept ones, like 200 and 201, or above them, like 700 and
        // 1. The merged rows must be in order of id either way.
        EXPECT_TRUE(std::ranges::is_sorted(ChartManager::GetChart(chart), {}, &ChartRow::id)) << ChartName(chart);
        // Chart_Unit comes twice, and its second case has to start from the game's own rows again.
        ChartManager::DropServerChart(ChartName(chart));
    }
}

} // namespace
