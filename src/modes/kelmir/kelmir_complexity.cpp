/*
 * Takes the player from room to room: it builds each room's map, places the team, decides when the
 * room is won and opens the way on. The run's progress lives in the static kelmir, and GetRoom
 * follows its roomID, so each step that concerns the old room has to come before ChangeRoom.
 * Events drive the rest: a fallen enemy may lead to Open_Room, and a door leads through
 * KelmirEnter to the next ChangeRoom. Work that needs the new map waits a frame or two.
 */
#include "modes/kelmir/kelmir_complexity.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/physics/physics.h"
#include "engine/random/random.h"
#include "field/records/team.h"
#include "modes/kelmir/map_kelmir.h"
#include "modes/wave_managers.h"
#include "rules/kelmir/room_manager.h"

#include <algorithm>

const AtStart kelmirComplexity{[] { Types::Add<Kelmir_Complexity>(); }};

namespace {

bool IsEnemyLeft(const BattleEntity* fallen)
{
    // The fallen one may still be on the list, so it is passed over by address; tokens don't keep
    // a room shut.
    return std::ranges::any_of(UnitManager::GetUnits(kEnemy), [fallen](const BattleEntity* enemy) {
        return enemy != fallen && !enemy->IsDead() && enemy->GetSort() != UnitSort::Token;
    });
}

} // namespace

void Kelmir_Complexity::OnCreated()
{
    instance.Set(this);
    const OutGameData& loadout = GameManager::outData();
    // Static, so it outlives the component and has to be emptied before the new run fills it.
    kelmir = {};
    kelmir.data = RoomManager::GetRooms(loadout.mapId, GameManager::Indata().seed, loadout.kelmirChart);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Kelmir_Complexity::UnitReturned);
    EventManager::Add_Event(UEventType::HeroRevived, this, &Kelmir_Complexity::HeroRevived);
    EventManager::Add_Event(UEventType::KelmirEnter, this, &Kelmir_Complexity::KelmirEnter);
    EventManager::Add_Event(UEventType::WaveChanged, this, &Kelmir_Complexity::WaveChanged);
    EventManager::Add_Event(UEventType::WaveChanged, this, &Kelmir_Complexity::EventWaveChanged);
    EventManager::Add_Event(UEventType::ShowPopup, this, &Kelmir_Complexity::BuffClosed);
    EventManager::Add_Event(UEventType::OptionChanged, this, &Kelmir_Complexity::OptionChanged);
}

void Kelmir_Complexity::OnRemoved()
{
    // kelmir is shared: clearing it now would wipe out the rooms of the run that has taken over
    // instance.
    if (instance) // the next run has begun already
        return;
    kelmir = {};
    RoomManager::ClearRoom();
}

void Kelmir_Complexity::OnFirstFrame()
{
    BeginIn(RoomType::Start);
}

void Kelmir_Complexity::BeginIn(RoomType type)
{
    const auto start = std::ranges::find(*kelmir.data, type, &Room::roomType);
    if (start != kelmir.data->end())
        ChangeRoom(start->id, false);
    else
        Log::Error("map {}: the run has no start room", GameManager::outData().mapId);
}

// ---- Into a room

void Kelmir_Complexity::ChangeRoom(int roomID, bool alreadyClear)
{
    // Set first, because GetRoom and everything below read the current room from it.
    kelmir.roomID = roomID;
    wasCleared = alreadyClear;
    const RoomType type = GetRoom().roomType;
    MapManager::Fight();
    StartWave(alreadyClear, type);
    ChangeMap(alreadyClear);
    // Comes after ChangeMap, since Open_Room needs the new map; a room won before opens at once.
    if (alreadyClear)
        Open_Room();
    else if (IsCursed(GetRoom()))
        Enter_RedRoom();
    PlayBGM(type);
    EventManager::Invoke_Event(UEventType::KelmirRoomChanged, &GetRoom(), static_cast<const KelmirWorldData*>(&kelmir));
}

bool Kelmir_Complexity::IsCursed(const Room& room) const
{
    return room.roomType == RoomType::Red && !kelmir.IsCleared(room.id);
}

void Kelmir_Complexity::StartWave(bool alreadyClear, RoomType roomType)
{
    // Another kind of wave manager gives null here and is left alone.
    if (auto* waves = dynamic_cast<WaveManager_Kelmir*>(static_cast<WaveManager*>(WaveManager::instance)))
        waves->StartRoom(kelmir.roomCount, alreadyClear, roomType == RoomType::Boss);
}

void Kelmir_Complexity::PlayBGM(RoomType roomType)
{
    if (roomType == RoomType::Red)
        Sound_Manager::Play_BGM("BGM_RedRoom");
    else if (roomType == RoomType::Boss)
        Sound_Manager::Play_BGM("BGM_Boss");
    else
        Play_BGM();
}

void Kelmir_Complexity::Play_BGM()
{
    GameManager::Play_BGM();
}

int64_t Kelmir_Complexity::GetMapRecord(EndResult)
{
    return Map::GetStageRecord();
}

Map_Kelmir* Kelmir_Complexity::LoadMap(const std::string& name)
{
    if (map)
        Destroy(map->object);
    ProjectTileManager::HideAll();
    MapObjManager::HideMapObjs(MapObjType::Hero_314_Ef);
    const Ref<Object> made = Instantiate(name, object);
    // map becomes null on failure, which Open_Room, IsOfLastWave and GetKelmirOpens check for.
    map = made ? made->Get<Map_Kelmir>() : nullptr;
    if (!map) {
        Log::Error("\"{}\" is no map of a room", name);
        return nullptr;
    }
    map->SetData(GetRoom());
    MapManager::instance->SetMap(*map);
    return map;
}

void Kelmir_Complexity::ChangeMap(bool alreadyClear)
{
    isEventRolled = false;
    Remove_EventRoom();
    if (!LoadMap(GetRoom().prefab))
        return;
    const Vec2 place = map->GetHeroPosition();
    if (Hero* hero = Hero::Get()) { // in the first room he comes by himself
        hero->Teleport(place);
        // Open_Room widens it again once the room is won.
        hero->EnlargeEatCollider(false);
    }
    MapObjManager::HideMapObjs(MapObjType::OakBarrel);
    NextFrame(map, 2, [this, place] { PlaceUnits(place); }); // physics knows the new walls by then
    if (alreadyClear)
        return;
    // Runs a frame before PlaceUnits, and only in a room not yet won: a cleared one brings neither
    // start buffs nor an event.
    NextFrame(map, 1, [this] {
        BuffManager::AddStartBuffs();
        RollEvent();
    });
}

// On circles around the hero, 36 places on each, without those that a wall covers.
void Kelmir_Complexity::PlaceUnits(Vec2 around) const
{
    constexpr float kCircle = 1.5f;
    constexpr int kPlaces = 36, kLast = 4 * kPlaces;
    static const LayerMask kWalls{Layers::Mask("NavObstacle")};
    int taken = 0;
    const auto next = [&] {
        for (;;) {
            ++taken;
            const float radius = kCircle * static_cast<float>(1 + taken / kPlaces);
            // The first try is taken = 1, at 10 degrees and radius 1.5; taken = 36 starts the next
            // circle at angle 0 and radius 3, and 143 is the last, at radius 6. The counter goes
            // on from unit to unit, so no place on the circles is given twice.
            const Vec2 place = around + Vec2::FromAngle(10 * static_cast<float>(taken % kPlaces)) * radius;
            if (taken >= kLast) // all full: together with the hero
                return around;
            if (map->IsInMap(place) && Physics::At(place, kWalls).empty())
                return place;
        }
    };
    for (BattleEntity* unit : UnitManager::GetUnits(kPlayer))
        if (unit->GetSort() != UnitSort::Hero)
            unit->Teleport(UnitManager::GetData(unit->unitType).SummonRand ? map->GetMapRandPositionWithOutNavObstacle()
                                                                           : next());
}

// ---- Out of it

bool Kelmir_Complexity::IsOfLastWave(const BattleEntity& fallen) const
{
    // Once the doors are open, further deaths count for nothing here.
    const bool isShut = map && !map->_isOpen() && !map->_isGameEnd();
    return fallen.team == kEnemy && isShut && WaveManager::instance && WaveManager::instance->IsFinalWave();
}

bool Kelmir_Complexity::IsRoomBoss(const BattleEntity& fallen) const
{
    return fallen.GetSort() == UnitSort::Boss && IsOfLastWave(fallen);
}

void Kelmir_Complexity::UnitReturned(const BattleEntity* fallen)
{
    if (IsRoomBoss(*fallen))
        map->ClearMap();
    else if (IsOfLastWave(*fallen) && GetRoom().roomType != RoomType::Boss && !IsEnemyLeft(fallen))
        Open_Room();
}

void Kelmir_Complexity::Open_Room()
{
    if (!map || map->_isOpen() || map->_isGameEnd()) // KillAllEnemy below may call this again
        return;
    const RoomType type = GetRoom().roomType;
    // Opens the map before KillAllEnemy, so that the calls caused by those deaths stop at the
    // check above.
    map->Open_Room();
    _redRoom1Disposable.Stop();
    // A red room pays once: coming back finds wasCleared set.
    if (type == RoomType::Red && !wasCleared)
        Reward_RedRoom(GetRoom().reward);
    Exit_RedRoom(); // other rooms may be cursed, too
    if (Hero* hero = Hero::Get())
        hero->EnlargeEatCollider(true);
    UnitManager::KillAllEnemy();
    EventManager::Invoke_Event(UEventType::KelmirOpen, type, wasCleared);
    RoomOpened();
    WalkToNextRoom();
}

// His team may have won the room while he was dead: he still gathers what lies there. Doors are shut for a moment, so
// that he doesn't leave at once through one in which he revives.
void Kelmir_Complexity::HeroRevived(Hero* hero)
{
    constexpr float kArrival = 0.1f; // seconds
    if (!map || !map->_isOpen())
        return;
    hero->EnlargeEatCollider(true);
    // The list is taken before the doors are shut and kept for the delayed step, which reopens
    // just these.
    std::vector<Ref<Kelmir>> doors;
    for (Kelmir* door : GetKelmirOpens()) {
        door->Open(false);
        doors.emplace_back(door);
    }
    After(map, kArrival, [this, doors] {
        for (const Ref<Kelmir>& door : doors)
            door->Open(true);
        WalkToNextRoom();
    });
}

// Towards the boss if the run has one, else to a new room, else to any; never to the one where a partner is.
void Kelmir_Complexity::WalkToNextRoom() const
{
    const auto leadsTo = [](const Kelmir* door) { return kelmir.NextRoom(door->dir).id; };
    Hero* hero = Hero::Get();
    std::vector<Kelmir*> open = GetKelmirOpens();
    std::erase_if(open, [&](const Kelmir* door) { return leadsTo(door) == kelmir.otherPlayerRoomID; });
    if (!hero || open.empty() || !LocalSaving::GetOption().autoKelmir || !GameManager::outData()._autoPack)
        return;
    // end() stands for no choice yet, and each later step runs only if those before found nothing.
    // Say the way to the boss starts with room 9, but the doors lead to 4, cleared, and 7, new:
    // find returns end() and 7 is chosen.
    auto chosen = open.end();
    if (const Room* next = kelmir.FindToBossRoom())
        chosen = std::ranges::find(open, next->id, leadsTo);
    if (chosen == open.end())
        chosen = std::ranges::find_if(open, [&](const Kelmir* door) { return !kelmir.IsCleared(leadsTo(door)); });
    if (chosen == open.end())
        chosen = open.begin() + Random::Int(0, static_cast<int>(open.size()));
    hero->Auto_Goto_Open((*chosen)->GetOpenEfPosition());
}

void Kelmir_Complexity::OptionChanged(OptionType option)
{
    // Switching it off ends in WalkToNextRoom's own check of the option.
    if (option == OptionType::AutoKelmir)
        WalkToNextRoom();
}

void Kelmir_Complexity::KelmirEnter(Dir door)
{
    const int next = kelmir.NextRoom(door).id;
    // A door without a known room behind it changes nothing.
    if (!kelmir.Find(next))
        return;
    if (BattleEntity* hero = UnitManager::GetHero())
        MapObjManager::FlyAll(*hero); // what the room has given him comes along
    Exit_RedRoom();                   // an offer may have been taken after the room was won
    // Has to run while GetRoom still gives the old room; AddMapBuff below then reads the new one.
    RemoveMapBuff(GetRoom().mapBuff);
    const bool alreadyClear = kelmir.IsCleared(next);
    // The room he leaves counts as cleared from here on, so a return to it comes with alreadyClear
    // set.
    kelmir.AddClearRoom(kelmir.roomID);
    ChangeRoom(next, alreadyClear);
    AddMapBuff(GetRoom().mapBuff);
}

std::vector<Kelmir*> Kelmir_Complexity::GetKelmirOpens() const
{
    // Without a map callers get an empty list and loop over nothing.
    return map ? map->GetKelmirOpens() : std::vector<Kelmir*>();
}
