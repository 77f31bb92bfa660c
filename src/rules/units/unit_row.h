#pragma once

#include "rules/stats/stat.h"
#include "rules/units/unit_types.h"

#include <array>
#include <string>
#include <vector>

// One row of the unit chart: a hero, mercenary unit, monster, token or enemy object.
struct UnitRow
{
    UnitType t{};
    UnitSort Sort = UnitSort::None;
    UnitGrade InGrade{}; // of a hero: its HeroGrade
    ::DistType DistType = DistType::None;
    int ShieldType = 0; // 1 halves what ranged attackers do, 2 what melee ones do
    bool StunImmune = false;
    bool IsBoss = false;
    bool Available = false;  // released
    bool First = false;      // owned from the start
    bool Normal = false;     // of a merge line, not combined
    bool SummonRand = false; // comes back at a random place, not around the hero

    float Atk = 0, Hp = 0; // at level 1
    float AttackSpeed = 0; // seconds between two attacks
    float Cri = 0;         // percent
    float Range = 0, MoveSpeed = 0;
    int UnitCount = 0; // fighters of one summon; 0 is 1
    float ReviveTime = 0;
    int ExtraLife = 0;               // lives that a hero brings
    std::array<float, 7> l_Values{}; // what they mean is the kind's affair
    std::vector<Stat> l_Abilities;   // always four; those without a type do nothing

    UnitType Merge{};               // what it becomes; none ends the line
    std::vector<UnitType> l_merges; // what a combined unit is made of
    std::string MonProjectTile;     // name of the ProjectTileType that a ranged monster shoots …
    int MonProjectTileCnt = 0;      // … and how many a volley

    std::string Resource, Image, Reward;
    std::string Sound_Put;
    std::array<std::string, 4> sounds; // Sound_Attack, Sound_Etc_1 to Sound_Etc_3

    float GetValue(int idx) const { return l_Values.at(idx); }
};
