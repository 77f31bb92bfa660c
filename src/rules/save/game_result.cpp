#include "rules/save/game_result.h"

#include "rules/maps/battle_pay.h"

#include <algorithm>

// What the waves paid stood first in it, and ads had doubled it all.
void GameResult::ReadOlder()
{
    for (const RewardType paid : {RewardType::Exp, RewardType::Gold})
        if (const auto first = std::ranges::find(rewards, paid, &Reward::t); first != rewards.end())
            rewards.erase(first);
    for (Reward& reward : rewards)
        if (ads > 0 && BattlePay::IsDoubled(reward))
            reward.c /= 2;
    found.insert(found.end(), rewards.begin(), rewards.end());
    rewards.clear();
}
