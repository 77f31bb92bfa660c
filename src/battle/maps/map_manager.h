#pragma once

#include "battle/maps/map.h"
#include "battle/maps/phase.h"

// MapManager: creates the map of the battle's mode and answers for it.
class MapManager final : public Component
{
public:
    static inline SceneInstance<MapManager> instance;

    static Phase GetPhase() { return phase; }
    static void Begin(Phase first = Phase::Fight);         // a new battle
    static bool Enter(Phase next);                         // false when it has been decided: nothing changes any more
    static bool battle() { return phase >= Phase::Fight; } // fighters stand still while it is false
    static bool IsPlacing() { return phase == Phase::Placing; }
    static bool IsAtExit(); // of an extraction run: he may leave or go on
    static bool IsFighting() { return phase >= Phase::Fight && phase <= Phase::ExitFight; } // nobody has won yet

    static bool Exists(int mapId); // it can be played
    static Map* GetMap();          // none before it is created
    static float GetMapHpUp();
    static float GetMapAttUp();
    static int64_t GetMapRecord(EndResult result);

    void SetMap(Map& map) { current = map; } // for modes that change it during a battle

    void OnCreated() override;

private:
    static inline Phase phase{};

    Ref<Map> current;
};
