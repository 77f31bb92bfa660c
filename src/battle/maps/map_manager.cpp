#include "battle/maps/map_manager.h"

#include "battle/kelmir/kelmir_complexity.h"
#include "battle/session/game_manager.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "engine/templates/template.h"
#include "rules/maps/map_helper.h"

#include <fmt/format.h>

const AtStart mapManager{[] { Types::Add<MapManager>(); }};

namespace {

constexpr int kSwamps = 3;

std::string TemplateOf(const MapHelper::Data& map)
{
    switch (map.Type) {
    case MapType::Rank_Defense:
        return "Map_Defense";
    case MapType::Crocodile:
        return fmt::format("Kelmir_AlligatorSwamp_{}", Random::Int(1, kSwamps + 1));
    default:
        return map.Prefab;
    }
}

} // namespace

bool MapManager::Exists(int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    return map && (map->Type == MapType::Crocodile || Templates::Has(TemplateOf(*map))); // chance stays untouched
}

Map* MapManager::GetMap()
{
    return instance ? instance->current.Get() : nullptr;
}

float MapManager::GetMapHpUp()
{
    return GetMap() ? GetMap()->GetHP() : 1;
}

float MapManager::GetMapAttUp()
{
    return GetMap() ? GetMap()->GetATK() : 1;
}

int64_t MapManager::GetMapRecord(EndResult result)
{
    constexpr MapType kRecordsOfRuns[] = {MapType::Rank_Infinity, MapType::Rank_Jelly, MapType::Rank_Pigeon,
                                          MapType::Multi, MapType::GuildDungeon};
    if (Kelmir_Complexity::instance && Contains(kRecordsOfRuns, GameManager::mapType()))
        return Kelmir_Complexity::instance->GetMapRecord(result);
    return GetMap() ? GetMap()->GetRecord(result) : 0;
}

void MapManager::OnCreated()
{
    instance.Set(this);
    // Of the templates that only control a mode, some have no map: they set theirs later.
    const Ref<Object> made = Instantiate(TemplateOf(MapHelper::GetData(GameManager::outData().mapId)), object);
    if (Map* map = made ? made->Get<Map>() : nullptr)
        current = map;
    battle = true;
    isBeginning = false;
}
