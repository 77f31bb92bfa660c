/*
 * Makes a run of rooms without a set end, on top of Kelmir_RoomBosses, which starts the waves and
 * opens the doors. GetRoomStrength turns the room count into the multiplier that the base puts on
 * the map at each change of room. WaveChanged adds monsters to the wave, and UnitReturned may lay
 * an item before the base opens the doors.
 */
#include "modes/kelmir/kelmir_infinity.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "engine/random/random.h"
#include "field/records/team.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/rank_record.h"

const AtStart kelmirInfinity{[] { Types::Add<Kelmir_Infinity>(); }};

namespace {

// Each room multiplies what the ones before it gave.
constexpr float kRoomUp[] = {1,    1.05f, 1.1f, 1.2f, 1.4f, 1.7f, 1.9f, 2.1f, 2.3f, 2.5f, 2.6f, 2.8f,
                             3,    3.2f,  3.4f, 3.6f, 3.8f, 4,    4.1f, 4.3f, 4.5f, 4.7f, 4.9f, 5.1f,
                             5.3f, 5.5f,  5.7f, 5.9f, 6.1f, 6.3f, 6.5f, 6.8f, 7.2f, 7.6f, 8,    9};
constexpr int kObjects = 3; // strong monsters with each wave

} // namespace

int64_t Kelmir_Infinity::GetMapRecord(EndResult)
{
    return RankRecord::Infinity_ToRecord(kelmir.roomCount, WaveManager::GetTimer());
}

float Kelmir_Infinity::GetRoomStrength() const
{
    // A product of the first roomCount entries: room 1 gives 1, room 3 gives 1 * 1.05 * 1.1 =
    // 1.155. Past the table's 36 entries the strength stays as it is.
    float strength = 1;
    for (size_t i = 0; i < std::size(kRoomUp) && static_cast<int>(i) < kelmir.roomCount; ++i)
        strength *= kRoomUp[i];
    return strength;
}

void Kelmir_Infinity::UnitReturned(const BattleEntity* fallen)
{
    if (IsRoomBoss(*fallen) && MainUiHelper::Is_Lotto(GameManager::mode().loot.room))
        MapObjManager::CreateMapObj(MapObjType::RandItem, fallen->GetPos());
    Kelmir_RoomBosses::UnitReturned(fallen);
}

void Kelmir_Infinity::WaveChanged()
{
    // Int leaves out its upper bound, so the offset is 0, 1 or 2 and the three enumerators must
    // stay consecutive. One roll serves the whole group.
    const auto type = static_cast<UnitType>(static_cast<int>(UnitType::ObjectMon_1) + Random::Int(0, 3));
    for (int i = 0; i < kObjects && GetMap(); ++i)
        UnitManager::SummonMonster(type, kEnemy, GetMap()->GetMapRandPositionWithOutNavObstacle(),
                                   UnitManager::GetExtraData(type, 10, 10, false));
}
