/*
 * Reads chart row 200 + track, so track 1 gets row 201; a missing row gives an empty list, and
 * extra gifts are cut.
 */
#include "rules/quests/attendance.h"

#include "rules/charts/chart_manager.h"
#include "rules/shop/shop_rules.h"

std::vector<Reward> GetAttendanceGifts(int track)
{
    constexpr size_t kDays = 7;
    constexpr int kRewards = 200; // row of the first track's
    std::vector<Reward> gifts;
    if (ChartManager::IsIDExist(Chart::Chart_ContentsReward, kRewards + track))
        gifts = ShopRules::GetContentsReward(kRewards + track);
    if (gifts.size() > kDays)
        gifts.resize(kDays);
    return gifts;
}
