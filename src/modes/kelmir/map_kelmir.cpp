/*
 * Handles one room's map: its doors, walls and rush, and the strength of its enemies. SetData fits
 * the map to the room. Later Open_Room opens the doors that lead somewhere, and a frame after that
 * PointToRooms marks them. A door raises KelmirEnter either from its trigger or from a timer, for
 * a hero who already stood in it. Both the doors and the map read the state of the run from
 * Kelmir_Complexity::kelmir.
 */
#include "modes/kelmir/map_kelmir.h"

#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/objects/object_wall.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/pick.h"
#include "rules/units/unit_helper.h"

#include <fmt/format.h>

#include <algorithm>

const AtStart mapKelmir{[] { Types::Add<Kelmir, Map_Kelmir>(); }};

namespace {

constexpr float kRedRoomStrength = 1.5f;
constexpr float kEarliestRush = 20, kLatestRush = 50; // seconds into the room
constexpr int kSmallestRush = 25, kLargestRush = 29;  // monsters
constexpr float kMomentInDoorway = 1.5f;              // seconds

bool IsBarrelOfRedRoomLeft()
{
    const bool isRed = Kelmir_Complexity::kelmir.currentRoom()->roomType == RoomType::Red;
    // The cast relies on objects listed under OakBarrel being of that class. Broken barrels may
    // still be listed, so each one is asked.
    return isRed && std::ranges::any_of(MapObjManager::GetMapObjs(MapObjType::OakBarrel), [](const MapObj* barrel) {
               return !static_cast<const OakBarrel*>(barrel)->IsBroken();
           });
}

} // namespace

// ---- Doors

void Kelmir::Describe(TypeBuilder<Kelmir>& type)
{
    type.Field("openEf", &Kelmir::trOpenEf).Field("pointer", &Kelmir::animator_pointer);
    FIELDS(type, dir, animator);
}

void Kelmir::PlayAnim(const std::string& state)
{
    animator->Play(state);
}

void Kelmir::PlayAnimPointer(const std::string& state)
{
    animator_pointer->Play(state);
}

// A hero who stands in a door when it opens stays for a moment, to gather what the room gives him. While barrels of
// a red room are left he stays longer, until he steps into the door anew after that moment.
void Kelmir::Open(bool open)
{
    isOpen = open;
    if (!isOpen)
        return;
    // A hero already inside does not cause a new trigger event, so the contacts are looked up when
    // the moment ends. The door may have been shut meanwhile, which is why isOpen is tested again.
    moment = After(this, kMomentInDoorway, [this] {
        const std::vector<Collider*> inside = object->Get<Collider>()->Contacts();
        const bool isHeroIn =
            std::ranges::any_of(inside, [](const Collider* other) { return other->object->tag == "Hero"; });
        if (isOpen && isHeroIn && !IsBarrelOfRedRoomLeft())
            EventManager::Invoke_Event(UEventType::KelmirEnter, dir);
    });
}

void Kelmir::OnTriggerEnter(Collider&, Collider& other)
{
    // Holds back a hero only while the timer runs and barrels are left. Without barrels he passes
    // at once, and once the timer has ended he passes on his next step in, barrels or not.
    const bool isSurprised = moment.Running() && IsBarrelOfRedRoomLeft();
    if (isOpen && !isSurprised && other.object->tag == "Hero")
        EventManager::Invoke_Event(UEventType::KelmirEnter, dir);
}

// ---- The room

void Map_Kelmir::Describe(TypeBuilder<Map_Kelmir>& type)
{
    type.Base<Map>().Field("doors", &Map_Kelmir::l_kelmir);
}

void Map_Kelmir::SetData(const Room& room)
{
    roomType = room.roomType;
    // l_dirs is indexed by the value of Dir, and an id of 0 means that no room lies on that side.
    // Such a door is hidden altogether.
    for (const Ref<Kelmir>& door : l_kelmir)
        door->object->SetActive(room.l_dirs[static_cast<size_t>(door->dir)].id != 0);
    if (room.wall != 0)
        LayWalls(fmt::format("MapData_Stage_Normal_{}.txt", room.wall));
    // Has to follow LayWalls, so that the walls just laid get the look of the room as well.
    for (Object_Wall* wall : object->AllBelow<Object_Wall>())
        wall->LookAsIn(room.id);
    // A room cleared before has no rush when the player comes back.
    if (room.rush > 0 && !Kelmir_Complexity::kelmir.IsCleared(room.id))
        After(this, Random::Float(kEarliestRush, kLatestRush), [this] { Rush(); });
}

void Map_Kelmir::Rush()
{
    const Wave* wave = WaveManager::GetCurrentWave();
    if (!wave || _isGameEnd())
        return;
    std::vector<Wave::Mon> monsters = wave->l_mon;
    // Works on a copy of the wave's list, so the wave keeps its bosses. If only bosses were in it,
    // the warning still shows but no crowd comes.
    std::erase_if(monsters, [](const Wave::Mon& entry) { return UnitHelper::GetData(entry.t).Sort == UnitSort::Boss; });
    PopUpManager::ShowPopUp(PopUpState::Popup_Warning);
    Sound_Manager::Play_Sound("BossTime");
    if (monsters.empty())
        return;
    // The upper bound is left out, hence the + 1: 25 to 29 monsters, each picked anew from the
    // list, so kinds may repeat.
    for (int left = Random::Int(kSmallestRush, kLargestRush + 1); left > 0; --left) {
        const Wave::Mon& entry = PickOne(monsters);
        UnitManager::SummonMonster(entry.t, Team::B, GetSummonPosition(),
                                   ExtraData{.drop = true,
                                             .worth = 1 / wave->crowd,
                                             .hp = entry.hp,
                                             .att = entry.atk,
                                             .moveSpeed = wave->moveSpeed});
    }
}

void Map_Kelmir::Open_Room()
{
    MapManager::OpenDoors();
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    for (const Ref<Kelmir>& door : l_kelmir) {
        // Find gives null where no room lies behind. That door is told to stay shut and gets no
        // animation.
        const Room* behind = run.Find(run.NextRoom(door->dir).id);
        door->Open(behind != nullptr);
        if (!behind)
            continue;
        door->PlayAnim(behind->roomType == RoomType::Red    ? "Open_Red"
                       : behind->roomType == RoomType::Boss ? "Open_Boss"
                                                            : "Open");
    }
    NextFrame(this, 1, [this] { PointToRooms(); });
}

void Map_Kelmir::PointToRooms()
{
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    for (Kelmir* door : GetKelmirOpens())
        if (const Room* behind = run.Find(run.NextRoom(door->dir).id))
            DoorPointer(*behind, *door, run.IsCleared(behind->id));
}

void Map_Kelmir::DoorPointer(const Room& behind, Kelmir& door, bool isAlreadyOpen)
{
    // The first match wins: the other player's room comes before a boss room, and a boss room
    // before a cleared one. A boss room already cleared is therefore still marked as a boss room.
    door.PlayAnimPointer(behind.id == Kelmir_Complexity::kelmir.otherPlayerRoomID ? "DoorPoint_Player2Fight"
                         : behind.roomType == RoomType::Boss                      ? "DoorPoint_Boss"
                         : isAlreadyOpen                                          ? "DoorPoint_Clear"
                                                                                  : "DoorPoint");
}

std::vector<Kelmir*> Map_Kelmir::GetKelmirOpens() const
{
    std::vector<Kelmir*> open;
    for (const Ref<Kelmir>& door : l_kelmir)
        if (door->IsOpen())
            open.push_back(door);
    return open;
}

// ---- What the battle asks

int64_t Map_Kelmir::GetRecord(EndResult result)
{
    Kelmir_Complexity* run = Kelmir_Complexity::instance; // none where a single room is the field
    return run ? run->GetMapRecord(result) : GetStageRecord();
}

int Map_Kelmir::GetRooms(bool)
{
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    // The room being played counts as soon as its doors are open, unless it is already in the
    // list. Four cleared rooms and an open fifth give 5, and still 5 once the fifth is listed.
    return static_cast<int>(run.l_clearRooms.size()) + (_isOpen() && !run.IsCleared(run.roomID));
}

float Map_Kelmir::GetHP()
{
    // Comes on top of what Map::GetHP returns. roomType is Normal until SetData has run, so the
    // factor is missing if hit points are asked for earlier.
    return Map::GetHP() * (roomType == RoomType::Red ? kRedRoomStrength : 1);
}

float Map_Kelmir::GetATK()
{
    return Map::GetATK() * (roomType == RoomType::Red ? kRedRoomStrength : 1);
}

Vec2 Map_Kelmir::GetSummonPosition()
{
    return RandomOnEdge();
}
