// The items of which a player chooses one when he has won something greater than a fight.
#pragma once

#include "battle/buffs/buff_types.h"
#include "rules/items/item_types.h"

#include <vector>

// Three different ones for AddBuff. Fewer when the tables hold no more.
std::vector<Buff_Select> DrawPrizes(ItemAcquisition from);
