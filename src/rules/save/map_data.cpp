/*
 * Records battle results per map and level, and answers what is cleared or claimable from those
 * records. PlayMap finds or creates the entry, lets it take in the result, then remembers the last
 * map and adjusts the running balance m. Arena line-ups are stored separately, one for each index
 * in the list of their type.
 */
#include "rules/save/map_data.h"

#include "engine/lists.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "rules/save/server_data.h"

#include <algorithm>

namespace {

constexpr int kRoomsOfAWin = 5;
constexpr int kShortestCountedBattle = 61; // seconds; a battle left at once says nothing of the player's strength

} // namespace

MapData& MapData::info()
{
    return ServerData::Current().MapData;
}

void Arena::Save(ArenaData data, ArenaType type, int idx)
{
    std::vector<ArenaData>& list = type == ArenaType::Defense ? l_def : l_atk;
    // The whole entry is overwritten below, its idx included, so the data must carry the right one
    // or the line-up could not be found again.
    data.idx = idx;
    FindOrAdd(list, idx, &ArenaData::idx) = std::move(data);
}

void MapData::Map::Play(const GameResult& result)
{
    ++p;
    ++(result.clear ? w : l);
    e += result.mapEtc;
    wv = std::max(wv, result.wave);
    // A win counts as all five rooms, whatever number of rooms the result gives.
    rc = std::max(rc, result.clear ? kRoomsOfAWin : result.room);
    // Must come before the record is raised. With a best of 40, a battle of 55 leaves r_p at 40
    // and r at 55.
    r_p = r;
    r = std::max(r, static_cast<float>(result.record));
}

bool MapData::Map::IsRewardReceiveable(int idx) const
{
    // Three rooms open the rewards 0 to 2, each of them once.
    return rc > idx && !Contains(l_r, idx);
}

bool MapData::Map::ReceiveReward(int idx)
{
    if (!IsRewardReceiveable(idx))
        return false;
    l_r.push_back(idx);
    return true;
}

MapData::Map* MapData::GetMap(int id, int level)
{
    return FindIf(l_maps, [&](const Map& map) { return map.id == id && map.level == level; });
}

bool MapData::IsStageClear(MapType mapType, int stage) const
{
    return std::ranges::any_of(l_maps, [&](const Map& map) {
        // Maps never won need no lookup, and those without map data are passed over.
        const MapHelper::Data* data = map.w > 0 ? MapHelper::FindData(map.id) : nullptr;
        return data && data->Type == mapType && data->Stage == stage;
    });
}

void MapData::PlayMap(const GameResult& result)
{
    Map* map = GetMap(result.mapID, result.level);
    if (!map) {
        map = &l_maps.emplace_back();
        map->id = result.mapID;
        map->level = result.level;
    }
    // Read before Play, which raises the win count; otherwise a first win would not move m.
    const bool wonBefore = map->w > 0;
    map->Play(result);
    p_s = result.mapID;
    p_s_level = result.level;
    // Later battles on a stage already won leave m alone. At 2 a further win changes nothing, as
    // does a loss at -12.
    if (MapHelper::GetData(result.mapID).Type == MapType::Normal && !wonBefore && result.time >= kShortestCountedBattle)
        m = std::clamp(m + (result.clear ? 1 : -1), -12, 2);
}
