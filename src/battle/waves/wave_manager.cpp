/*
 * Runs the battle's clocks and brings monsters by them. OnCreated loads the map's table through
 * SetWave; OnFrame then counts the battle's time and calls Update_WaveManager, which a derived
 * kind can override to run Tick as well. Tick moves the wave clock, summons what is due and enters
 * the next wave. The wave numbers and the hold are static and outlive a manager, so OnCreated
 * resets them.
 */
#include "battle/waves/wave_manager.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/time/time.h"
#include "rules/charts/chart_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart waveManager{[] { Types::Add<WaveManager>(); }};

namespace {

const MapHelper::Data& CurrentMap()
{
    return MapHelper::GetData(GameManager::outData().mapId);
}

void Summon(UnitType type, const ExtraData& extra)
{
    if (Map* map = MapManager::GetMap())
        UnitManager::SummonMonster(type, Team::B, map->GetSummonPosition(), extra);
}

} // namespace

bool WaveManager::_stopSummoning()
{
    constexpr Phase kOver[] = {Phase::Open, Phase::ExitOpen, Phase::Won, Phase::Lost};
    return isHeld || Contains(kOver, MapManager::GetPhase());
}

void WaveManager::Hold(bool hold)
{
    isHeld = hold;
}

int WaveManager::GetTimer()
{
    return instance ? instance->timer : 0;
}

int WaveManager::GetTotalTimer()
{
    return instance ? instance->totalTimer : 0;
}

bool WaveManager::TrySetTimer(int seconds)
{
    if (!instance)
        return false;
    // Only whole seconds are set; the part of a second under way goes on. Where Tick runs, the
    // wave follows when that second is over.
    instance->timer = seconds;
    return true;
}

void WaveManager::SetTimer(int seconds)
{
    if (!TrySetTimer(seconds))
        Log::Warning("[WaveManager] SetTimer skipped because instance is null.");
}

const Wave* WaveManager::GetCurrentWave()
{
    return instance ? instance->GetWaveByTime(instance->timer) : nullptr;
}

const Wave* WaveManager::GetFinalBossWave()
{
    if (!IsInitialized())
        return nullptr;
    const std::vector<Wave>& waves = instance->waves;
    // Searched from the back, so that of several boss waves the last one is found.
    const auto boss = std::find_if(waves.rbegin(), waves.rend(),
                                   [](const Wave& candidate) { return candidate.kind != Wave::Kind::Normal; });
    return boss != waves.rend() ? &*boss : &waves.front();
}

bool WaveManager::IsInitialized()
{
    return instance && !instance->waves.empty();
}

Wave* WaveManager::GetWaveByTime(int clock)
{
    if (waves.empty())
        return nullptr;
    // Relies on the waves being in order of time. A wave includes its last second, and a gap
    // belongs to the wave after it: with one wave from 0 to 30 and the next from 40, clock 30
    // gives the first and 31 the second.
    auto* found =
        FindIf(waves, [clock](const Wave& candidate) { return candidate.time + candidate.duration >= clock; });
    return found ? found : &waves.back();
}

Wave* WaveManager::GetWaveData(int number)
{
    return FindEntry(waves, number, &Wave::wave);
}

std::vector<const Wave*> WaveManager::GetRoomWaves(int roomCount)
{
    std::vector<const Wave*> found;
    for (const Wave& candidate : waves)
        if (candidate.room == roomCount)
            found.push_back(&candidate);
    return found;
}

void WaveManager::SetWave(Chart table)
{
    wave = 1;
    timer = 0;
    second = 1;
    previousWave = -1;
    waves.clear();
    for (const ChartRow& row : ChartManager::GetChart(table))
        try {
            // A row that can't be read throws here and is left out, while the rows after it are
            // still loaded.
            Wave next(row, GameManager::outData().mapId);
            const int earliest = waves.empty() ? 0 : waves.back().time + waves.back().duration;
            // If a wave lasts until 30 and the next began at 25, entering it at 31 would put the
            // clock back to 25, inside the earlier wave. It is moved to 30 and keeps its duration,
            // so it ends later and may push the following one too.
            if (next.time < earliest) {
                Log::Error("{}: wave {} begins at {} before the last one ends", ChartName(table), next.wave, next.time);
                next.time = earliest;
            }
            waves.push_back(std::move(next));
        } catch (const ChartError& error) {
            Log::Error("{}: row {} is left out: {}", ChartName(table), row.id, error.what());
        }
}

void WaveManager::GoToWave(int number)
{
    const Wave* entered = GetWaveData(number);
    if (!entered)
        return;
    // Entered before it is announced, so that listeners find the new number and clock.
    Enter(*entered);
    Announce(number);
}

void WaveManager::Enter(const Wave& next)
{
    // The clock jumps to the wave's beginning, which skips a gap before it, and a full second
    // passes before it moves again.
    wave = next.wave;
    timer = next.time;
    second = 1;
}

void WaveManager::Announce(int number)
{
    furthestWave = std::max(furthestWave, number);
    // The exchange remembers the number at the same time, so entering the same wave again raises
    // no second event.
    if (std::exchange(previousWave, number) != number)
        EventManager::Invoke_Event(UEventType::WaveChanged, number, +finalWave);
}

void WaveManager::SummonMonster(Wave& from, bool drop)
{
    for (const Wave::Mon& entry : from.l_mon) {
        // Zero is asked for first, as the remainder of a division by zero is undefined. With a
        // period of 5 the entry is due at 5, 10, 15 and so on of the wave clock, not counted from
        // the wave's beginning.
        if (entry.second != 0 ? timer % entry.second != 0 : timer != 0)
            continue;
        const bool isBoss = UnitHelper::GetData(entry.t).Sort == UnitSort::Boss;
        UnitType type = entry.t;
        // The stat's value is the number of the unit that takes the place of ordinary monsters.
        // Health and attack still come from the table's entry, and bosses are not replaced.
        if (!isBoss && StatManager::IsStat(StatType::Curse_Change_Normal_Unit, Team::A))
            type = static_cast<UnitType>(StatManager::GetStatValue(StatType::Curse_Change_Normal_Unit, Team::A));
        // The boss of a boss wave comes alone, when the wave begins.
        const bool comesOnce = isBoss && from.kind != Wave::Kind::Normal;
        // The comparison gives 1 or 0, whatever the entry's count. summonCnt rises every second,
        // so the boss's period must divide the clock in the wave's first second, as a period of 1
        // does.
        const int count =
            comesOnce ? from.summonCnt == 0 && entry.count > 0 : entry.count * UnitManager::MonCountMultiply;
        ExtraData extra;
        extra.drop = drop;
        // With a crowd of 4 each ordinary monster is worth 0.25, so four together count as one.
        extra.worth = isBoss ? 1 : 1 / from.crowd;
        extra.hp = entry.hp;
        extra.att = entry.atk;
        extra.moveSpeed = from.moveSpeed;
        for (int i = 0; i < count; ++i)
            Summon(type, extra);
    }
    ++from.summonCnt;
}

void WaveManager::Update_WaveManager()
{
    // A map whose Etc is 0 brings no object monsters, as the timer then never starts.
    if (etcTimer <= 0)
        return;
    etcTimer -= Time::Delta();
    if (etcTimer > 0)
        return;
    etcTimer = CurrentMap().Etc;
    Summon(UnitType::ObjectMon_4, UnitManager::GetExtraData(UnitType::ObjectMon_4, 1, 1, false));
}

bool WaveManager::CountSecond()
{
    second -= Time::Delta();
    if (second > 0)
        return false;
    second = 1; // the rest is dropped: a slow frame never brings two seconds of monsters
    ++timer;
    return true;
}

void WaveManager::Tick()
{
    // Named with its class to get the plain version: a kind that calls Tick from its override
    // would otherwise call itself without end.
    WaveManager::Update_WaveManager();
    if (waves.empty() || !CountSecond())
        return;
    Wave& current = *GetWaveByTime(timer);
    // Copied before monsters and listeners have their turn, so that nothing after the event needs
    // the reference.
    const int number = current.wave;
    SummonMonster(current, Drops(current));
    EventManager::Invoke_Event(UEventType::InGameTimer, +timer, static_cast<const Wave*>(&current), +finalWave);
    if (number != previousWave)
        GoToWave(number);
}

void WaveManager::OnCreated()
{
    instance.Set(this);
    // Cleared before the table is loaded, because SetWave sets the number to 1.
    wave = furthestWave = finalWave = 0;
    Hold(false);
    const MapHelper::Data& map = CurrentMap();
    if (const auto table = FindChart(map.Parser); table && *table != Chart::None)
        SetWave(*table);
    etcTimer = map.Etc;
}

void WaveManager::OnFrame()
{
    if (IsTimeStopped())
        return;
    totalSecond -= Time::Delta();
    if (totalSecond <= 0) {
        // Added rather than set, so the part by which a frame overshoots isn't lost and this clock
        // stays true over a long battle, unlike the wave clock.
        totalSecond += 1;
        ++totalTimer;
    }
    Update_WaveManager();
}

void WaveManager::OnRemoved()
{
    if (instance) // the next battle's manager is there already
        return;
    wave = finalWave = 0;
    Hold(false);
}
