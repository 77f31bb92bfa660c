#pragma once

#include "battle/maps/map.h"

// MapManager: creates the map of the battle's mode and answers for it.
class MapManager final : public Component
{
public:
    static inline SceneInstance<MapManager> instance;
    static inline bool battle = false;      // fighters stand still while it is false
    static inline bool isBeginning = false; // the player has pressed the button: who stands there now will fight
    static bool IsPlacing() { return !battle && !isBeginning; }

    static bool Exists(int mapId); // it can be played
    static Map* GetMap();          // none before it is created
    static float GetMapHpUp();
    static float GetMapAttUp();
    static int64_t GetMapRecord(EndResult result);

    void SetMap(Map& map) { current = map; } // for modes that change it during a battle

    void OnCreated() override;

private:
    Ref<Map> current;
};
