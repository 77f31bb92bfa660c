// The lobby's pages, in the order of their numbers, which quests and tutorials name.
#pragma once

#include "engine/templates/named_enum.h"

// Max is none.
NAMED_ENUM(PageType, Inventory, Growth, Game, Unit, Shop, Kelmir, Guild, Max);
