#include "rules/save/game_result.h"

#include <algorithm>

void GameResult::DoubleAD()
{
    ++ads;
    Double(rewards);
}

void GameResult::Double(std::vector<Reward>& rewards)
{
    constexpr RewardType kDoubled[] = {RewardType::Exp,     RewardType::Gold,   RewardType::Dia,
                                       RewardType::Ticket,  RewardType::Sotang, RewardType::RandScroll,
                                       RewardType::ItemKeyA};
    for (Reward& reward : rewards)
        if (std::ranges::find(kDoubled, reward.t) != std::end(kDoubled))
            reward.c *= 2;
}

const Reward* GameResult::GetReward(RewardType type) const
{
    const auto reward = std::ranges::find(rewards, type, &Reward::t);
    return reward == rewards.end() ? nullptr : &*reward;
}
