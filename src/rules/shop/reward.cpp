#include "rules/shop/reward.h"

#include "engine/text/strings.h"

#include <array>
#include <stdexcept>

Reward Reward::GetReward(RewardType t, int64_t count, int id, int id2, int id3, int id4)
{
    return {t, id, id2, id3, id4, count, ""};
}

Reward Reward::GetReward(std::string_view parser)
{
    const auto parts = Split(parser, '/');
    std::array<int, 6> numbers;
    numbers.fill(-1);
    for (size_t i = 0; i < std::max<size_t>(parts.size(), 2) && i < numbers.size(); ++i) {
        const auto number = i < parts.size() ? ParseInt(parts[i]) : std::nullopt;
        if (!number)
            throw std::invalid_argument("bad reward text \"" + std::string(parser) + "\"");
        numbers[i] = *number;
    }
    return GetReward(static_cast<RewardType>(numbers[0]), numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]);
}
