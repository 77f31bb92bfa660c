#include "rules/save/unit_data.h"

#include "engine/lists.h"
#include "rules/save/save_observer.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

UnitData& UnitData::info()
{
    return ServerData::Current().UnitData;
}

void UnitData::Check()
{
    for (const UnitType t : UnitHelper::GetFirstGetUnits()) {
        if (!IsUnit(t)) {
            AddUnit(t, 1);
            v2 = true;
        }
    }
}

UnitData::Unit* UnitData::GetUnit(UnitType t)
{
    return FindEntry(units, t, &Unit::t);
}

bool UnitData::IsUnit(UnitType t) const
{
    return FindEntry(units, t, &Unit::t);
}

void UnitData::AddUnit(UnitType t, int c)
{
    if (Unit* unit = GetUnit(t)) {
        unit->c += c;
        return;
    }
    units.push_back({t, 1, c - 1});
    if (SaveObserver* observer = SaveObserver::Of(this); observer && !UnitHelper::IsFirst(t))
        observer->UnitAdded(t);
}
