// The shipped data holds together, and the checks see it when it does not.
#include "engine/assets/asset_root.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/checks/data_check.h"
#include "rules/text/lan.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// Starts from the shipped tables and texts. The reset at the end removes the server tables that
// tests put in, which would otherwise reach later tests.
class Data : public testing::Test
{
protected:
    Data()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
        Lan::Reload();
    }
    ~Data() override { ChartManager::Reset(); }

    // Writes one "file:line: text" line for each problem, so a test can search for a part that
    // spans file, line and text. No problems give an empty string.
    static std::string Problems(const ArtLookup& art = {})
    {
        std::string all;
        for (const Problem& problem : CheckData(art))
            all += fmt::format("{}:{}: {}\n", problem.file, problem.line, problem.text);
        return all;
    }
};

// Builds a copy of the table with one cell replaced. An id or column that does not occur changes
// nothing, and the case that asked for it then fails for lack of a report.
ChartTable Changed(const ChartTable& table, int id, std::string_view column, const std::string& value)
{
    ChartTable changed(table.Columns().Table(), table.Columns().Names());
    for (const ChartRow& row : table) {
        std::vector<ChartRow::Cell> cells;
        for (const std::string& name : table.Columns().Names())
            cells.emplace_back(row.id == id && name == column ? value : std::string(row.Text(name)));
        changed.Add(row.id, std::move(cells));
    }
    return changed;
}

} // namespace

TEST_F(Data, HoldsTogether)
{
    EXPECT_EQ(Problems(), "");
}

TEST_F(Data, FaultsAreReported)
{
    const struct
    {
        Chart chart;
        int id;
        const char* column;
        const char* value;
        const char* report;
    } cases[] = {
        {Chart::Chart_Unit, 101, "ExtraAbility_1", "501|1e3|2", "row 101, ExtraAbility_1"},
        {Chart::Chart_Unit, 101, "Name", "Hero_Name_Nobody", "charts/Chart_Unit.csv:2: row 101, Name"},
        {Chart::Chart_Unit, 401, "Merge", "201", "row 401, Merge"},
        {Chart::Chart_Skin, 1011, "Stat_Equip_1", "521|5", "stat 521 takes 2 values"},
        {Chart::Chart_Quest, 101, "Reward_1", "20/1/111", "row 101, Reward_1"},
        {Chart::Chart_MapManager, 11, "Parser", "Normal_99",
         "no table \"Normal_99\" (it is not listed in src/rules/charts/chart.h)"},
        {Chart::Normal_1, 2, "Time", "5", "charts/Normal_1.csv:3: row 2, Time"},
        {Chart::Kelmir_1, 12, "Count_4", "8/1", "row 12, Count_4: no monster ever comes"},
        {Chart::Kelmir_5_1, 1, "Right", "0", "a room cannot be reached"},
        {Chart::Chart_Pass, 203, "Score", "120", "row 203, Score"},
        {Chart::Chart_Item, 111, "Sound", "Silence", "no sound \"Silence\""},
    };
    for (const auto& [chart, id, column, value, report] : cases) {
        const ChartTable& table = ChartManager::GetChart(chart);
        ChartManager::SetServerChart(Changed(table, id, column, value));
        // The message calls Problems again only on failure, and has to do so before the table is
        // put back.
        EXPECT_NE(Problems().find(report), std::string::npos) << report << "\n" << Problems();
        // `table` was handed out before the change and still has the old content. Putting it back
        // keeps one case's fault out of the next.
        ChartManager::SetServerChart(table);
    }
}

TEST_F(Data, ARenamedColumnIsReportedWithItsFile)
{
    // A copy, from which each turn builds anew, so that one column at a time is misspelt although
    // nothing is put back in between.
    const ChartTable table = ChartManager::GetChart(Chart::Normal_1);
    for (size_t column = 1; column < table.Columns().Names().size(); ++column) {
        std::vector<std::string> names = table.Columns().Names();
        names[column] = "Misspelt";
        ChartTable renamed("Normal_1", names);
        for (const ChartRow& row : table) {
            std::vector<ChartRow::Cell> cells;
            // Cells are fetched by the old names and added in the same order, so the values stay
            // in place under the changed heading.
            for (const std::string& name : table.Columns().Names())
                cells.emplace_back(row.Text(name));
            renamed.Add(row.id, std::move(cells));
        }
        ChartManager::SetServerChart(std::move(renamed));
        const std::string problems = Problems();
        EXPECT_TRUE(problems.find("charts/Normal_1.csv:") != std::string::npos)
            << table.Columns().Names()[column] << "\n"
            << problems;
    }
}

TEST_F(Data, MissingArtIsReported)
{
    // The lookups say yes to all names but one each, so the two reports can only come from those.
    const std::string problems =
        Problems({.hasTemplate = [](std::string_view name) { return name != "Hero_101"; },
                  .hasSprite = [](const SpriteName& sprite) { return sprite.name != "Reward_Gold"; }});
    EXPECT_NE(problems.find("row 101, Resource: no template \"Hero_101\""), std::string::npos);
    EXPECT_NE(problems.find("no sprite \"Reward_Gold\""), std::string::npos);
}
