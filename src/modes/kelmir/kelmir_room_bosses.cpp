/*
 * Ties the rooms of a run to their enemies: a variant's strength goes on the map, the room's chart
 * goes to the wave manager, and a fallen room boss opens the doors.
 */
#include "modes/kelmir/kelmir_room_bosses.h"

#include "modes/kelmir/map_kelmir.h"
#include "modes/wave_managers.h"

void Kelmir_RoomBosses::ChangeRoom(int roomID, bool alreadyClear)
{
    Kelmir_Complexity::ChangeRoom(roomID, alreadyClear);
    if (!GetMap())
        return;
    // Set after the base call, so that it goes on the new room's map.
    GetMap()->SetHPUp(GetRoomStrength());
    GetMap()->SetATKUp(GetRoomStrength());
}

void Kelmir_RoomBosses::StartWave(bool, RoomType)
{
    if (auto* waves = dynamic_cast<WaveManager_Room*>(static_cast<WaveManager*>(WaveManager::instance)))
        waves->StartRoom(GetRoom().waveChart, kelmir.roomCount);
}

void Kelmir_RoomBosses::UnitReturned(const BattleEntity* fallen)
{
    if (IsRoomBoss(*fallen))
        Open_Room();
}
