#include "core/config/server_chart_loader.h"

#include "core/config/remote_config.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/shared/published_tables.h"

namespace {

ChartContentService* service = nullptr;
bool isLoaded = false;

void Publish(const std::string& name, const std::string& rows)
{
    try {
        TakePublishedTable(name, rows);
    } catch (const std::exception& failure) {
        Log::Warning("[ServerChartLoader] Parse error: {}", failure.what());
    }
}

// Asks for what an earlier, partial attempt has not brought yet.
Task<> Load(std::map<std::string, std::string> files)
{
    std::string_view step = "Table.Get";
    try {
        const std::vector<PublishedChart> published = co_await service->GetTable();
        std::map<std::string, std::string> names; // by chart id
        std::vector<std::string> ids;
        for (const auto& [name, fileId] : files)
            for (const PublishedChart& chart : published)
                if (chart.fileId == fileId && !ChartManager::HasServerChart(name) &&
                    names.emplace(chart.chartId, name).second)
                    ids.push_back(chart.chartId);
        if (ids.empty()) {
            Log::Warning("[ServerChartLoader] No matching charts found on server");
            co_return;
        }
        step = "Content.Get";
        const std::vector<ChartContent> contents = co_await service->GetContents(ids);
        for (const ChartContent& content : contents)
            if (const auto* name = FindValue(names, content.chartId))
                Publish(*name, content.rows);
        isLoaded =
            std::ranges::all_of(files, [](const auto& file) { return ChartManager::HasServerChart(file.first); });
    } catch (const std::exception& failure) {
        Log::Warning("[ServerChartLoader] {} failed: {}", step, failure.what());
    }
}

} // namespace

void ServerChartLoader::SetService(ChartContentService* newService)
{
    service = newService;
}

Task<> ServerChartLoader::LoadServerCharts()
{
    std::map<std::string, std::string> files = RemoteConfig::GetServerChartDict();
    if (!isLoaded && !files.empty() && service)
        co_await Load(std::move(files));
}
