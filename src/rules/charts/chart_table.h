// One table in memory. Cells are texts; the getters read them as numbers (a text that is none gives 0) and, with a part
// index, one of the parts that '/' separates. A row, column or part that the table lacks throws ChartError: data and
// code disagree, and the caller can't go on sensibly.
#pragma once

#include "engine/json/json_value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class ChartError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
    ChartError(const std::string& newTable, int newRow, const std::string& fault)
        : runtime_error(newTable + ": row " + std::to_string(newRow) + fault), table(newTable), row(newRow)
    {
    }

    std::string table; // empty when it isn't about a row
    int row = 0;
};

// The column names of one table, shared by its rows. The first column is also found as "ParserID", the row's id.
class ChartColumns
{
public:
    ChartColumns(std::string table, std::vector<std::string> names);

    const std::string& Table() const { return table; }
    const std::vector<std::string>& Names() const { return names; }
    int Find(std::string_view name) const;             // -1 when there is none
    size_t UniqueCount() const { return uniqueCount; } // columns before the first repeated name

private:
    std::string table;
    std::vector<std::string> names;
    std::unordered_map<std::string_view, int> indices;
    size_t uniqueCount;
};

class ChartRow
{
public:
    using Cell = std::optional<std::string>; // none: this row lacks the column

    ChartRow(int id, std::shared_ptr<const ChartColumns> columns, std::vector<Cell> cells);

    int id;

    std::string_view Text(std::string_view key, int part = -1) const; // lives as long as the row
    int Int(std::string_view key, int part = -1) const;
    int64_t Long(std::string_view key, int part = -1) const;
    float Float(std::string_view key, int part = -1) const;

    bool HasKey(std::string_view key) const { return Find(key) != nullptr; }
    bool HasValue(std::string_view key) const { return !Text(key).empty(); }
    int PartCount(std::string_view key) const; // 0 for an empty cell
    const ChartColumns& Columns() const { return *columns; }
    JsonValue ToJson() const; // as ChartTable::FromJson reads it

private:
    const std::string* Find(std::string_view key) const;

    std::shared_ptr<const ChartColumns> columns;
    std::vector<Cell> cells;
};

// The id of a row: a number, or what an enumeration calls it.
class RowId
{
public:
    RowId(int newNumber) : number(newNumber) {}
    template <class Name>
    requires std::is_enum_v<Name> RowId(Name name) : number(static_cast<int>(name)) {}
    operator int() const { return number; }

private:
    int number;
};

// Rows in reading order, found by their id.
class ChartTable
{
public:
    ChartTable(std::string name, std::vector<std::string> columns);
    // From row objects as a server sends them, with their id under "ParserID"; of two rows with one id the later
    // counts.
    static ChartTable FromJson(std::string name, const JsonList& rows);

    bool Add(int id, std::vector<ChartRow::Cell> cells); // false when the id is taken
    const ChartColumns& Columns() const { return *columns; }

    const ChartRow* Find(RowId id) const;
    const ChartRow& Row(RowId id) const;
    const std::vector<ChartRow>& Rows() const { return rows; }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }
    size_t size() const { return rows.size(); }

private:
    std::shared_ptr<const ChartColumns> columns;
    std::vector<ChartRow> rows;
    std::unordered_map<int, size_t> indices;
};
