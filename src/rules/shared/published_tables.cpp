#include "rules/shared/published_tables.h"

#include "engine/json/json.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/checks/data_check.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_types.h"

#include <set>

namespace {

// Their rows are steps or gifts that the rules look up by their numbers.
constexpr Chart kScales[] = {Chart::Chart_AbilityPage,    Chart::Chart_Bingo,  Chart::Chart_BoxPer, Chart::Chart_Buff,
                             Chart::Chart_ContentsReward, Chart::Chart_Grade,  Chart::Chart_Lv,     Chart::Chart_Rank,
                             Chart::Chart_Reward,         Chart::Chart_Synergy};

// What the code or a wave names by its number stays as shipped where a published table lacks it. All else is withdrawn
// then.
bool IsNeeded(Chart chart, const ChartRow& row)
{
    if (Contains(kScales, chart) || IsNamedByCode(chart, row.id))
        return true;
    if (chart != Chart::Chart_Unit)
        return false;
    const auto sort = static_cast<UnitSort>(row.Int("Sort"));
    return sort != UnitSort::Hero && sort != UnitSort::Unit;
}

int NumberOf(const JsonValue& row)
{
    return ChartManager::JsonToInt(row["ParserID"]);
}

// Empty cells may be left out, too.
void Complete(JsonList& rows, Chart chart)
{
    const ChartTable shipped = CSVReader::ReadFile(ChartName(chart));
    std::set<int> given;
    for (JsonValue& row : rows) {
        given.insert(NumberOf(row));
        for (const std::string& column : shipped.Columns().Names())
            if (!row.Has(column))
                row.Set(column, "");
    }
    bool isSorted = !Contains(kScales, chart);
    for (const ChartRow& row : shipped) {
        if (!IsNeeded(chart, row) || given.contains(row.id))
            continue;
        isSorted = false;
        rows.push_back(row.ToJson());
    }
    if (!isSorted)
        std::ranges::stable_sort(rows, {}, &NumberOf);
}

} // namespace

ChartTable ReadPublishedTable(const std::string& name, std::string_view text)
{
    std::string fault = "not a list";
    const std::optional<JsonValue> list = Json::Parse<JsonValue>(text, &fault);
    if (!list || !list->IsList())
        throw ChartError(name + ": " + fault);
    JsonList rows = list->List();
    if (rows.empty())
        throw ChartError(name + ": no rows");
    if (const std::optional<Chart> chart = FindChart(name))
        Complete(rows, *chart);
    ChartTable table = ChartTable::FromJson(name, rows);
    RequireReadable(table);
    if (name == ChartName(Chart::Chart_MapManager))
        for (const ChartRow& row : table)
            static_cast<void>(MapHelper::Data(row));
    const bool isOfWaves = table.Columns().Find("Mon_1") >= 0;
    if (isOfWaves && std::ranges::none_of(table, [](const ChartRow& wave) { return wave.HasValue("Mon_1"); }))
        throw ChartError(name + ": no monsters"); // a battle without enemies would never end
    const auto end = [](const ChartTable& waves) { return waves.Rows().back().Int("Kind"); };
    if (isOfWaves && FindChart(name) && end(table) != end(CSVReader::ReadFile(name)))
        throw ChartError(name + ": the last wave is of another kind"); // nor would one whose boss is missing
    return table;
}

void TakePublishedTable(const std::string& name, std::string_view rows)
{
    ChartManager::SetServerChart(ReadPublishedTable(name, rows));
}
