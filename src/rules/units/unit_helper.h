// Questions about fighters, answered from the unit chart.
#pragma once

#include "rules/units/unit_types.h"

#include <string>
#include <vector>

class UnitHelper
{
public:
    static std::vector<UnitType> GetBasicUnits(); // owned from the start and always fit for a deck
    static int GetEquippedUnitCount(UnitType hero);

    static UnitSort GetUnitSort(UnitType t);
    static UnitGrade GetUnitGrade(UnitType t); // of a hero: its HeroGrade
    static bool IsFirst(UnitType t);           // owned from the start

    // In chart order. Rows that are not released count only where `inclusive`.
    static std::vector<UnitType> GetAllUnitsBySort(UnitSort sort, bool inclusive);
    static std::vector<UnitType> GetGradeUnits(UnitGrade grade);
    static std::vector<UnitType> GetFirstGetUnits();

    static std::string GetUnitName(UnitType t);
    static std::string GetUnitInGradeName(UnitGrade grade);
    static std::string GetInGradeColorString(UnitGrade grade);
};
