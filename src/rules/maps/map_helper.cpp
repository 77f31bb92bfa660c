#include "rules/maps/map_helper.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"

#include <unordered_map>

MapHelper::Data::Data(int mapId) : id(mapId)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_MapManager).Row(mapId);
    Type = static_cast<MapType>(row.Int("Type"));
    Stage = row.Int("Stage");
    AccountExp = row.Float("AccountExp");
    Gold = row.Float("Gold");
    UnitMax = row.Int("UnitMax");
    Kelmir = FindChart(row.Text("Kelmir")).value_or(Chart::None);
    BGM = row.Text("BGM");
    for (int i = 0; i < row.PartCount("ItemGrade"); ++i)
        ItemGradePers.push_back(row.Float("ItemGrade", i));
}

const MapHelper::Data& MapHelper::GetData(int mapId)
{
    static std::unordered_map<int, Data> maps;
    static int revision = -1;
    if (revision != ChartManager::Revision()) {
        maps.clear();
        revision = ChartManager::Revision();
    }
    const auto map = maps.find(mapId);
    return map != maps.end() ? map->second : maps.emplace(mapId, Data(mapId)).first->second;
}

const MapHelper::Data* MapHelper::FindData(int mapId)
{
    return ChartManager::IsIDExist(Chart::Chart_MapManager, mapId) ? &GetData(mapId) : nullptr;
}
