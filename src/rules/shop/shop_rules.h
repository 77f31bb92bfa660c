// The part of ShopHelper that the service computes with too.
#pragma once

#include "rules/charts/chart.h"
#include "rules/shop/reward.h"

#include <vector>

class ShopRules
{
public:
    static constexpr int TICKET_FULL = 40; // tickets come back up to here,
    static constexpr int TICKET_Min = 15;  // one in so many minutes
    static constexpr int SOTANG_FULL = 10;
    static constexpr int SOTANG_Min = 60;

    // The columns Reward_1, Reward_2 … up to the first that is missing or empty.
    static std::vector<Reward> GetRewards(Chart chart, int parserID);
    static std::vector<Reward> GetContentsReward(int id) { return GetRewards(Chart::Chart_ContentsReward, id); }
};
