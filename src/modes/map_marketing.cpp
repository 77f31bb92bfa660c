/*
 * Plays a scripted show on top of Map_Normal: OnFrame runs two timers, one that moves through the
 * phases and one that fires bursts of player units for the current phase. OnFirstFrame switches
 * off the walk tiles and boosts units and monsters, and OnFrame keeps making monsters faster.
 * Everything in OnFrame rests while summoning is stopped or no phase is given.
 */
#include "modes/map_marketing.h"

#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/random/random.h"
#include "field/records/team.h"
#include "rules/stats/stat_type.h"

const AtStart mapMarketing{[] { Types::Add<Map_Marketing>(); }};

namespace {

void Give(StatType type, float value)
{
    StatManager::AddStat(type, kPlayer, Stat(type, 0, {value}));
}

} // namespace

void Map_Marketing::SpawnEntry::Describe(TypeBuilder<SpawnEntry>& type)
{
    FIELDS(type, unitId);
    OPTIONAL_FIELDS(type, spawnPoint);
}

void Map_Marketing::SpawnPhase::Describe(TypeBuilder<SpawnPhase>& type)
{
    FIELDS(type, spawns, duration, interval);
}

void Map_Marketing::Describe(TypeBuilder<Map_Marketing>& type)
{
    type.Base<Map>();
    FIELDS(type, phases, summonCnt);
}

void Map_Marketing::OnFirstFrame()
{
    Map_Normal::OnFirstFrame();
    for (TileWalk* tile : object->AllBelow<TileWalk>())
        tile->object->SetActive(false);
    Give(StatType::Monster_MoveSpeed_Down, -100);
    Give(StatType::All_Unit_Aspd_Up, 100);
    Give(StatType::All_Unit_Range_Up, 2);
}

void Map_Marketing::OnFrame()
{
    if (WaveManager::_stopSummoning() || phases.empty())
        return;
    // The last phase fails the first test, so its timer doesn't run and its duration is ignored. A
    // change of phase also clears spawnTimer, so the new phase waits its own full interval before
    // its first burst.
    if (currentPhase + 1 < phases.size() && (phaseTimer += Time::Delta()) >= phases[currentPhase].duration) {
        phaseTimer = spawnTimer = 0;
        ++currentPhase;
    }
    const SpawnPhase& phase = phases[currentPhase];
    spawnTimer += Time::Delta();
    if (spawnTimer >= phase.interval) {
        // Subtracting keeps the surplus: with an interval of 2, a timer at 2.03 goes on from 0.03.
        spawnTimer -= phase.interval;
        for (const SpawnEntry& entry : phase.spawns)
            for (int i = 0; i < summonCnt; ++i)
                Spawn(entry);
    }
    constexpr float kFaster = 24; // percent a second
    if (haste.Flow(1))
        Give(StatType::Monster_MoveSpeed_Down, -kFaster);
}

void Map_Marketing::Spawn(const SpawnEntry& entry)
{
    constexpr float kScatter = 0.2f;
    const auto type = static_cast<UnitType>(entry.unitId);
    const Vec2 at = entry.spawnPoint ? entry.spawnPoint->Position() + Random::InDisc() * kScatter : GetSummonPosition();
    if (UnitManager::Create({.t = type, .m = kPlayer, .p = at}, {}))
        Sound_Manager::Play_Sound(UnitManager::GetData(type).Sound_Put);
}
