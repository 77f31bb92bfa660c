// Questions about heroes and the constants of the hero union.
#pragma once

#include "rules/stats/stat.h"
#include "rules/units/unit_types.h"

#include <array>
#include <vector>

class HeroHelper
{
public:
    static constexpr UnitType First_Hero = UnitType::Hero_101;
    static constexpr UnitType NEW_HERO = UnitType::Hero_312;

    static constexpr int UNION_EQUIP_MAX = 6;                                        // slots of a preset
    static constexpr int UNION_LV = 4;                                               // heroes count from this level
    static constexpr std::array UNION_REQUIRED = {2, 4, 7, 10, 14, 18};              // heroes that open slot i
    static constexpr int UNION_MAX = 4;                                              // union grades
    static constexpr std::array<int, UNION_MAX> UNION_GLOBAL_DMG = {10, 20, 30, 40}; // % by union grade
    static constexpr std::array<int, UNION_MAX> UNION_HERO_LV_GRADE = {4, 8, 12, 16};

    static int GetUnionGrade(int lv); // 0 also below UNION_LV

    // What a hero in a union slot gives; type None for nothing.
    static StatType GetUnionStatType(UnitType hero);
    static std::vector<float> GetUnionValueList(UnitType hero, int unionGrade);
    static StatType GetUnionSSBonusStatType(UnitType hero); // on top at the highest grade
    static float GetUnionSSBonusValue(UnitType hero);

    static std::vector<Stat> GetSkinEquippedStats(int skinID); // of the skin that is worn
    static std::vector<Stat> GetSkinPossessStats(int skinID);  // of every owned one

    static std::vector<UnitType> GetAllHeroes(); // released ones, in chart order
    static std::vector<UnitType> GetGradeHeroes(HeroGrade grade);
};
