#include "rules/shared/published_tables.h"

#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"
#include "rules/maps/map_helper.h"

void TakePublishedTable(const std::string& name, std::string_view rows)
{
    std::string fault = "not a list";
    const std::optional<JsonValue> list = Json::Parse<JsonValue>(rows, &fault);
    if (!list || !list->IsList())
        throw ChartError(name + ": " + fault);
    ChartTable table = ChartTable::FromJson(name, list->List());
    if (name == ChartName(Chart::Chart_MapManager))
        for (const ChartRow& row : table)
            static_cast<void>(MapHelper::Data(row));
    ChartManager::SetServerChart(std::move(table));
}
