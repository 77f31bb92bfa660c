// The items of which a player chooses one when he has won something greater than a fight. Until then the first of them
// counts as his, in case the device ends the game.
#pragma once

#include "rules/items/item_types.h"

void OfferPrizes(ItemAcquisition from); // three different ones; fewer when the tables hold no more
