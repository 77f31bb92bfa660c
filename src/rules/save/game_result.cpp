#include "rules/save/game_result.h"

#include "engine/lists.h"

#include <algorithm>

namespace {

bool IsDoubled(const Reward& reward)
{
    constexpr RewardType kDoubled[] = {RewardType::Exp,     RewardType::Gold,   RewardType::Dia,
                                       RewardType::Ticket,  RewardType::Sotang, RewardType::RandScroll,
                                       RewardType::ItemKeyA};
    return reward.c > 0 && Contains(kDoubled, reward.t);
}

} // namespace

bool GameResult::CanDouble() const
{
    return std::ranges::any_of(rewards, IsDoubled);
}

void GameResult::DoubleAD()
{
    ++ads;
    Double(rewards);
}

void GameResult::Double(std::vector<Reward>& rewards)
{
    for (Reward& reward : rewards)
        if (IsDoubled(reward))
            reward.c *= 2;
}

const Reward* GameResult::GetReward(RewardType type) const
{
    return FindEntry(rewards, type, &Reward::t);
}
