// Asks up to which grade something is to be done with all equipment, beginning with `first`; the caller closes the
// question when it is done.
#pragma once

#include "rules/items/item_types.h"

#include <functional>

void AskItemGrade(const char* question, ItemGrade highest, ItemGrade first, std::function<void(ItemGrade)> action);
