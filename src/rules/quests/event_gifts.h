// Gifts of the events that count something. The client shows them, the service grants them.
#pragma once

#include "rules/shop/reward.h"

#include <array>

struct EventGift
{
    int need;
    Reward reward;
};

namespace EventGifts {

inline const std::array<EventGift, 4> robots = {{
    // bosses slain with a Robotics unit
    {50, {.t = RewardType::Dia, .c = 777}},
    {100, {.t = RewardType::RandHero, .id = 1, .c = 2}},
    {150, {.t = RewardType::RandUnit, .id = 3, .c = 1}},
    {200, {.t = RewardType::RandUnit, .id = 4, .c = 1}},
}};
inline const std::array<EventGift, 4> apology = {{
    // apples held; they stay
    {50, {.t = RewardType::Dia, .c = 5000}},
    {100, {.t = RewardType::SelectHero, .id = 2, .c = 1}},
    {150, {.t = RewardType::Skin, .id = 3033, .c = 1}},
    {200, {.t = RewardType::Skin, .id = 3042, .c = 1}},
}};

} // namespace EventGifts
