// Publishes tables, for the services that start in this data folder from now on.
#pragma once

#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"

#include <filesystem>
#include <fstream>
#include <functional>

// With the rows as `change` leaves them, without those for which it answers false.
inline void Publish(const std::filesystem::path& folder, Chart chart, const std::function<bool(JsonValue& row)>& change)
{
    JsonList rows;
    for (const ChartRow& row : ChartManager::GetChart(chart))
        if (JsonValue changed = row.ToJson(); change(changed))
            rows.push_back(std::move(changed));
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts" / (ChartName(chart) + ".json")) << Json::Write(rows);
}

inline void WithdrawMap(const std::filesystem::path& folder, int id)
{
    Publish(folder, Chart::Chart_MapManager, [id](const JsonValue& map) { return map["ParserID"].ToInt() != id; });
}
