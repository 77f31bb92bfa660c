// Rewards that become goods of the player's choice. The client lets him pick from these lists, and the service accepts
// nothing else.
#pragma once

#include "rules/shop/reward.h"

#include <vector>

namespace RewardChoices {

bool IsChoice(RewardType type);

// Each with a count of 1; empty for a reward that offers no choice.
std::vector<Reward> Of(const Reward& reward);

} // namespace RewardChoices
