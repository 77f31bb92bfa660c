/*
 * Replaces tables of the game with those that the configuration names in ServerCharts_5.
 * LoadServerCharts drops tables that are no longer named, has Load fetch the new or changed ones,
 * and at the end checks the current save against the result. Publish puts each table in force.
 * taken tells which file each table came from, and shown for which configuration text this was
 * done, which IsUpToDate compares with the present one.
 */
#include "core/config/server_chart_loader.h"

#include "core/config/remote_config.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "engine/crypto/crypto.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/shared/edition.h"
#include "rules/shared/published_tables.h"

namespace {

ChartContentService* service = nullptr;
std::map<std::string, std::string> taken; // table name → the file that it came from
std::optional<std::string> shown;

void Publish(const std::string& name, const std::string& fileId, const std::string& rows)
{
    try {
        TakePublishedTable(name, rows);
        // Noted only after the table was accepted, so one that throws is asked for again at the
        // next load.
        taken[name] = fileId;
    } catch (const std::exception& failure) {
        Log::Warning("[ServerChartLoader] Parse error: {}", failure.what());
    }
}

Task<> Load(std::map<std::string, std::string> files)
{
    std::string_view step = "Table.Get";
    try {
        const std::vector<PublishedChart> published = co_await service->GetTable();
        std::map<std::string, std::string> names; // by chart id
        std::vector<std::string> ids;
        // Each chart id enters ids once, since emplace refuses the second; names leads back from
        // the id to its table.
        for (const auto& [name, fileId] : files)
            for (const PublishedChart& chart : published)
                if (chart.fileId == fileId && names.emplace(chart.chartId, name).second)
                    ids.push_back(chart.chartId);
        if (ids.empty()) {
            Log::Warning("[ServerChartLoader] No matching charts found on server");
            co_return;
        }
        step = "Content.Get";
        const std::vector<ChartContent> contents = co_await service->GetContents(ids);
        for (const ChartContent& content : contents)
            if (const auto* name = FindValue(names, content.chartId))
                Publish(*name, files.at(*name), content.rows);
    } catch (const std::exception& failure) {
        Log::Warning("[ServerChartLoader] {} failed: {}", step, failure.what());
        shown = ""; // the next purchase is refused, and the lobby asks again
    }
}

} // namespace

void ServerChartLoader::SetService(ChartContentService* newService)
{
    service = newService;
    shown.reset();
}

Task<> ServerChartLoader::LoadServerCharts()
{
    // Stored before the wait, so a different configuration that arrives meanwhile makes IsUpToDate
    // false.
    shown = RemoteConfig::ServerCharts_5();
    std::map<std::string, std::string> files = RemoteConfig::GetServerChartDict();
    std::erase_if(taken, [&files](const auto& table) {
        const bool isWithdrawn = !files.contains(table.first);
        if (isWithdrawn)
            ChartManager::DropServerChart(table.first);
        return isWithdrawn;
    });
    // With A from file 1 and B from file 2 taken, "A:1,B:3" loads only B, while "A:1" loads
    // nothing and has just dropped B above.
    std::erase_if(files,
                  [](const auto& file) { return taken.contains(file.first) && taken[file.first] == file.second; });
    if (!files.empty() && service)
        co_await Load(std::move(files));
    try {
        // Runs even when nothing was loaded, as dropped tables count too.
        if (ServerData::HasCurrent()) { // nobody is offered or wears what the tables don't know any more
            ServerData::Current().Check(ServerClock::Now());
            LocalSaving::SanitizeEquippedForServerData(ServerData::Current());
        }
    } catch (const std::exception& failure) {
        Log::Error("[ServerChartLoader] His save can't be checked: {}", failure.what());
    }
}

bool ServerChartLoader::IsUpToDate()
{
    // Before the first load there is nothing that could be out of date.
    return !shown || *shown == RemoteConfig::ServerCharts_5();
}

std::string ServerChartLoader::Shown()
{
    return shown ? Crypto::Sha256(*shown) + ' ' + Edition::Own() : "";
}
