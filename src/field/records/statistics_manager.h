// StatisticsManager: damage dealt and kills made in this battle, by side and kind of fighter.
#pragma once

#include "engine/objects/component.h"
#include "field/records/team.h"
#include "rules/units/unit_types.h"

#include <array>
#include <map>

class StatisticsManager final : public Component
{
public:
    static inline SceneInstance<StatisticsManager> instance;

    using Damage = std::map<UnitType, float>;
    using Kills = std::map<UnitType, int>;

    static void AddStatistics(Team team, UnitType unitType, float value);
    static void AddKillCount(Team team, UnitType unitType, int value);

    static float GetStatistics(Team team, UnitType unitType);
    static const Damage& GetStatistics(Team team);
    static float GetSum(Team team);
    static double GetLastBlow(); // when anybody was hurt last, in seconds of the scene
    static int GetKillCount(Team team, UnitType unitType);
    static const Kills& GetKillCount(Team team);

    void OnCreated() override { instance.Set(this); }

private:
    struct Side
    {
        Damage damage;
        Kills kills;
    };
    static const Side& Of(Team team);

    std::array<Side, 4> sides;
    double lastBlow = 0;
};
