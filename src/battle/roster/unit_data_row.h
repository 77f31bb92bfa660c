#pragma once

#include "battle/fighters/unit.h"
#include "battle/projectiles/project_tile_type.h"
#include "rules/charts/chart_table.h"
#include "rules/stats/stat.h"

#include <array>
#include <string>

// One row of the unit chart, as battles read it.
struct UnitDataRow
{
    UnitDataRow() = default;
    explicit UnitDataRow(const ChartRow& row);

    UnitType t{};
    UnitSort Sort = UnitSort::None;
    int InGrade = 0; // UnitGrade of a unit, HeroGrade of a hero
    UnitGrade Grade{};
    bool First = false;
    bool Available = false;
    int ExtraLife = 0;
    int UnitCount = 0;
    DistType distType = DistType::None;
    int ShieldType = 0; // 1 halves what ranged attackers do, 2 what melee ones do
    bool StunImmune = false;
    float MoveSpeed = 0, AttackSpeed = 0, Range = 0, Cri = 0, Hp = 0, Atk = 0;
    ProjectTileType MonProjectTile{}; // that a monster shoots
    int MonProjectTileCnt = 0;
    std::array<std::string, 4> sounds; // attack, then the three others
    std::string Resource;
    std::vector<Stat> l_Abilities;
    std::array<float, 7> values{};

    float GetValue(int idx) const { return values[idx]; }
};
