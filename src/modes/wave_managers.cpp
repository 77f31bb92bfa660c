/*
 * Decides for each kind of run which wave is the last and when the clock may go on. The Kelmir
 * manager walks one table through all rooms and holds the clock between them, while the room
 * managers load a fresh table at each StartRoom. finalWave and the clock live in the base class
 * and are shared by all of them.
 */
#include "modes/wave_managers.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "engine/time/timer.h"
#include "rules/kelmir/room_manager.h"
#include "rules/maps/map_helper.h"

const AtStart waveManagers{[] {
    Types::Add<WaveManager_GuildDungeon, WaveManager_Infinity, WaveManager_Kelmir, WaveManager_Multi,
               WaveManager_Normal, WaveManager_Strategy, WaweManager_Jelly, WaweManager_Pigeon, WaweManager_Tarkov>();
}};

namespace {

void SummonBoss()
{
    const MapHelper::Data& data = MapHelper::GetData(GameManager::outData().mapId);
    const UnitType boss = data.GetMonFromKey("Boss");
    if (Map* map = MapManager::GetMap())
        UnitManager::SummonMonster(boss, Team::B, map->GetSummonPosition(),
                                   UnitManager::GetExtraData(boss, data.BossHp, data.BossAtk, false));
}

} // namespace

void WaveManager_Normal::OnFirstFrame()
{
    finalWave = waves.empty() ? 0 : waves.back().wave;
}

void WaveManager_Kelmir::OnFirstFrame()
{
    // Three waves a room, one where the boss waits.
    const OutGameData& loadout = GameManager::outData();
    // With five rooms this gives 3 * 5 - 2 = 13: four rooms of three waves and the boss's single
    // one.
    const auto rooms = RoomManager::GetRooms(loadout.mapId, GameManager::Indata().seed, loadout.kelmirChart);
    finalWave = 3 * static_cast<int>(rooms->size()) - 2;
}

void WaveManager_Kelmir::StartRoom(int roomCount, bool cleared, bool isBossRoom)
{
    const auto rows = GetRoomWaves(roomCount);
    const bool isQuiet = cleared || rows.empty();
    Hold(isQuiet);
    if (isQuiet)
        return;
    // In a boss room the first row's wave already counts as the last, so the clock is held before
    // a later one could begin.
    roomFinalWave = (isBossRoom ? rows.front() : rows.back())->wave;
    Enter(*rows.front());
    // The room's map is about to take the place of the last one's, with all barrels that a wave may bring.
    NextFrame(this, 2, [this, isBossRoom] {
        Announce(wave);
        if (isBossRoom)
            SummonBoss();
    });
}

void WaveManager_Kelmir::Update_WaveManager()
{
    WaveManager::Update_WaveManager();
    if (waves.empty() || !CountSecond())
        return;
    Wave& current = *GetWaveByTime(timer);
    // Looks one second ahead, so that the clock is held on the last second of this room and
    // doesn't run into the rows of the next.
    const Wave& next = *GetWaveByTime(timer + 1);
    SummonMonster(current, true);
    EventManager::Invoke_Event(UEventType::InGameTimer, +timer, static_cast<const Wave*>(&current), +finalWave);
    if (next.room != current.room || next.wave > roomFinalWave) {
        Hold();
    } else if (current.wave != previousWave) {
        wave = current.wave;
        Announce(wave);
    }
}

void WaveManager_Room::OnFirstFrame()
{
    finalWave = waves.empty() ? 0 : waves.back().wave;
}

void WaveManager_Room::LoadRoom(Chart waveChart, int roomCount)
{
    SetWave(waveChart);
    // The rows of a room's own table all get the number of the room being entered, whatever the
    // table says.
    for (Wave& row : waves)
        row.room = roomCount;
    Hold(false);
}

void WaveManager_Room::StartRoom(Chart waveChart, int roomCount)
{
    LoadRoom(waveChart, roomCount);
    // Must follow the loading, since it reads the new table; Drops compares with it to leave the
    // last wave without loot.
    finalWave = waves.empty() ? 0 : waves.back().wave;
    EventManager::Invoke_Event(UEventType::InGameTimer, +timer, GetCurrentWave(), +finalWave);
}

// Leaves finalWave as OnFirstFrame set it, which holds only as long as all tables end with the
// same wave.
void WaweManager_Tarkov::StartRoom(Chart waveChart, int roomCount, bool cleared)
{
    drop = !cleared;
    LoadRoom(waveChart, roomCount);
}
