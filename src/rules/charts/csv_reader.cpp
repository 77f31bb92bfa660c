/*
 * Reads texts by name through one replaceable source and turns them into tables, language tables
 * or sheets of whole numbers. ReadFile and ReadLanguage split a text into lines, take the first as
 * header and pass the others to ReadRows, which splits the fields and logs a ChartError per line
 * so that the rest still loads. ReadMap has no such net: its first bad field ends the read. Lines
 * and fields are views into the text, which has to live until the cells are copied out.
 */
#include "rules/charts/csv_reader.h"

#include "engine/assets/text_asset.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"

#include <algorithm>

namespace {

std::optional<std::string> ReadAssetFile(std::string_view name)
{
    return ReadTextAsset("charts/" + std::string(name) + ".csv");
}

CSVReader::TextSource textSource = ReadAssetFile;

std::string Resource(std::string_view name)
{
    auto text = textSource(name);
    if (!text)
        throw ChartError("no table " + std::string(name));
    return std::move(*text);
}

std::string CleanCell(std::string_view field)
{
    // In a field of quotes only, such as `""`, `first` becomes the size 2 and the count below
    // wraps to a huge number; substr at the end then gives an empty text.
    const size_t first = std::min(field.find_first_not_of('"'), field.size());
    field = field.substr(first, field.find_last_not_of('"') + 1 - first);
    std::string cell(field);
    std::erase(cell, '\\');
    return ReplaceAll(cell, "<br>", "\n");
}

std::vector<ChartRow::Cell> ReadCells(const std::vector<std::string_view>& fields, const ChartColumns& columns)
{
    if (fields.size() > columns.Names().size())
        throw ChartError("more cells than columns");
    // A repeated name matters only to rows that reach it: under A, B, A two cells pass and three
    // throw. The check above keeps the index into Names in range.
    if (fields.size() > columns.UniqueCount())
        throw ChartError("column " + columns.Names()[columns.UniqueCount()] + " stands twice in the header");
    std::vector<ChartRow::Cell> cells;
    cells.reserve(fields.size());
    for (const std::string_view field : fields)
        cells.emplace_back(CleanCell(field));
    return cells;
}

std::vector<std::string> HeaderNames(std::string_view line)
{
    const auto fields = CSVReader::SplitFields(line);
    return {fields.begin(), fields.end()};
}

// Calls `read` with each line's fields; what it throws costs this line only.
template <class F>
void ReadRows(std::string_view operation, std::string_view fileID, const std::vector<std::string_view>& lines, F read)
{
    for (size_t i = 1; i < lines.size(); ++i) {
        const auto fields = CSVReader::SplitFields(lines[i]);
        try {
            if (!read(fields))
                return;
        } catch (const ChartError& error) {
            Log::Error("[CSVReader][{}] Error on id '{}' in file '{}': {}", operation, fields[0], fileID, error.what());
        }
    }
}

} // namespace

ChartTable CSVReader::ReadFile(std::string_view fileID)
{
    const std::string text = Resource(fileID);
    const auto lines = SplitLines(text);
    // SplitLines returns at least one line, so lines[0] exists even for an empty text.
    ChartTable table{std::string(fileID), HeaderNames(lines[0])};
    ReadRows("ReadFile", fileID, lines, [&table](const std::vector<std::string_view>& fields) {
        if (fields[0].empty())
            return false;
        auto cells = ReadCells(fields, table.Columns());
        const auto id = ParseInt(fields[0]);
        if (!id)
            throw ChartError("the id is not a whole number");
        if (!table.Add(*id, std::move(cells)))
            throw ChartError("the id stands twice");
        return true;
    });
    return table;
}

LanguageTable CSVReader::ReadLanguage(const std::vector<std::string>& fileIDs)
{
    LanguageTable table;
    for (const std::string& fileID : fileIDs) {
        const std::string text = Resource(fileID);
        const auto lines = SplitLines(text);
        const auto columns = std::make_shared<const ChartColumns>(fileID, HeaderNames(lines[0]));
        ReadRows("ReadLanguage", fileID, lines, [&](const std::vector<std::string_view>& fields) {
            // Unlike in ReadFile, an empty first cell skips this line only.
            if (fields[0].empty())
                return true;
            // Rows are found by key, so their id is just 0. All files fill one table: a key that
            // an earlier file had is logged, and the first row stays.
            if (!table.emplace(fields[0], ChartRow(0, columns, ReadCells(fields, *columns))).second)
                throw ChartError("the key stands twice");
            return true;
        });
    }
    return table;
}

ChartSheet CSVReader::ReadMap(std::string_view fileID)
{
    const std::string text = Resource(fileID);
    ChartSheet sheet;
    for (const std::string_view line : SplitLines(text)) {
        std::vector<int>& row = sheet.emplace_back();
        for (const std::string_view field : Split(line, ',')) {
            const auto number = ParseInt(field);
            // The row was added before its fields are read, so size() is the line number counted
            // from 1.
            if (!number)
                throw ChartError(std::string(fileID) + ": line " + std::to_string(sheet.size()) + ": \"" +
                                 std::string(field) + "\" is not a whole number");
            row.push_back(*number);
        }
    }
    return sheet;
}

std::optional<std::string> CSVReader::ReadText(std::string_view name)
{
    return textSource(name);
}

void CSVReader::SetTextSource(TextSource source)
{
    // An empty source brings the asset files back.
    textSource = source ? std::move(source) : ReadAssetFile;
}

// CR LF, LF CR, LF and CR each end a line.
std::vector<std::string_view> CSVReader::SplitLines(std::string_view text)
{
    std::vector<std::string_view> lines;
    for (size_t end; (end = text.find_first_of("\r\n")) != std::string_view::npos;) {
        lines.push_back(text.substr(0, end));
        // Two different end characters in a row count as one end; two equal ones enclose an empty
        // line. "a\r\nb" gives a and b, "a\n\nb" gives a, an empty line and b.
        const bool pair =
            end + 1 < text.size() && text[end] != text[end + 1] && (text[end + 1] == '\r' || text[end + 1] == '\n');
        text.remove_prefix(end + 1 + pair);
    }
    lines.push_back(text);
    return lines;
}

std::vector<std::string_view> CSVReader::SplitFields(std::string_view line)
{
    std::vector<std::string_view> fields;
    // In `1,"a,b",2` the commas have 2, 1 and 0 quotes ahead, so the middle one stays in its field
    // and three fields result.
    auto quotesAhead = std::ranges::count(line, '"');
    size_t start = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '"') {
            --quotesAhead;
        } else if (line[i] == ',' && quotesAhead % 2 == 0) {
            fields.push_back(line.substr(start, i - start));
            start = i + 1;
        }
    }
    fields.push_back(line.substr(start));
    return fields;
}
