// The shipped tables with some cells changed, so that a test doesn't follow the game's balance.
#pragma once

#include "rules/charts/chart_manager.h"

#include <map>
#include <string>

class Tables
{
public:
    using Cells = std::map<std::string, std::string, std::less<>>;

    Tables() { ChartManager::Reset(); }
    ~Tables() { ChartManager::Reset(); }

    // A row that the table lacks is added, empty but for these cells.
    static void Change(Chart chart, int id, const Cells& cells)
    {
        const ChartTable& old = ChartManager::GetChart(chart);
        ChartTable changed(ChartName(chart), old.Columns().Names());
        for (const ChartRow& row : old)
            Copy(row.id, &row, row.id == id ? cells : Cells(), changed);
        if (!old.Find(id))
            Copy(id, nullptr, cells, changed);
        ChartManager::SetServerChart(std::move(changed));
    }

private:
    static void Copy(int id, const ChartRow* row, const Cells& others, ChartTable& to)
    {
        std::vector<ChartRow::Cell> line;
        for (const std::string& name : to.Columns().Names()) {
            const auto other = others.find(name);
            line.emplace_back(other != others.end() ? other->second : row ? std::string(row->Text(name)) : "");
        }
        line[0] = std::to_string(id);
        to.Add(id, std::move(line));
    }
};
