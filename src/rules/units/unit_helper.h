// Questions about fighters, answered from the unit chart.
#pragma once

#include "rules/units/unit_types.h"

#include <span>
#include <string>
#include <vector>

class UnitHelper
{
public:
    static std::vector<UnitType> GetBasicUnits(); // owned from the start and always fit for a deck
    static int GetEquippedUnitCount(UnitType hero);

    static UnitSort GetUnitSort(UnitType t);
    static UnitGrade GetUnitGrade(UnitType t); // of a hero: its HeroGrade
    static UnitGrade GetUnitInGrade(UnitType t) { return GetUnitGrade(t); }
    static bool IsFirst(UnitType t); // owned from the start

    // In chart order. Rows that are not released count only where `inclusive`.
    static std::vector<UnitType> GetAllUnitsBySort(UnitSort sort, bool inclusive);
    static std::vector<UnitType> GetGradeUnits(UnitGrade grade);
    static std::vector<UnitType> GetAllUnitsByGrade(std::span<const UnitGrade> grades, bool inclusive = false);
    static std::vector<UnitType> GetFirstGetUnits();
    static UnitType GetRandUnitInGrade(UnitGrade grade); // released or not; None when the grade has no unit

    static UnitType GetNextMergeUnit(UnitType t); // what two of it become; None at the end of its line
    // The merge line that holds the unit, lowest first. A unit in no line gives an empty list.
    static const std::vector<UnitType>& GetAllNormalMergeUnits(UnitType t);

    static bool IsHero308SkullToken(UnitType t); // also in a skin

    static std::string GetUnitName(UnitType t);
    static std::string GetUnitInGradeName(UnitGrade grade);
    static std::string GetInGradeColorString(UnitGrade grade);
};
