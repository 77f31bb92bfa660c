// WaveManager: the battle's clock. Each second of scaled time it brings the monsters of the wave that are due.
//
// Entering a wave sets the clock to the wave's beginning, so a table whose waves overlap would repeat them for ever;
// SetWave moves such waves back. The plain class counts time and brings only the map's object monsters; the kinds of
// battles derive theirs (wave_managers.h).
#pragma once

#include "battle/waves/wave.h"
#include "engine/objects/component.h"
#include "rules/charts/chart.h"

class WaveManager : public Component
{
public:
    static void Describe(TypeBuilder<WaveManager>& type) { type.Order(-10); } // before those who ask for the wave

    static inline SceneInstance<WaveManager> instance;
    static inline int wave = 0;         // number of the current one; 0 outside battles
    static inline int furthestWave = 0; // highest number in this battle; a run's next room may begin with a lower one
    static inline int finalWave = 0;
    static bool _stopSummoning();       // true while the clock stands still
    static void Hold(bool hold = true); // stops it also in a fight: when no wave is left, or until a game is over

    // Outside battles, or before a table is loaded, these give 0 or none.
    static int GetWave() { return wave; }
    static int GetTimer();      // of the waves, in whole seconds
    static int GetTotalTimer(); // of the battle
    static bool TrySetTimer(int seconds);
    static void SetTimer(int seconds);
    static const Wave* GetCurrentWave();
    static const Wave* GetFinalBossWave(); // the last wave with a boss, else the first wave
    static bool IsInitialized();

    virtual bool IsTimeStopped() const { return _stopSummoning(); }
    virtual void Update_WaveManager();
    virtual void SummonMonster(Wave& from, bool drop);
    virtual void SetWave(Chart table);
    virtual bool IsFinalWave() const { return !waves.empty() && wave == finalWave; }
    virtual void GoToWave(int number); // nothing without such a wave

    // Pointers are valid until the next table is loaded.
    Wave* GetWaveByTime(int clock); // the last wave when all are over
    Wave* GetWaveData(int number);
    std::vector<const Wave*> GetRoomWaves(int roomCount);

    void OnCreated() override;
    void OnFrame() override;
    void OnRemoved() override;

protected:
    // What most kinds do each frame: a second's monsters, then the next wave when it is due.
    void Tick();
    virtual bool Drops(const Wave&) const { return true; } // whether its monsters leave anything
    bool CountSecond();                                    // moves the wave clock; true when a second is over
    void Enter(const Wave& next);                          // without an event
    void Announce(int number);                             // raises WaveChanged, once for each wave

    std::vector<Wave> waves; // in the order of the table
    int timer = 0;           // the wave clock
    int previousWave = 0;    // the wave entered last

private:
    static inline bool isHeld = false;

    float second = 0; // until the wave clock moves
    int totalTimer = 0;
    float totalSecond = 0; // until the battle's clock moves
    float etcTimer = 0;    // until the next object monster
};
