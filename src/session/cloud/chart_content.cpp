/*
 * Gives the chart loader a source of published tables that asks the game's own service through
 * CloudManager.
 */
#include "session/cloud/chart_content.h"

#include "core/config/server_chart_loader.h"
#include "session/cloud/cloud_manager.h"

namespace {

class OrvaneCharts final : public ChartContentService
{
public:
    Task<std::vector<PublishedChart>> GetTable() override
    {
        // The leading slash keeps CloudManager from putting "/user/" before the path.
        return Ask<std::vector<PublishedChart>>("/charts", JsonObject());
    }

    Task<std::vector<ChartContent>> GetContents(std::vector<std::string> chartIds) override
    {
        JsonList ids(chartIds.begin(), chartIds.end());
        return Ask<std::vector<ChartContent>>("/charts/contents", JsonObject{{"chartIds", std::move(ids)}});
    }

private:
    template <class T>
    static Task<T> Ask(std::string path, JsonValue body)
    {
        CloudResult<T> reply = co_await CloudManager::OrvanePost<T>(path, std::move(body));
        // Callers get a bare value with no status, so a missing result has to reach them as an
        // exception.
        if (!reply.result)
            throw std::runtime_error(path + ": " + reply.errorName);
        co_return std::move(*reply.result);
    }
};

} // namespace

void ChartContent_Orvane::Use()
{
    // Static, as the loader is handed its address, which must outlast this call.
    static OrvaneCharts charts;
    ServerChartLoader::SetService(&charts);
}
