#pragma once

#include "battle/buffs/buff_manager.h"
#include "battle/roster/field_unit_data.h"

class BuffHelper
{
public:
    static std::vector<float> GetBuffValues(BuffType type); // with what the player's stats add
    static float GetBuffValue(BuffType type, int idx);
    static std::string GetBuffExplain(const BuffManager::Buff& buff);
    static std::string GetBuffExplain(const Buff_Select& offer);
    static std::string GetHint(UnitType type);        // its use in a few words; "" if the chart has none
    static void SetExplained(UnitType type);          // the player knows it from now on
    static bool CanRefill(const FieldUnitData& card); // some of its members have fallen, and some still fight
};
