// What a mail of the makers brings. The id of an item is a reward's text, "1/100", which its count multiplies, or
// "Reward:20:105" with the count as the amount.
#pragma once

#include "rules/shared/replies.h"
#include "rules/shop/reward.h"

// Empty when any of the items cannot be read: nobody gets half a gift. Goods that the tables have dropped are left out.
std::vector<Reward> ReadMailRewards(const Shared::Mail& mail);
