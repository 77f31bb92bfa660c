/*
 * Checks the game's charts, texts and JSON in stages and returns what it finds as a list of
 * problems, each with a file, a line and a message. CheckData drives it: form and text checks come
 * first, then the rows that rules ask for by number, and the rule checks last, since they need the
 * earlier stages to have found nothing. The checks share one DataReport, whose methods turn a
 * chart row, a stat, a text key or a thrown ChartError into an entry. The two tables at the top
 * hold what the rules demand of the data, and a rule that asks for more must be matched there.
 */
#include "rules/checks/data_check.h"

#include "engine/assets/asset_root.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/stats/stat.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <fstream>
#include <initializer_list>
#include <iterator>
#include <utility>

namespace {

// Stats whose rules ask for more than one value.
constexpr struct
{
    int stat;
    // A minimum: CheckStat accepts more values than this, and asks for one where a stat isn't
    // listed.
    size_t values;
} kStatValues[] = {
    {102, 2},   {117, 2},   {129, 2},   {131, 2},   {134, 2},   {136, 2},   {137, 3},   {205, 2},   {208, 2},
    {209, 2},   {213, 2},   {214, 4},   {215, 3},   {216, 2},   {217, 2},   {226, 2},   {514, 2},   {515, 2},
    {516, 3},   {521, 2},   {522, 3},   {525, 2},   {526, 2},   {527, 2},   {529, 2},   {530, 5},   {531, 2},
    {533, 2},   {534, 2},   {537, 3},   {540, 4},   {541, 4},   {1019, 2},  {1022, 2},  {1036, 2},  {1049, 3},
    {1057, 2},  {1058, 2},  {1059, 2},  {1062, 2},  {1063, 2},  {1603, 2},  {1605, 4},  {1607, 2},  {1608, 2},
    {1610, 2},  {1611, 2},  {1622, 4},  {1626, 2},  {1629, 3},  {1632, 3},  {2004, 2},  {2008, 2},  {2019, 2},
    {2020, 2},  {3271, 2},  {3351, 3},  {41023, 2}, {41053, 2}, {42013, 2}, {42023, 3}, {42043, 2}, {42063, 3},
    {43013, 3}, {43023, 2}, {43031, 3}, {43033, 3}, {43041, 4}, {43043, 5}, {43051, 5}, {43053, 5}, {43083, 2},
    {43111, 2}, {43113, 2}, {43121, 5}, {43122, 3}, {43123, 5}, {43132, 3}, {43133, 2},
};

// Rows that rules ask for by number.
constexpr struct
{
    Chart chart;
    // Both ends are included, so a single row is written twice, as in {18, 18}. IsNamedByCode
    // reads these ranges too, so a row added here also counts as named by code.
    std::initializer_list<std::pair<int, int>> rows; // first and last
} kNeeded[] = {
    {Chart::Chart_Unit,
     {{101, 125},   {201, 212},   {231, 236},   {238, 240},   {353, 354},   {431, 432},   {435, 436},   {501, 501},
      {503, 504},   {507, 512},   {514, 525},   {617, 617},   {620, 620},   {630, 630},   {633, 633},   {635, 635},
      {639, 641},   {643, 646},   {1001, 1001}, {1107, 1107}, {1301, 1304}, {1501, 1507}, {2101, 2103}, {2201, 2203},
      {2601, 2601}, {2701, 2701}, {2901, 2901}, {3001, 3001}, {3005, 3005}, {3007, 3007}, {3101, 3106}, {4001, 4001}}},
    {Chart::Chart_Synergy, {{18, 18}}},
    {Chart::Chart_Buff,
     {{100, 101}, {113, 113}, {133, 135}, {137, 138}, {204, 205}, {207, 207}, {401, 401}, {502, 502}, {505, 505}}},
    {Chart::Chart_Item,
     {{111, 111},
      {121, 121},
      {131, 131},
      {141, 141},
      {151, 151},
      {161, 161},
      {201, 202},
      {208, 209},
      {301, 301},
      {401, 401},
      {501, 501},
      {601, 601}}},
    {Chart::Chart_Grade, {{0, 8}}},
    {Chart::Chart_Kelmir, {{201, 201}}},
    {Chart::Chart_Skin, {{3031, 3031}, {3033, 3033}, {3042, 3042}}},
    {Chart::Chart_Lv, {{1, 1000}}},
    {Chart::Chart_MapManager, {{1, 3}, {11, 40}, {2000, 2000}}},
    {Chart::Chart_BoxPer, {{110, 110}, {120, 120}}},
    {Chart::Chart_Shop,
     {{110, 110},     {120, 120},     {2000, 2006},   {2200, 2203},   {2300, 2303},   {10001, 10001}, {20001, 20002},
      {30001, 30004}, {30101, 30104}, {30201, 30204}, {30301, 30304}, {30401, 30404}, {30501, 30504}, {30601, 30604},
      {30701, 30704}, {30801, 30809}, {41001, 41003}, {41010, 41011}, {42001, 42007}, {50001, 50004}, {82001, 82001},
      {83001, 83001}, {84001, 84003}, {85001, 85005}, {86001, 86001}, {87001, 87001}, {88001, 88001}, {89001, 89001},
      {91001, 91004}, {96010, 96010}, {97000, 97000}}},
    {Chart::Chart_Reward,
     {{0, 5},     {10, 22},   {24, 24},   {28, 28},   {30, 30},   {32, 32},   {40, 40},    {42, 42},
      {45, 47},   {50, 50},   {52, 56},   {65, 66},   {95, 100},  {110, 111}, {120, 122},  {206, 207},
      {209, 212}, {303, 303}, {401, 404}, {410, 413}, {421, 423}, {431, 433}, {1000, 1000}}},
    {Chart::Chart_DailyShop, {{1, 2}}},
    {Chart::Chart_Quest, {{606, 606}, {632, 632}, {1700, 1700}}},
    {Chart::Chart_Pass, {{201, 201}, {301, 301}}},
    {Chart::Chart_ContentsReward, {{200, 201}, {901, 901}}},
    {Chart::Chart_Board, {{0, 0}}},
    {Chart::Chart_BoardCell, {{0, 48}}},
    {Chart::Chart_WeeklyRankShop, {{1, 1}}},
    {Chart::Chart_Rank, {{1, 10}, {15, 15}, {100, 102}, {200, 201}}},
};

bool NeedsExtra(StatType type)
{
    return IsInGradeUnitStat(type) || type == StatType::Buff_Has_Summon_Mon ||
           type == StatType::Curse_SummonToken_When_Merge;
}

// False when a rule would not find a row.
bool CheckNeededRows(DataReport& report)
{
    // Goes on after a missing row, so that one run lists all the gaps.
    for (const auto& [chart, rows] : kNeeded)
        for (const auto& [first, last] : rows)
            for (int id = first; id <= last; ++id)
                report.Expect(ChartManager::IsIDExist(chart, id), ChartFile(ChartName(chart)), "no row {}", id);
    // Speaks for these rows alone only if the report was empty before the call, which CheckData
    // makes sure of.
    return report.problems.empty();
}

} // namespace

// The row must be the chart's own element and not a copy, because its line comes from its address
// within the chart's rows.
void DataReport::Add(const ChartRow& row, std::string_view column, const std::string& text)
{
    const std::string& name = row.Columns().Table();
    const auto& rows = ChartManager::GetChart(*FindChart(name)).Rows();
    const int line = static_cast<int>(&row - rows.data()) + 2;
    problems.push_back({ChartFile(name), line, fmt::format("row {}, {}: {}", row.id, column, text)});
}

// The three checks don't depend on each other, so one cell can yield several problems. Stat 214
// given with two values is reported as taking 4, and its text is still checked against the two
// that are there.
void DataReport::CheckStat(const ChartRow& row, std::string_view column, StatType type, size_t values, size_t extras)
{
    const auto number = static_cast<int>(type);
    const auto* known = FindEntry(kStatValues, number, [](const auto& entry) { return entry.stat; });
    const size_t needed = known ? known->values : 1;
    Expect(values >= needed, row, column, "stat {} takes {} values", number, needed);
    Expect(extras > 0 || !NeedsExtra(type), row, column, "stat {} lacks its number after \"e\"", number);
    // The number is padded to four digits, so stat 102 looks up Stat_Explain_0102, while 41023
    // keeps its five. A grade unit stat allows its text one argument more than it has values.
    CheckText(row, column, fmt::format("Stat_Explain_{:04}", number), values + IsInGradeUnitStat(type));
}

// Only the English text is measured. Arguments that the text leaves unused are fine; a placeholder
// past the last one is not.
void DataReport::CheckText(const ChartRow& row, std::string_view column, std::string_view key, size_t arguments)
{
    if (Lan::Has(key))
        Expect(ArgumentCount(Lan::Get(key, SystemLanguage::English)) <= arguments, row, column,
               "the text {} has a placeholder beyond its {} arguments", key, arguments);
    else
        Add(row, column, fmt::format("no text \"{}\"", key));
}

// A ChartError ends only the checks passed in this call: problems found before it stay, and the
// caller can go on with the next group. Other exceptions pass through.
void DataReport::Run(const std::function<void()>& checks)
{
    try {
        checks();
    } catch (const ChartError& error) {
        const auto chart = FindChart(error.table);
        const ChartRow* row = chart ? ChartManager::GetChart(*chart).Find(error.row) : nullptr;
        const ptrdiff_t place = row ? row - ChartManager::GetChart(*chart).Rows().data() : -2;
        problems.push_back(
            {error.table.empty() ? "charts" : ChartFile(error.table), static_cast<int>(place) + 2, error.what()});
    }
}

// Returns a value even when reading fails, so the added problem is the only sign of failure.
JsonValue DataReport::ReadJson(const std::string& file)
{
    JsonValue value;
    // Stands as the message unless the reader puts its own in its place.
    std::string error = "no such file";
    if (Json::Read(ReadAsset(file), value, &error) != JsonRead::Done)
        problems.push_back({file, 0, error});
    return value;
}

// A file that can't be opened gives an empty string, the same as an empty file.
std::string ReadAsset(const std::string& file)
{
    std::ifstream stream(AssetRoot() / file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(stream), {});
}

std::string ChartFile(std::string_view table)
{
    return fmt::format("charts/{}.csv", table);
}

bool HasChart(Chart chart)
{
    const std::string name = ChartName(chart);
    return ChartManager::HasServerChart(name) || std::filesystem::exists(AssetRoot() / ChartFile(name));
}

// Counts by the highest placeholder number and not by how many there are: "{0} of {2}" gives 3,
// and "{0} {0}" gives 1. A brace that is never closed is passed over.
size_t ArgumentCount(std::string_view text)
{
    size_t count = 0;
    for (size_t at = 0; (at = text.find('{', at)) != std::string_view::npos;) {
        // Stepping past the brace first also lets the next search move on.
        const size_t end = text.find('}', ++at);
        if (const auto number = end == std::string_view::npos ? std::nullopt : ParseInt(text.substr(at, end - at)))
            count = std::max(count, static_cast<size_t>(*number) + 1);
    }
    return count;
}

bool IsNamedByCode(Chart chart, int id)
{
    return std::ranges::any_of(kNeeded, [=](const auto& needed) {
        return needed.chart == chart && std::ranges::any_of(needed.rows, [id](const auto& rows) {
                   return rows.first <= id && id <= rows.second;
               });
    });
}

std::vector<Problem> CheckData(const ArtLookup& art)
{
    // Missing art is kept apart so that it doesn't hold back the later checks, which run only
    // while the report is empty.
    DataReport report, missingArt;
    report.Run([&] { CheckForms(report, missingArt, art); });
    report.Run([&] { CheckTexts(report); });
    if (report.problems.empty() && CheckNeededRows(report)) { // the others rely on complete tables and readable cells
        // Each check has its own Run, so a ChartError in one doesn't keep the others from running.
        for (const auto check : {CheckFighters, CheckMaps, CheckGoods})
            report.Run([&] { check(report); });
    }
    report.problems.insert(report.problems.end(), missingArt.problems.begin(), missingArt.problems.end());
    // A member isn't moved on return by itself; without the move the list would be copied.
    return std::move(report.problems);
}
