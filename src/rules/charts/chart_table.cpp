/*
 * Holds a table as rows of optional texts and turns a cell into text, a number or JSON when asked.
 * ChartTable finds a row by its id, and the row asks the ChartColumns it shares with the table for
 * the column's place, so cells belong to names by position alone. FromJson builds the same
 * structure from objects whose members may differ.
 */
#include "rules/charts/chart_table.h"

#include "engine/lists.h"
#include "engine/text/strings.h"

#include <algorithm>

ChartColumns::ChartColumns(std::string tableName, std::vector<std::string> columnNames)
    : table(std::move(tableName)), names(std::move(columnNames)), uniqueCount(names.size())
{
    // The keys are views into `names`, which therefore must not change afterwards. A repeated name
    // keeps its first place: A, B, A gives a uniqueCount of 2.
    for (size_t i = 0; i < names.size(); ++i)
        if (!indices.emplace(names[i], static_cast<int>(i)).second)
            uniqueCount = std::min(uniqueCount, i);
    // Does nothing when a column is itself called ParserID.
    if (!names.empty())
        indices.emplace("ParserID", 0);
}

int ChartColumns::Find(std::string_view name) const
{
    const auto* found = FindValue(indices, name);
    return found ? *found : -1;
}

ChartRow::ChartRow(int rowId, std::shared_ptr<const ChartColumns> rowColumns, std::vector<Cell> rowCells)
    : id(rowId), columns(std::move(rowColumns)), cells(std::move(rowCells))
{
}

const std::string* ChartRow::Find(std::string_view key) const
{
    // -1 turns into the largest size_t, so the one comparison below covers an unknown column and a
    // row shorter than the header.
    const auto column = static_cast<size_t>(columns->Find(key));
    return column < cells.size() && cells[column] ? &*cells[column] : nullptr;
}

std::string_view ChartRow::Text(std::string_view key, int part) const
{
    const std::string* cell = Find(key);
    if (!cell)
        throw ChartError(columns->Table(), id, " has no column " + std::string(key));
    std::string_view text = *cell;
    // An empty cell gives empty text for any part instead of throwing.
    if (part < 0 || text.empty())
        return text;
    // Part 1 of "3/7/9": one step leaves "7/9", and the cut at the next '/' gives "7". Part 3 runs
    // out of separators and throws.
    for (int skipped = 0; skipped < part; ++skipped) {
        const size_t end = text.find('/');
        if (end == std::string_view::npos)
            throw ChartError(columns->Table(), id,
                             ", " + std::string(key) + ": \"" + *cell + "\" has no part " + std::to_string(part));
        text.remove_prefix(end + 1);
    }
    return text.substr(0, text.find('/'));
}

int ChartRow::Int(std::string_view key, int part) const
{
    return ParseInt(Text(key, part)).value_or(0);
}

int64_t ChartRow::Long(std::string_view key, int part) const
{
    return ParseLong(Text(key, part)).value_or(0);
}

float ChartRow::Float(std::string_view key, int part) const
{
    return ParseFloat(Text(key, part)).value_or(0);
}

int ChartRow::PartCount(std::string_view key) const
{
    const std::string_view text = Text(key);
    return text.empty() ? 0 : static_cast<int>(std::ranges::count(text, '/')) + 1;
}

JsonValue ChartRow::ToJson() const
{
    JsonObject members;
    for (const std::string& column : columns->Names())
        if (const std::string* cell = Find(column))
            members.push_back({column, *cell});
    return members;
}

ChartTable::ChartTable(std::string name, std::vector<std::string> columnNames)
    : columns(std::make_shared<const ChartColumns>(std::move(name), std::move(columnNames)))
{
}

ChartTable ChartTable::FromJson(std::string name, const JsonList& objects)
{
    std::vector<std::string> names;
    std::unordered_map<std::string_view, size_t> places;
    // Columns stand in the order in which their names first appear in any object.
    for (const JsonValue& object : objects)
        for (const JsonMember& member : object.Members())
            if (places.emplace(member.name, names.size()).second)
                names.push_back(member.name);

    ChartTable table(std::move(name), std::move(names));
    for (const JsonValue& object : objects) {
        const auto id = ParseInt(object["ParserID"].ToText());
        if (!id)
            throw ChartError(table.columns->Table() + ": a row without a \"ParserID\"");
        // Starts with no cell anywhere, so members that this object lacks stay absent, not empty.
        std::vector<ChartRow::Cell> cells(places.size());
        for (const JsonMember& member : object.Members())
            cells[places[member.name]] = member.value.ToText();
        // The later row takes over the place of the earlier one, so the reading order stays.
        if (const auto* old = FindValue(table.indices, *id))
            table.rows[*old] = ChartRow(*id, table.columns, std::move(cells));
        else
            table.Add(*id, std::move(cells));
    }
    return table;
}

bool ChartTable::Add(int id, std::vector<ChartRow::Cell> cells)
{
    if (!indices.emplace(id, rows.size()).second)
        return false;
    rows.emplace_back(id, columns, std::move(cells));
    return true;
}

// The pointer holds until the next Add, which may move the rows.
const ChartRow* ChartTable::Find(RowId id) const
{
    const auto* found = FindValue(indices, id);
    return found ? &rows[*found] : nullptr;
}

const ChartRow& ChartTable::Row(RowId id) const
{
    if (const ChartRow* row = Find(id))
        return *row;
    throw ChartError(columns->Table() + ": no row " + std::to_string(id));
}
