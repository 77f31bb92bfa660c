/*
 * Adds up damage and kills by side and kind of fighter in the scene's one instance, behind static
 * methods. Without an instance, adding does nothing and the getters answer 0 or an empty map, so
 * callers needn't ask whether a battle is running. With one, a team outside the four sides throws.
 * The maps are handed out by reference and go on changing as the battle does.
 */
#include "field/records/statistics_manager.h"

#include "engine/lists.h"
#include "engine/time/time.h"

#include <numeric>

const AtStart statisticsManager{[] { Types::Add<StatisticsManager>(); }};

namespace {

template <class Map>
typename Map::mapped_type ValueOr0(const Map& map, UnitType key)
{
    // Looks the key up without inserting it, which operator[] would do.
    const auto* found = FindValue(map, key);
    return found ? *found : typename Map::mapped_type{};
}

} // namespace

const StatisticsManager::Side& StatisticsManager::Of(Team team)
{
    static const Side kNone;
    return instance ? instance->sides.at(static_cast<size_t>(team)) : kNone;
}

void StatisticsManager::AddStatistics(Team team, UnitType unitType, float value)
{
    if (!instance)
        return;
    instance->sides.at(static_cast<size_t>(team)).damage[unitType] += value;
    // A value of 0 or less goes into the sum but doesn't count as a blow.
    if (value > 0)
        instance->lastBlow = Time::SceneTime();
}

double StatisticsManager::GetLastBlow()
{
    return instance ? instance->lastBlow : 0;
}

void StatisticsManager::AddKillCount(Team team, UnitType unitType, int value)
{
    if (instance)
        instance->sides.at(static_cast<size_t>(team)).kills[unitType] += value;
}

float StatisticsManager::GetStatistics(Team team, UnitType unitType)
{
    return ValueOr0(GetStatistics(team), unitType);
}

const StatisticsManager::Damage& StatisticsManager::GetStatistics(Team team)
{
    return Of(team).damage;
}

float StatisticsManager::GetSum(Team team)
{
    const Damage& damage = GetStatistics(team);
    return std::accumulate(damage.begin(), damage.end(), 0.0f,
                           [](float sum, const auto& entry) { return sum + entry.second; });
}

int StatisticsManager::GetKillCount(Team team, UnitType unitType)
{
    return ValueOr0(GetKillCount(team), unitType);
}

const StatisticsManager::Kills& StatisticsManager::GetKillCount(Team team)
{
    return Of(team).kills;
}
