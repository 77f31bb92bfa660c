// The form of every shipped table: what the reader would skip, cut off or fail at later is found here.
#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>

namespace {

// Collects each line logged while a test reads tables. The tables are reset first, so that reading
// them happens under the hook.
class ChartFiles : public testing::Test
{
protected:
    ChartFiles()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
        Log::SetHook([this](Log::Kind, const std::string& line) { logged += line + "\n"; });
    }
    // The hook writes to `logged` through `this`, so it has to go before the members do.
    ~ChartFiles() override { Log::SetHook(nullptr); }

    std::string logged;
};

// Binary mode leaves the line ends as they are in the file for SplitLines. A file that cannot be
// opened gives an empty text.
std::string ReadText(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// These hold bare numbers without a line of column names, so they are read with GetSheet and left
// out of the test by columns.
constexpr Chart kSheets[] = {Chart::Chart_AbilityID, Chart::Chart_AbilityLevel};

} // namespace

TEST_F(ChartFiles, AreReadWhole)
{
    for (const auto& entry : std::filesystem::directory_iterator(AssetRoot() / "charts")) {
        const std::string name = entry.path().stem();
        SCOPED_TRACE(name);
        const auto chart = FindChart(name);
        ASSERT_TRUE(chart && entry.path().extension() == ".csv") << "no table has this name";
        if (std::ranges::find(kSheets, *chart) != std::end(kSheets))
            continue;

        const std::string text = ReadText(entry.path());
        auto lines = CSVReader::SplitLines(text);
        const auto columns = CSVReader::SplitFields(lines[0]);
        EXPECT_EQ(std::set(columns.begin(), columns.end()).size(), columns.size()) << "a column stands twice";
        // \xEF begins a UTF-8 byte order mark, which would become part of the first column's name.
        for (const std::string_view column : columns)
            EXPECT_TRUE(!column.empty() && column.find_first_of("\" \xEF") == std::string_view::npos) << column;
        // A line end at the end of the file leaves an empty last piece. Without it, a header and
        // three rows make 4 lines, and 3 rows are expected below.
        if (lines.back().empty())
            lines.pop_back();

        if (*chart == Chart::Chart_Language) {
            for (const auto& [key, row] : CSVReader::ReadLanguage({name}))
                for (const std::string_view column : {"English", "Korean", "Japanese"}) // the rest may follow
                    EXPECT_TRUE(row.HasKey(column) && row.HasValue(column)) << key << " lacks " << column;
            continue;
        }
        const ChartTable& table = ChartManager::GetChart(*chart);
        EXPECT_EQ(table.size(), lines.size() - 1) << "rows are skipped or cut off by an empty line";
        // A short line lacks its last columns, so looking for the very last one is enough.
        for (const ChartRow& row : table)
            EXPECT_TRUE(row.HasKey(columns.back())) << "row " << row.id << " is too short";
    }
    EXPECT_EQ(logged, "");
}

TEST_F(ChartFiles, AbilitySheetsHaveOneShape)
{
    if (!std::filesystem::exists(AssetRoot() / "charts/Chart_AbilityID.csv"))
        GTEST_SKIP() << "no ability sheets yet";
    const ChartSheet& ids = ChartManager::GetSheet(kSheets[0]);
    const ChartSheet& levels = ChartManager::GetSheet(kSheets[1]);
    // Compares the number of rows and the length of each pair of rows; the numbers in them may
    // differ.
    EXPECT_TRUE(std::ranges::equal(ids, levels, {}, &std::vector<int>::size, &std::vector<int>::size));
}
