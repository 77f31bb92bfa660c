/*
 * Creates the map for the chosen loadout and moves the one static phase that the battle reads.
 * Changes of phase go through Enter, which refuses them after a win or a loss, except for Begin,
 * which sets the phase directly and raises no event. While there is no map, strength is 1 and the
 * record 0.
 */
#include "battle/maps/map_manager.h"

#include "battle/game/game_manager.h"
#include "engine/templates/template.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"

#include <algorithm>

const AtStart mapManager{[] { Types::Add<MapManager>(); }};

namespace {

// The templates of which one is drawn as the map's field.
std::vector<std::string> GetFields(const MapHelper::Data& map)
{
    std::vector<std::string> fields;
    for (const char* field : map.mode().fields)
        if (field)
            fields.emplace_back(field);
    // The map's own Prefab stands in for a mode without fields, so the list is never empty and
    // OnCreated may take its first entry.
    return fields.empty() ? std::vector{map.Prefab} : fields;
}

} // namespace

bool MapManager::Exists(int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    // Any of the templates may be drawn later, so a single missing one makes the map unplayable.
    return map && std::ranges::all_of(GetFields(*map), &Templates::Has);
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
    return GetMap() ? GetMap()->GetRecord(result) : 0;
}

bool MapManager::Enter(Phase next)
{
    if (phase == Phase::Won || phase == Phase::Lost)
        return false;
    phase = next;
    PhaseChanged.Raise();
    return true;
}

void MapManager::WinFight()
{
    Enter(phase == Phase::ExitFight ? Phase::ExitWon : phase == Phase::LastFight ? Phase::Won : Phase::FightWon);
}

void MapManager::OpenDoors()
{
    Enter(phase == Phase::ExitWon ? Phase::ExitOpen : Phase::Open);
}

bool MapManager::IsAtExit()
{
    return phase == Phase::ExitFight || phase == Phase::ExitWon || phase == Phase::ExitOpen;
}

void MapManager::OnCreated()
{
    instance.Set(this);
    // Some templates only control a mode and have no Map: they set theirs later.
    const std::vector<std::string> fields = GetFields(MapHelper::GetData(GameManager::outData().mapId));
    const Ref<Object> made = Instantiate(fields.size() > 1 ? PickOne(fields) : fields[0], object);
    if (Map* map = made ? made->Get<Map>() : nullptr)
        current = map;
    // The phase is static and outlives the scene, so a new battle has to reset it.
    Begin();
}
