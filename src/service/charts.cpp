/*
 * Reads JSON tables from a folder, hands each to the rules of this process and keeps its text with
 * a digest in one map, from which the answers to games are built. A game can compare the digests
 * from one route with its own and fetch by name, from the other, the rows it lacks. The joined
 * list of names and digests is itself hashed to tell whether a game uses the same tables. Until
 * the tables are loaded, that list is empty.
 */
#include "service/charts.h"

#include "engine/crypto/crypto.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/storage/user_folder.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/shared/edition.h"
#include "rules/shared/published_tables.h"
#include "service/service.h"

#include <fstream>
#include <iterator>

namespace {

// Rows are only inserted or updated by the code below, so a map stays here after the tables have
// lost it.
const Schema schema{"maps", R"(
    CREATE TABLE IF NOT EXISTS known_map (
        id INTEGER PRIMARY KEY,
        cells TEXT NOT NULL -- of the newest table that had it
    ))"};

struct Published
{
    std::string fileId; // changes with the content
    std::string rows;
};
std::map<std::string, Published> charts; // by name

void Publish(const std::filesystem::path& path)
{
    const std::string name = path.stem();
    std::ifstream file(path);
    std::string rows(std::istreambuf_iterator<char>(file), {});
    // This comes before the entry in the map: when it throws, the table isn't offered to games
    // either.
    TakePublishedTable(name, rows);
    // Braces evaluate from left to right, so the digest is made before the text is moved away.
    charts[name] = {Crypto::Sha256(rows), std::move(rows)};
}

struct Listed
{
    std::string chartId, fileId;
    RECORD(chartId, fileId);
};

std::vector<Listed> GetTable(Call&)
{
    std::vector<Listed> list;
    for (const auto& [name, chart] : charts)
        list.push_back({name, chart.fileId});
    return list;
}
const Route getTable{"/charts", &GetTable};

struct Content
{
    std::string chartId, rows;
    RECORD(chartId, rows);
};

std::vector<Content> GetContents(Call&, const std::vector<std::string>& names)
{
    std::vector<Content> contents;
    // The loop runs over the tables, not the names asked for, so unknown names are skipped and a
    // repeated one is answered once.
    for (const auto& [name, chart] : charts)
        if (Contains(names, name))
            contents.push_back({name, chart.rows});
    return contents;
}
const Route getContents{"/charts/contents", &GetContents, "chartIds"};

} // namespace

void ServiceCharts::Load()
{
    // With an error code, a missing folder gives an empty range instead of an exception.
    std::error_code none; // most services publish nothing
    for (const auto& entry : std::filesystem::directory_iterator(UserFolder() / "charts", none))
        if (entry.path().extension() == ".json")
            try {
                Publish(entry.path());
            } catch (const std::exception& failure) {
                Log::Warning("{} cannot be read, so the shipped table counts: {}", entry.path().string(),
                             failure.what());
            }
}

void ServiceCharts::KeepLostMaps(Database& database)
{
    ChartTable maps = ChartManager::GetChart(Chart::Chart_MapManager);
    const std::vector<std::string>& columns = maps.Columns().Names();
    Database::Transaction transaction(database);
    for (const ChartRow& row : maps)
        database.Do("INSERT INTO known_map VALUES (?1, ?2) ON CONFLICT DO UPDATE SET cells = ?2 WHERE cells <> ?2",
                    row.id, Json::Write(row.ToJson()));
    transaction.Commit();
    // By now the store holds the present maps as well as the lost ones, so both are offered to the
    // table, and only the lost ones get in.
    for (const auto& [id, text] : database.All<int, std::string>("SELECT id, cells FROM known_map")) {
        const std::optional<JsonValue> known = Json::Parse<JsonValue>(text);
        if (!known) // damaged
            continue;
        std::vector<ChartRow::Cell> cells;
        // Cells are looked up by column name and put in the order of the present table, so a
        // stored row still fits after columns have moved. A lost map gets NotOpen set to 1
        // whatever was stored.
        for (const std::string& column : columns)
            cells.emplace_back(column == "NotOpen" ? "1" : (*known)[column].Text());
        maps.Add(id, std::move(cells)); // unless it is there
    }
    ChartManager::SetServerChart(std::move(maps));
}

std::string ServiceCharts::List()
{
    std::string list;
    // The map is sorted by name, so the same tables give the same text, and the same digest of it,
    // in whatever order the folder was read. Tables A and B with digests x and y give "A:x,B:y".
    for (const auto& [name, chart] : charts)
        list += (list.empty() ? "" : ",") + name + ":" + chart.fileId;
    return list;
}

bool ServiceCharts::AreShown(std::string_view shown)
{
    if (shown.empty())
        return true;
    const std::vector<std::string_view> parts = Split(shown, ' '); // games up to 1.6.7 name no edition
    // The digest covers the digests of all tables, so one changed row anywhere makes it differ.
    // "abc 2" is read as digest abc and edition 2; "abc" alone passes an empty edition on.
    return parts[0] == Crypto::Sha256(List()) && Edition::IsServed(parts.size() > 1 ? parts[1] : "", Edition::Own());
}
