// Questions about fighters, answered from the unit chart.
#pragma once

#include "engine/lists.h"
#include "engine/math/color.h"
#include "rules/save/unit_data.h"
#include "rules/sprite_name.h"
#include "rules/units/unit_row.h"

#include <array>
#include <span>

enum class SynergyType : int32_t;

class UnitHelper
{
public:
    static constexpr int ARENA_POINT_MAX = 15; // what the units placed for an arena battle may add up to
    static int GetArenaPoints(UnitType t);
    static constexpr int GetArenaCards(int lv) { return lv / 3 + 1; } // of a unit that the player owns at this level
    static constexpr int HERO_UNIT_CEIL = 22; // draws from the hero-unit box until its guarantee
    static constexpr int GetMaxLv() { return 25; }
    // Levels at which the extra abilities unlock, in their order.
    static constexpr std::array<int, 4> GetExtraAbilityNeedLv_Unit() { return {4, 8, 12, 16}; }
    static constexpr std::array<int, 3> GetExtraAbilityNeedLv_Hero() { return {3, 6, 10}; }

    // Rows, read once for each revision of the chart: valid until it changes.
    static const UnitRow& GetData(UnitType t); // throws when there is no such fighter
    static const std::vector<UnitRow>& GetData();

    // Numbers.
    static float GetUnitAtk(UnitType t, int lv);
    static float GetUnitHp(UnitType t, int lv);
    static const std::vector<Stat>& GetExtraAbility(UnitType t) { return GetData(t).l_Abilities; }
    static int GetNeedPiece(int lv, UnitGrade grade);
    static int GetNeedMana(int lv);
    static int GetEquippedUnitCount(UnitType hero); // units that a hero brings

    // Kinds.
    static UnitSort GetUnitSort(UnitType t);
    static UnitGrade GetUnitGrade(UnitType t); // of a hero: its HeroGrade
    static UnitGrade GetUnitInGrade(UnitType t) { return GetData(t).InGrade; }
    static bool IsFirst(UnitType t); // owned from the start
    static bool IsHero308SkullToken(UnitType t);

    // Lists, in chart order. Rows that are not released count only where `inclusive`.
    static std::vector<UnitType> GetBasicUnits(); // the first deck; the last of them comes with the first battle
    static std::vector<UnitType> GetAllUnitsBySort(UnitSort sort, bool inclusive);
    static std::vector<UnitType> GetGradeUnits(UnitGrade grade);
    static std::vector<UnitType> GetAllUnitsByGrade(std::span<const UnitGrade> grades, bool inclusive = false);
    // Released or not.
    static std::vector<UnitType> GetAllUnitInGrade(UnitGrade grade) { return GetAllUnitsByGrade({&grade, 1}, true); }
    static std::vector<UnitType> GetFirstGetUnits();
    static UnitType GetRandUnitInGrade(UnitGrade grade); // None when the grade has no unit
    static std::vector<SynergyType> GetAllSynergyTypes(UnitType t);

    // Merging: three equal units of a line make its next one; a combined unit is made of others.
    static UnitType GetNextMergeUnit(UnitType t) { return GetData(t).Merge; }
    static UnitType GetPrevMergeUnit(UnitType t);
    static const std::vector<UnitType>& GetMergeUnits(UnitType t) { return GetData(t).l_merges; }
    static const std::vector<UnitType>& GetAllNormalMergeUnits(UnitType t); // the line it stands in
    static bool IsInLine(UnitType t, UnitType lineMember) { return Contains(GetAllNormalMergeUnits(lineMember), t); }
    static std::vector<UnitType> GetAllUnitsFromEquippedNormalUnits(std::span<const UnitType> units);
    static std::vector<UnitType> GetCombinableUnits(std::span<const UnitType> sources);

    // Owned units of a grade by chance, topped up with normal ones at level 1; fewer when there are no more.
    static std::vector<UnitData::Unit> PickRandUnit(int count, UnitGrade grade, std::span<const UnitType> except = {});

    // Looks and texts.
    static std::string GetUnitName(UnitType t);
    static std::string GetUnitExplain(UnitType t);
    static std::string GetUnitInGradeName(UnitGrade grade);
    static std::string GetUnitGradeNameWithColor(UnitGrade grade);
    static std::string GetInGradeColorString(UnitGrade grade);
    static Color GetInGradeColor(UnitGrade grade);
    static SpriteName GetGradeIcon(UnitGrade grade);
    static SpriteName GetIcon(UnitType t);
    static SpriteName GetRewardIcon(UnitType t);
    static std::string GetResourceName(UnitType t, int skinID); // the fighter's template
};
