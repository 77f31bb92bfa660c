#include "battle/battle.h"
#include "battle/roster/unit_manager.h"
#include "battle/roster/unit_range.h"

void RegisterRoster()
{
    Types::Add<UnitManager>("UnitManager");
    Types::Add<UnitRange>("UnitRange");
}
