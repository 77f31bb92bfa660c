/*
 * Parses table texts into rows and keeps one set of tables per version in a registry for the whole
 * process. Load finds or makes the set, then LoadData empties the table and feeds it line by line
 * through Add, where the row type picks its cells by header name. Instance looks up the set that
 * VersionContext names, or else the default one. The lock covers the registry, not the rows inside
 * a set.
 */
#include "rules/shared/data_tables.h"

#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/csv_reader.h"
#include "rules/shared/extensions.h"
#include "rules/text/format.h"

#include <algorithm>
#include <mutex>

namespace DataTable {

namespace {

std::mutex registryLock;
std::map<std::string, Tables> registry; // sets never move or leave

Tables* FindSet(const std::string& version)
{
    // The pointer is used after the lock is gone, which works because std::map leaves its elements
    // in place when others are added.
    const std::lock_guard lock(registryLock);
    return FindValue(registry, version);
}

} // namespace

FlowValue<std::optional<std::string>> Tables::VersionContext;
std::string Tables::DefaultVersion;

void AccountExpTable::ParseMember(std::string_view memberName, std::string_view value)
{
    // Headers with other names are passed over, so a text may have more columns than the row type
    // knows.
    if (memberName == "Level")
        Level = Shared::Extensions::Int(value);
    else if (memberName == "Exp")
        Exp = Shared::Extensions::Int(value);
}

std::vector<std::string_view> CsvUtil::CsvToLine(std::string_view text)
{
    return Split(text, '\n');
}

std::vector<std::string> CsvUtil::LineToColumn(std::string_view line)
{
    std::vector<std::string> columns;
    for (std::string_view field : CSVReader::SplitFields(line)) {
        // A field of only spaces and quotes gives npos here, which min turns into its whole
        // length, leaving it empty.
        field.remove_prefix(std::min(field.find_first_not_of(" \""), field.size()));
        // Quotes and carriage returns go from the end, but spaces there stay. If nothing is left,
        // npos + 1 wraps to 0.
        field = field.substr(0, field.find_last_not_of("\"\r") + 1);
        columns.push_back(ReplaceAll(field, "#n", "\n"));
    }
    return columns;
}

int ReadKey(std::string_view text, int*)
{
    // The pointer is never read; its type lets KeyTable choose the overload for its key.
    return Shared::Extensions::Int(text);
}

void TableBase::LoadData(const Texts& texts, std::string_view key)
{
    const auto* text = FindValue(texts, key);
    if (!text)
        return;
    // Rows of an earlier load would otherwise make Add refuse the same keys as repeated.
    Clear();
    ParseData(key, *text);
}

void TableBase::ParseData(std::string_view name, std::string_view text)
{
    const auto lines = CsvUtil::CsvToLine(text);
    const auto headers = CsvUtil::LineToColumn(lines[0]);
    Shared::Logger::Log(Format("[Tables] {0}: lines={1}, headers={2}, text_len={3}", name, lines.size(), headers.size(),
                               Length16(text)));
    for (size_t i = 2; i < lines.size(); ++i) {
        const auto cells = CsvUtil::LineToColumn(lines[i]);
        // An empty key would be read as 0 in an int table.
        if (cells[0].empty())
            continue;
        // A bad row costs only itself: Add stores a row after its cells and key have passed, and
        // of two rows with one key the first stays.
        try {
            Add(cells[0], [&](DataModel& row) {
                for (size_t column = 0; column < std::min(cells.size(), headers.size()); ++column)
                    if (!headers[column].empty() && headers[column][0] != '~')
                        row.Append(headers[column], cells[column]);
            });
        } catch (const std::invalid_argument& error) {
            Shared::Logger::Log(
                Format("[Tables] 파싱 에러! file:{0} line:{1} data:{2}\n{3}", name, i, lines[i], error.what()));
        }
    }
}

void Tables::Load(const Texts& texts, const std::string& version)
{
    Tables* set;
    {
        const std::lock_guard lock(registryLock);
        // A new version gets an empty set here, so VersionExist answers true before its rows are
        // parsed.
        set = &registry[version];
    }
    set->AccountExpTable.LoadData(texts, "AccountExpTable");
}

bool Tables::VersionExist(const std::string& version)
{
    return FindSet(version) != nullptr;
}

Tables& Tables::Instance()
{
    const auto version = VersionContext.Get();
    // A version that is named but not loaded falls back to the default without a message.
    Tables* set = version ? FindSet(*version) : nullptr;
    if (!set)
        set = FindSet(DefaultVersion);
    if (!set)
        throw std::runtime_error("Table is not loaded yet.");
    return *set;
}

} // namespace DataTable
