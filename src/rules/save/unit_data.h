// The mercenary units that the player owns.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/text/date_time.h"
#include "rules/units/unit_types.h"

#include <vector>

struct UnitData
{
    struct Unit
    {
        UnitType t{};
        int l = 0; // level, from 1
        int c = 0; // spare copies: the first copy is the unit itself
        RECORD(t, l, c);
    };

    std::vector<Unit> units;
    bool v2 = false; // false: from before unit levels were reset, which the lobby still has to offer
    RECORD(units, v2);

    static UnitData& info();

    void Check();
    Unit* GetUnit(UnitType t) { return FindEntry(units, t, &Unit::t); }
    bool IsUnit(UnitType t) const { return FindEntry(units, t, &Unit::t); }
    void AddUnit(UnitType t, int c);
};
