#include "battle/roster/unit_manager.h"

#include "rules/units/unit_helper.h"

const UnitManager::Data& UnitManager::GetData(UnitType type)
{
    return UnitHelper::GetData(type);
}
