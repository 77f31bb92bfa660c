// Map_Marketing: a stage that plays by itself, to be filmed. In place of the player, a script in its template brings
// units, phase by phase:
//
//     <Map_Marketing summonCnt="3">
//       <phases duration="10" interval="2"> <spawns unitId="201" spawnPoint="Left"/> <spawns unitId="405"/> </phases>
//     </Map_Marketing>
#pragma once

#include "battle/fighters/periodic.h"
#include "modes/map_normal.h"

class Map_Marketing final : public Map_Normal
{
public:
    static void Describe(TypeBuilder<Map_Marketing>& type);

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    struct SpawnEntry
    {
        static void Describe(TypeBuilder<SpawnEntry>& type);

        Ref<Object> spawnPoint; // none is anywhere on the field's edges
        int unitId = 0;
    };
    struct SpawnPhase
    {
        static void Describe(TypeBuilder<SpawnPhase>& type);

        std::vector<SpawnEntry> spawns;
        float duration = 0; // the last phase lasts until the end
        float interval = 0; // between two bursts
    };

    void Spawn(const SpawnEntry& entry);

    std::vector<SpawnPhase> phases;
    int summonCnt = 5; // of each entry in a burst

    size_t currentPhase = 0;
    float phaseTimer = 0, spawnTimer = 0;
    Periodic haste{1};
};
