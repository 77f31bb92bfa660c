/*
 * Lays things on the battle map, keeps the list of those shown and takes them back into the pool.
 * CreateMapObj gets an object from the pool, shows it and lists it by kind; hiding the object
 * leads to Return, which takes it off the list. The batch calls work on copies of that list.
 * Events drive the barrels: a broken one starts oakBarrelTimer, OnFrame runs it down, and
 * FillUpBarrels then lays what is lacking.
 */
#include "battle/objects/map_obj_manager.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/oak_barrel.h"
#include "battle/objects/route_way_spr.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "engine/time/timer.h"
#include "field/records/team.h"
#include "rules/kelmir/room.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/loot.h"
#include "rules/stats/stat_type.h"

const AtStart mapObjManager{[] { Types::Add<MapObjManager>(); }};

template class PoolGeneric<MapObj, MapObjType>;

namespace {

constexpr Vec2 kTutorialBarrel{-5, 0}; // from the hero

// Cuts off the fraction: a stat of 1.9 counts as 1.
int WholeStat(StatType type, int index = 0)
{
    return static_cast<int>(StatManager::GetStatValue(type, Team::A, index));
}

void ClearRubble()
{
    for (MapObj* barrel : MapObjManager::GetMapObjs(MapObjType::OakBarrel))
        if (static_cast<OakBarrel*>(barrel)->IsBroken())
            barrel->Hide();
}

} // namespace

void MapObjManager::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::WaveChanged, this, &MapObjManager::WaveChanged);
    EventManager::Add_Event(UEventType::StatChanged, this, &MapObjManager::StatChanged);
    EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &MapObjManager::OakBarrelBroken);
    EventManager::Add_Event(UEventType::KelmirRoomChanged, this, &MapObjManager::KelmirRoomChanged);
}

// ---- What lies there

MapObj* MapObjManager::CreateMapObj(MapObjType type, Vec2 position, const Appearance& appearance)
{
    MapObj* laid = instance ? instance->Get(type) : nullptr;
    if (!laid)
        return nullptr;
    // The position comes first, because ShowUp hops from where the object stands.
    laid->SetPos(position);
    laid->Show(type, appearance);
    instance->dictObjs[type].emplace_back(laid);
    return laid;
}

void MapObjManager::Return(MapObj& hidden)
{
    if (!instance)
        return;
    // This must be the kind given to CreateMapObj, since the object is listed under it; Show
    // records it.
    const MapObjType type = hidden.GetMapObjType();
    std::erase(instance->dictObjs[type], &hidden);
    instance->PoolGeneric::Return(hidden, type);
}

bool MapObjManager::IsExist(MapObjType type)
{
    return !GetMapObjs(type).empty();
}

MapObjManager::MapObjs MapObjManager::GetMapObjs(MapObjType type)
{
    MapObjs found;
    if (!instance)
        return found;
    for (MapObj* laid : instance->dictObjs[type])
        if (laid)
            found.push_back(laid);
    return found;
}

void MapObjManager::HideMapObjs(MapObjType type)
{
    for (MapObj* laid : GetMapObjs(type))
        laid->Hide();
}

void MapObjManager::HideMapObjs(const std::vector<MapObjType>& types)
{
    for (const MapObjType type : types)
        HideMapObjs(type);
}

void MapObjManager::HideAll()
{
    // Hiding shrinks the lists but leaves the map's keys alone, so the loop over them stays valid.
    if (instance)
        for (const auto& [type, laid] : instance->dictObjs)
            HideMapObjs(type);
}

void MapObjManager::FlyAll(BattleEntity& hero)
{
    if (!instance)
        return;
    for (const auto& [type, laid] : instance->dictObjs)
        for (MapObj* lying : GetMapObjs(type))
            if (auto* drop = dynamic_cast<MapDropObj*>(lying))
                drop->Fly(hero);
}

void MapObjManager::EndFlights()
{
    if (!instance)
        return;
    for (const auto& [type, laid] : instance->dictObjs)
        for (MapObj* flying : GetMapObjs(type))
            if (auto* drop = dynamic_cast<MapDropObj*>(flying))
                drop->Arrive();
}

// ---- Barrels

MapObj* MapObjManager::CreateOakBarrel(Vec2 position)
{
    Map* map = MapManager::GetMap();
    // A position this close to (0, 0) counts as none given; without a map it is used as it is.
    if (position.LengthSquared() < 1e-10f && map)
        position = map->GetMapRandPositionWithOutNavObstacle();
    return CreateMapObj(MapObjType::OakBarrel, position);
}

// Clears the rubble, then lays new barrels. After the first wave, a stat of 250 rolls at 250, 150
// and 50, so two barrels are sure and a third has an even chance.
void MapObjManager::WaveChanged()
{
    ClearRubble();
    // The first wave brings one barrel after a second, but none in Tuto_1, and skips the rolls of
    // the stat.
    if (WaveManager::wave == 1) {
        if (GameManager::tutoType() != TutoType::Tuto_1)
            After(this, 1, [this] {
                if (GameManager::tutoType() != TutoType::Tuto_2) {
                    CreateOakBarrel();
                    return;
                }
                const Vec2 wanted = UnitManager::GetHeroPosition() + kTutorialBarrel;
                const Vec2 place = Navigation::Nearest(wanted, 5).value_or(wanted); // the hero may be at the edge
                CreateWay(place);
                CreateOakBarrel(place);
            });
        return;
    }
    // One for each full 100 percent, and perhaps one for the rest.
    for (int chance = WholeStat(StatType::Barrel_Added_When_WaveChanged); chance > 0; chance -= 100)
        if (MainUiHelper::Is_Lotto(chance))
            CreateOakBarrel();
}

void MapObjManager::StatChanged(StatType type, Team team)
{
    // Rubble counts as a barrel here, so a change of the stat doesn't replace one broken during
    // this wave.
    if (type == StatType::Barrel_Added && team == Team::A)
        FillUpBarrels(WholeStat(StatType::Barrel_Added) + 1, true);
}

void MapObjManager::OakBarrelBroken()
{
    // A second break while the timer runs doesn't restart it.
    if (oakBarrelTimer > 0)
        return;
    // Index 1 of Barrel_Added_Timer_Reduce shortens the wait, while its index 0 adds barrels in
    // OnFrame. With 30 percent in all, the wait is 0.7 of kBarrelPeriod.
    const float faster = StatManager::GetStatValue(StatType::Barrel_Timer_Reduce, Team::A) +
                         StatManager::GetStatValue(StatType::Barrel_Added_Timer_Reduce, Team::A, 1);
    oakBarrelTimer = std::max(Loot::kBarrelPeriod * (1 - faster / 100), 0.1f); // above 0, which would stop the timer
}

void MapObjManager::KelmirRoomChanged(const Room*, const KelmirWorldData* run)
{
    if (run && run->roomCount > 1) // the first wave of the first room has brought one
        OakBarrelBroken();
}

void MapObjManager::OnFrame()
{
    // While one of the later conditions holds, the timer pauses and keeps what is left.
    if (oakBarrelTimer <= 0 || WaveManager::_stopSummoning() || !MapManager::battle() || GameManager::mode().isPhased)
        return;
    oakBarrelTimer -= Time::Delta();
    if (oakBarrelTimer > 0)
        return;
    oakBarrelTimer = -1;
    if (WaveManager::wave >= WaveManager::finalWave) // no new wave will clear it away
        ClearRubble();
    FillUpBarrels(WholeStat(StatType::Barrel_Added) + 1 + WholeStat(StatType::Barrel_Added_Timer_Reduce), false);
}

void MapObjManager::FillUpBarrels(int wanted, bool countBroken)
{
    // The condition takes off 0 or 1. With 3 wanted, one whole and one broken, two are laid, or
    // just one if broken ones count.
    for (MapObj* barrel : GetMapObjs(MapObjType::OakBarrel))
        wanted -= countBroken || !static_cast<OakBarrel*>(barrel)->IsBroken();
    for (; wanted > 0; --wanted)
        CreateOakBarrel();
}

// ---- Ways

void MapObjManager::CreateWay(Vec2 point)
{
    const Vec2 hero = UnitManager::GetHeroPosition();
    NavPath path;
    Navigation::FindPath(hero, point, path);
    // Fewer than two corners make no way to show. A second try goes to the nearest place found
    // around the point, and if that fails too, no guide appears.
    if (path.corners.size() < 2) {
        point = Navigation::Nearest(point, 5).value_or(point);
        Navigation::FindPath(hero, point, path);
    }
    if (path.corners.size() < 2)
        return;
    if (const Ref<Object> guide = Instantiate("RouteWay_Spr", object))
        guide->Get<RouteWay_Spr>()->StartWay(path.corners, point);
}
