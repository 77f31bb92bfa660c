#pragma once

#include "battle/maps/map.h"
#include "battle/maps/phase.h"
#include "engine/time/event.h"

// MapManager: creates the map of the battle's mode and knows the battle's phase.
class MapManager final : public Component
{
public:
    static inline SceneInstance<MapManager> instance;

    static Phase GetPhase() { return phase; }
    static bool battle() { return phase >= Phase::Fight; } // fighters stand still while it is false
    static bool IsPlacing() { return phase == Phase::Placing; }
    static bool IsFighting() { return phase >= Phase::Fight && phase <= Phase::ExitFight; } // nobody has won yet
    static bool IsFightWon() { return phase == Phase::FightWon || phase == Phase::Won; }
    static bool IsAtExit(); // of an extraction run: the player may leave or go on

    // ---- Events, and the phases to which they lead. Once the battle is won or lost, they do nothing.
    static void Begin() { phase = Phase::Fight; } // a new battle
    static void Prepare() { Enter(Phase::Placing); }
    static void StandStill() { Enter(Phase::Standstill); }
    static void Fight() { Enter(Phase::Fight); }
    static void FightLast() { Enter(Phase::LastFight); }
    static void FightAtExit() { Enter(Phase::ExitFight); }
    static void WinFight(); // the last fight wins the battle, one at an exit frees the way out
    static void OpenDoors();
    static void PassExit() { Enter(Phase::Open); }    // the player stays in the run
    static bool Win() { return Enter(Phase::Won); }   // false when the battle has been decided before
    static bool Lose() { return Enter(Phase::Lost); } // likewise

    static inline Event<> PhaseChanged;

    static bool Exists(int mapId); // whether it can be played
    static Map* GetMap();          // none before it is created
    static float GetMapHpUp();
    static float GetMapAttUp();
    static int64_t GetMapRecord(EndResult result);

    void SetMap(Map& map) { current = map; } // for modes that change it during a battle

    void OnCreated() override;

private:
    static bool Enter(Phase next);

    static inline Phase phase{};

    Ref<Map> current;
};
