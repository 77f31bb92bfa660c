/*
 * Grants the first units silently in Check, while AddUnit stacks copies on an owned unit or
 * appends a new one.
 */
#include "rules/save/unit_data.h"

#include "rules/save/save_observer.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

UnitData& UnitData::info()
{
    return ServerData::Current().UnitData;
}

void UnitData::Check()
{
    for (const UnitType t : UnitHelper::GetFirstGetUnits())
        if (!IsUnit(t)) {
            units.push_back({t, 1, 0}); // nobody marks it as new
            v2 = true;
        }
}

void UnitData::AddUnit(UnitType t, int c)
{
    if (Unit* unit = GetUnit(t)) {
        unit->c += c;
        return;
    }
    // One copy becomes the unit itself, so adding 3 stores c = 2.
    units.push_back({t, 1, c - 1});
    if (!UnitHelper::IsFirst(t))
        SaveObserver::Of(this).UnitAdded(t);
}
