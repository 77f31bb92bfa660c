#include "rules/shop/shop_rules.h"

#include "rules/charts/chart_manager.h"
#include "rules/text/format.h"

std::vector<Reward> ShopRules::GetRewards(Chart chart, int parserID)
{
    const ChartRow& row = ChartManager::GetChart(chart).Row(parserID);
    std::vector<Reward> rewards;
    for (int n = 1;; ++n) {
        const std::string column = Format("Reward_{0}", n);
        if (!row.HasKey(column) || !row.HasValue(column))
            return rewards;
        rewards.push_back(Reward::GetReward(row.Text(column)));
    }
}
