// Publishes the table of maps without one of them: for the services that start in this data folder from now on.
#pragma once

#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"

#include <filesystem>
#include <fstream>

inline void WithdrawMap(const std::filesystem::path& folder, int id)
{
    JsonList rows;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_MapManager)) {
        JsonObject cells;
        for (const std::string& column : row.Columns().Names())
            cells.push_back({column, std::string(row.Text(column))});
        if (row.id != id)
            rows.emplace_back(cells);
    }
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts/Chart_MapManager.json") << Json::Write(rows);
}
