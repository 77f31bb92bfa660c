// Prizes for winning more than a single fight: the player chooses one of some items. Until he has chosen, the first one
// counts as his, in case the device ends the game.
#pragma once

#include "rules/items/item_types.h"

void OfferPrizes(ItemAcquisition from); // three different ones; fewer when the tables hold no more
