/*
 * Turns the rows of the map chart into typed entries and answers questions about them. ReadMaps
 * builds the list, GetAll has ChartManager keep it, and most lookups search that list in chart
 * order. An id without an entry gives null from FindData, an empty name from GetName and a
 * ChartError from GetData. GetRankType goes past the list to the chart itself, because Data holds
 * no leaderboard.
 */
#include "rules/maps/map_helper.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/map_data.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

std::vector<MapHelper::Data> ReadMaps()
{
    std::vector<MapHelper::Data> maps;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_MapManager))
        try {
            // The try stands inside the loop, so that a row refused by the constructor costs only
            // its own map; GetData then throws for that id.
            maps.emplace_back(row);
        } catch (const ChartError& error) {
            Log::Error("map {} is left out: {}", row.id, error.what());
        }
    return maps;
}

int FirstID(const auto& fits)
{
    const auto& maps = MapHelper::GetAll();
    const auto* found = FindIf(maps, fits);
    return found ? found->id : -1;
}

} // namespace

// A Kelmir name that no chart has becomes None without an error, whereas an unknown Parser is
// refused in the body.
MapHelper::Data::Data(const ChartRow& row)
    : id(row.id), Type(static_cast<MapType>(row.Int("Type"))), Stage(row.Int("Stage")), HP(row.Float("HP")),
      ATK(row.Float("ATK")), BossHp(row.Float("BossHp")), BossAtk(row.Float("BossAtk")),
      Kelmir(FindChart(row.Text("Kelmir")).value_or(Chart::None)), Ticket(row.Int("Ticket")), Sotang(0), Sotang2(0),
      PortionDrop(row.Float("PortionDrop")), BossTimer(row.Int("BossTimer")), StartBuff(row.Int("StartBuff")),
      Concept(row.Int("Concept")), Etc(row.Float("Etc")), BGM(row.Text("BGM")), Gold(row.Float("Gold")),
      AccountExp(row.Float("AccountExp")), Acquisition(static_cast<ItemAcquisition>(row.Int("ItemAcquisition"))),
      Day(row.Int("Day")), UnitMax(row.Int("UnitMax")), Parser(row.Text("Parser")), Prefab(row.Text("Prefab")),
      MapData(row.Text("MapData")), NotOpen(row.Int("NotOpen") == 1), Name(row.Text("Name"))
{
    // Position i in kMonsterKeys is position i in monsters; GetMonFromKey counts on it when it
    // turns a found key into an index.
    for (size_t i = 0; i < kMonsterKeys.size(); ++i)
        monsters[i] = static_cast<UnitType>(row.Int(kMonsterKeys[i]));

    if (!Parser.empty() && !FindChart(Parser)) // a battle without enemies would never end
        throw ChartError(fmt::format("there is no table of waves {}", Parser));
    if (row.HasValue("Sotang")) {
        // A cell "30/60" gives 30 and 60. With "30" alone, front and back are the same piece and
        // both parse, so it is the size test that refuses it.
        const auto costs = Split(row.Text("Sotang"), '/');
        const auto first = ParseInt(costs[0]), second = ParseInt(costs.back());
        if (costs.size() != 2 || !first || !second)
            throw ChartError("Sotang is not two whole numbers");
        Sotang = static_cast<int>(*first);
        Sotang2 = static_cast<int>(*second);
    }
    // The weights keep the order of the cell, and one bad piece refuses the whole map.
    for (const std::string_view weight : Split(row.Text("ItemGrade"), '/')) {
        const auto number = ParseFloat(weight);
        if (!number)
            throw ChartError("ItemGrade is not a list of numbers");
        ItemGradePers.push_back(static_cast<float>(*number));
    }
}

UnitType MapHelper::Data::GetMonFromKey(std::string_view key) const
{
    const auto found = std::ranges::find(kMonsterKeys, key);
    return found != kMonsterKeys.end() ? monsters[found - kMonsterKeys.begin()] : UnitType::None;
}

const std::vector<MapHelper::Data>& MapHelper::GetAll()
{
    return ChartManager::Keep<ReadMaps>();
}

const MapHelper::Data& MapHelper::GetData(int mapId)
{
    if (const Data* map = FindData(mapId))
        return *map;
    throw ChartError(fmt::format("there is no map {}", mapId));
}

int MapHelper::GetMapID(RankType board)
{
    return FirstID([board](const Data& map) { return GetRankType(map.id) == board; });
}

int MapHelper::GetMapID(ItemAcquisition items)
{
    // Without the last test, a lesson that stands earlier in the chart with the same Acquisition
    // would be given.
    return FirstID([items](const Data& map) { return map.Acquisition == items && !map.mode().isLesson; });
}

int MapHelper::GetMapID(MapType mode)
{
    return FirstID([mode](const Data& map) { return map.Type == mode; });
}

int MapHelper::GetMapID(MapType mode, int stage)
{
    return FirstID([mode, stage](const Data& map) { return map.Type == mode && map.Stage == stage; });
}

RankType MapHelper::GetRankType(int mapId)
{
    return static_cast<RankType>(ChartManager::GetDataInt(Chart::Chart_MapManager, mapId, "Rank"));
}

std::string MapHelper::GetName(int mapId)
{
    const Data* map = FindData(mapId);
    return map ? Lan::Get(map->Name) : "";
}

int MapHelper::GetMaxStage(MapType mode)
{
    int highest = 0;
    for (const Data& map : GetAll())
        if (map.Type == mode)
            highest = std::max(highest, map.Stage);
    return highest;
}

std::vector<int> MapHelper::GetTutorialMapIds()
{
    std::vector<int> ids;
    for (const Data& map : GetAll())
        if (map.mode().isLesson)
            ids.push_back(map.id);
    return ids;
}

int MapHelper::GetLastWave(const Data& map)
{
    int last = 0;
    if (const std::optional<Chart> waves = FindChart(map.Parser); waves && *waves != Chart::None)
        for (const ChartRow& row : ChartManager::GetChart(*waves))
            last = std::max(last, row.Int("Wave"));
    return last;
}

int MapHelper::GetGiftsOfWaves(const Data& map, int wave)
{
    int gifts = 0;
    // With 20 waves the gifts belong to waves 4, 8, 12, 16 and 20. Wave 9 gives 2, since 4 and 8
    // lie below it; wave 4 gives 0, because it is still being fought. In wave 20 there are 4, as
    // the fifth needs a higher number.
    while (gifts < kStageGifts && GetGiftWave(map, gifts) < wave)
        ++gifts;
    return gifts;
}

float MapHelper::GetMaxClearedNormalStageExp()
{
    const Data* best = nullptr;
    for (const ::MapData::Map& played : ::MapData::info().l_maps) {
        const Data* map = played.w > 0 ? FindData(played.id) : nullptr;
        // Stages are compared, not their AccountExp, and a played map that FindData doesn't know
        // is skipped.
        if (map && map->Type == MapType::Normal && (!best || map->Stage > best->Stage))
            best = map;
    }
    return best ? best->AccountExp : 0;
}
