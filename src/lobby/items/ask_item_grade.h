// Asks for the highest grade of equipment to sell or merge at once, and proposes `first`. `action` gets the answer; its
// caller closes the popup when all is done.
#pragma once

#include "rules/items/item_types.h"

#include <functional>

void AskItemGrade(const char* question, ItemGrade highest, ItemGrade first, std::function<void(ItemGrade)> action);
