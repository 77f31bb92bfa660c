// Gifts of the events that count something. The client shows them, the service grants them.
#pragma once

#include "rules/save/counter_types.h"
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

inline const std::array<EventGift, 12> invitations = {{
    // players who came by the player's invitation
    {1, {.t = RewardType::Dia, .c = 500}},
    {2, {.t = RewardType::ItemKeyA, .c = 10}},
    {4, {.t = RewardType::HeroUnitKeyA, .c = 5}},
    {7, {.t = RewardType::RandScroll, .c = 15}},
    {10, {.t = RewardType::RandItem, .id = 5, .c = 1}},
    {15, {.t = RewardType::RandUnit, .id = 4, .c = 1}},
    {30, {.t = RewardType::RandKelmirCreaturePipe, .id = 4, .c = 1}},
    {45, {.t = RewardType::ItemBox_All, .c = 2}},
    {60, {.t = RewardType::RandHero, .id = 2, .c = 1}},
    {90, {.t = RewardType::KelmirCubeSelect, .c = 30}},
    {120, {.t = RewardType::Kelmir_LvUp, .c = 50}},
    {150, {.t = RewardType::SelectItem, .id = 6, .c = 1}},
}};
constexpr EtcType ClaimCounter(EtcType first, int gift)
{
    return static_cast<EtcType>(static_cast<int>(first) + gift);
}

} // namespace EventGifts
