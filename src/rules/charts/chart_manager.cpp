/*
 * Answers reads of game tables from one Store for the whole process: GetChart picks the table for
 * a Chart, and the cell getters go through it to a row and a cell. A read follows a redirect
 * first, then prefers a table published under the chart's name, and otherwise takes the shipped
 * file. Changes to that choice give the store a new revision, and a cached choice with another
 * number is made again at its next read. Even reads write to the store, which has no lock, so
 * calls must not overlap between threads.
 */
#include "rules/charts/chart_manager.h"

#include "engine/crypto/crypto.h"
#include "engine/json/json_value.h"
#include "engine/lists.h"
#include "engine/text/strings.h"

#include <algorithm>
#include <list>

namespace {

struct Known
{
    const ChartTable* table = nullptr;
    // Kept while a published table counts, so that dropping that one needs no second read.
    const ChartTable* shipped = nullptr; // once it was read
    // -1 matches no revision, so the first read always chooses.
    int revision = -1;                   // of the moment the table was chosen
};

struct Store
{
    // A list, because adding to it never moves the earlier tables.
    std::list<ChartTable> tables; // every table ever read or published, since callers keep references
    std::unordered_map<Chart, Known> known;
    std::unordered_map<std::string, const ChartTable*> server;
    std::unordered_map<Chart, ChartSheet> sheets;
    std::unordered_map<Chart, Chart> redirects;
    int revision = 0;
};

Store store;

void Change()
{
    // Kept outside the store because ~Instead puts an old number back. With revision 5, an Instead
    // makes 6 and its end restores 5; the next change must give 7, as caches filled in between
    // still carry 6.
    static int last = 0; // no number comes twice, as caches remember them
    store.revision = ++last;
}

} // namespace

const ChartTable& ChartManager::GetChart(Chart chart)
{
    // One step only: with A to B and B to C, a read of A gives B.
    if (!store.redirects.empty())
        if (const auto* redirect = FindValue(store.redirects, chart))
            chart = *redirect;

    // If ReadFile throws below, the revision stays old and the next call tries again.
    Known& known = store.known[chart];
    if (known.revision != store.revision) {
        const std::string name = ChartName(chart);
        const auto* published = FindValue(store.server, name);
        if (!published && !known.shipped)
            known.shipped = &store.tables.emplace_back(CSVReader::ReadFile(name));
        known.table = published ? *published : known.shipped;
        known.revision = store.revision;
    }
    return *known.table;
}

const ChartSheet& ChartManager::GetSheet(Chart chart)
{
    // Redirects, published tables and revisions don't apply to sheets: one is read once and kept
    // until Reset.
    const auto* sheet = FindValue(store.sheets, chart);
    return sheet ? *sheet : store.sheets.emplace(chart, CSVReader::ReadMap(ChartName(chart))).first->second;
}

std::string_view ChartManager::GetData(Chart chart, RowId id, std::string_view key, int idx)
{
    return GetChart(chart).Row(id).Text(key, idx);
}

int ChartManager::GetDataInt(Chart chart, RowId id, std::string_view key, int idx)
{
    return GetChart(chart).Row(id).Int(key, idx);
}

int64_t ChartManager::GetDataLong(Chart chart, RowId id, std::string_view key, int idx)
{
    return GetChart(chart).Row(id).Long(key, idx);
}

float ChartManager::GetDataFloat(Chart chart, RowId id, std::string_view key, int idx)
{
    return GetChart(chart).Row(id).Float(key, idx);
}

int ChartManager::GetClientData(int id, std::string_view key, int idx)
{
    return GetDataInt(Chart::Chart_ClientData, id, key, idx);
}

float ChartManager::GetClientData_Float(int id, std::string_view key, int idx)
{
    return GetDataFloat(Chart::Chart_ClientData, id, key, idx);
}

bool ChartManager::IsIDExist(Chart chart, RowId id)
{
    return GetChart(chart).Find(id) != nullptr;
}

bool ChartManager::IsKeyExist(Chart chart, RowId id, std::string_view key)
{
    return GetChart(chart).Row(id).HasKey(key);
}

bool ChartManager::IsValue(Chart chart, RowId id, std::string_view key)
{
    return GetChart(chart).Row(id).HasValue(key);
}

int ChartManager::GetChartCount(Chart chart)
{
    return static_cast<int>(GetChart(chart).size());
}

int ChartManager::GetMaxIdx(Chart chart, RowId id, std::string_view key)
{
    return GetChart(chart).Row(id).PartCount(key);
}

int ChartManager::GetChartMaxParserID(Chart chart)
{
    const ChartTable& table = GetChart(chart);
    if (table.size() == 0)
        throw ChartError(ChartName(chart) + " has no row");
    return std::ranges::max(table, {}, &ChartRow::id).id;
}

int ChartManager::GetChartMaxParserID(Chart chart, std::string_view key)
{
    std::optional<int> highest;
    for (const ChartRow& row : GetChart(chart)) {
        // With rows 1 and 2 filled, 3 empty and 4 filled, the result is 2; it is 0 when the first
        // row is empty.
        if (!row.HasValue(key))
            break;
        highest = std::max(highest.value_or(row.id), row.id);
    }
    return highest.value_or(0);
}

int ChartManager::JsonToInt(const JsonValue& value)
{
    return ParseInt(value.ToText()).value_or(0);
}

void ChartManager::Add_AB(Chart chart, Chart convert)
{
    store.redirects[chart] = convert;
    Change();
}

void ChartManager::SetServerChart(ChartTable table)
{
    const std::string name = table.Columns().Table();
    store.server[name] = &store.tables.emplace_back(std::move(table));
    Change();
}

void ChartManager::DropServerChart(const std::string& name)
{
    if (store.server.erase(name) > 0)
        Change();
}

bool ChartManager::HasServerChart(const std::string& name)
{
    return store.server.contains(name);
}

// Stores the addresses of the caller's tables, not copies, so `tables` must outlive every
// reference taken from them.
ChartManager::Instead::Instead(const std::vector<ChartTable>& tables) : server(store.server), revision(store.revision)
{
    for (const ChartTable& table : tables)
        store.server[table.Columns().Table()] = &table;
    Change();
}

// The old number makes results cached before the constructor count again, while those made since
// are redone. Nested ones must end in reverse order.
ChartManager::Instead::~Instead()
{
    store.server = std::move(server);
    store.revision = revision;
}

int ChartManager::Revision()
{
    return store.revision;
}

std::string ChartManager::Fingerprint()
{
    std::string all;
    for (const Chart chart : AllCharts()) {
        const std::string name = ChartName(chart);
        // The name marks where a table begins, so the same text under another name gives another
        // hash.
        all += name + '\n';
        const auto* published = FindValue(store.server, name);
        if (!published) {
            all += CSVReader::ReadText(name).value_or("");
            continue;
        }
        for (const ChartRow& row : **published)
            for (const std::string& column : row.Columns().Names())
                if (row.HasKey(column))
                    all.append(column).append("=").append(row.Text(column)) += '\n';
    }
    return Crypto::Sha256(all);
}

void ChartManager::Reset()
{
    store = {};
    // Emptying the store set the revision to 0, which an early cache may still hold; a fresh
    // number makes it stale.
    Change();
}
