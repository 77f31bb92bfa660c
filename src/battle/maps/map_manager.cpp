#include "battle/maps/map_manager.h"

#include "battle/kelmir/kelmir_complexity.h"
#include "battle/session/game_manager.h"
#include "engine/random/random.h"
#include "engine/templates/template.h"
#include "rules/maps/map_helper.h"

#include <fmt/format.h>

const AtStart mapManager{[] { Types::Add<MapManager>(); }};

namespace {

std::string TemplateOf(const MapHelper::Data& map, int number)
{
    const ModeRules& mode = map.mode();
    if (!*mode.field)
        return map.Prefab;
    return mode.fields > 1 ? fmt::format("{}{}", mode.field, number) : mode.field;
}

} // namespace

bool MapManager::Exists(int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    return map && Templates::Has(TemplateOf(*map, 1));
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
    if (Kelmir_Complexity::instance)
        return Kelmir_Complexity::instance->GetMapRecord(result);
    return GetMap() ? GetMap()->GetRecord(result) : 0;
}

void MapManager::Begin(Phase first)
{
    phase = first;
}

bool MapManager::Enter(Phase next)
{
    if (phase == Phase::Won || phase == Phase::Lost)
        return false;
    phase = next;
    return true;
}

bool MapManager::IsAtExit()
{
    return phase == Phase::ExitFight || phase == Phase::ExitWon || phase == Phase::ExitOpen;
}

void MapManager::OnCreated()
{
    instance.Set(this);
    // Of the templates that only control a mode, some have no map: they set theirs later.
    const MapHelper::Data& row = MapHelper::GetData(GameManager::outData().mapId);
    const int fields = row.mode().fields;
    const Ref<Object> made = Instantiate(TemplateOf(row, fields > 1 ? Random::Int(1, fields + 1) : 1), object);
    if (Map* map = made ? made->Get<Map>() : nullptr)
        current = map;
    Begin();
}
