// Wave managers decide when which wave comes, one kind for each kind of battle. Other modes use the plain WaveManager,
// which spawns nothing from its table.
#pragma once

#include "battle/waves/wave_manager.h"

// One field, one table: all monsters drop, the last row is the final wave.
class WaveManager_Normal final : public WaveManager
{
public:
    void Update_WaveManager() override { Tick(); }
    void OnFirstFrame() override;
};

// A run with one table for all rooms: each room plays its own rows, then the clock waits for the next one.
class WaveManager_Kelmir final : public WaveManager
{
public:
    void StartRoom(int roomCount, bool cleared, bool isBossRoom); // nothing comes in a room that was cleared before

    void Update_WaveManager() override;
    bool IsFinalWave() const override { return !waves.empty() && wave == roomFinalWave; }
    void OnFirstFrame() override;

private:
    int roomFinalWave = 0;
};

// Runs with a table for each room. What comes in a room's last wave drops nothing.
class WaveManager_Room : public WaveManager
{
public:
    void StartRoom(Chart waveChart, int roomCount);

    void Update_WaveManager() override { Tick(); }
    void OnFirstFrame() override;

protected:
    bool Drops(const Wave& from) const override { return from.wave != finalWave; }
    void LoadRoom(Chart waveChart, int roomCount);
};
class WaveManager_Multi final : public WaveManager_Room
{
};
class WaveManager_GuildDungeon final : public WaveManager_Room
{
};
class WaveManager_Infinity final : public WaveManager_Room
{
};
class WaweManager_Jelly final : public WaveManager_Room
{
};
class WaweManager_Pigeon final : public WaveManager_Room
{
};

// The extraction run: one may return to a room, but its monsters drop only once. All its tables end with the same wave.
class WaweManager_Tarkov final : public WaveManager_Room
{
public:
    void StartRoom(Chart waveChart, int roomCount, bool cleared);

private:
    bool Drops(const Wave& from) const override { return drop && WaveManager_Room::Drops(from); }

    bool drop = false;
};

// The mode counts its waves itself, in phases.
class WaveManager_Strategy final : public WaveManager
{
public:
    bool IsTimeStopped() const override { return false; } // not even after a victory
    using WaveManager::SetWave;
    void SetWave(int number, int phase) { wave = number * 2 + phase; }
};
