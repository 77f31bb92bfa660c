/*
 * Parses reward texts, adds up equal goods and tells whether the charts still know a good. Parsing
 * leaves -1 for missing parts where rewards built in code mostly have 0, so comparing goods has to
 * level the two out before amounts can be summed.
 */
#include "rules/shop/reward.h"

#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace {

bool IsSameGood(const Reward& a, const Reward& b)
{
    // Thus "20/5", whose id is -1, and a reward built in code with id 0 count as the same good.
    const auto kind = [](const Reward& reward) { // a part that its text left out is -1, elsewhere 0
        return std::array{static_cast<int>(reward.t), std::max(reward.id, 0), std::max(reward.e, 0),
                          std::max(reward.e2, 0), std::max(reward.e3, 0)};
    };
    return a.data.empty() && b.data.empty() && kind(a) == kind(b); // a whole item is one of its own
}

} // namespace

std::vector<Reward> Reward::Combine(const std::vector<Reward>& portions)
{
    std::vector<Reward> sums;
    for (const Reward& portion : portions) {
        auto* sum = FindIf(sums, [&portion](const Reward& other) { return IsSameGood(other, portion); });
        if (!sum)
            sums.push_back(portion);
        else
            sum->c += portion.c;
    }
    return sums;
}

Reward Reward::GetReward(RewardType t, int64_t count, int id, int id2, int id3, int id4)
{
    return {t, id, id2, id3, id4, count, ""};
}

Reward Reward::GetReward(std::string_view parser)
{
    const auto parts = Split(parser, '/');
    std::array<int, 6> numbers;
    numbers.fill(-1);
    // Runs at least twice, so that "20" without a count throws instead of yielding a count of -1.
    // Parts after the sixth are not read.
    for (size_t i = 0; i < std::max<size_t>(parts.size(), 2) && i < numbers.size(); ++i) {
        const auto number = i < parts.size() ? ParseInt(parts[i]) : std::nullopt;
        if (!number)
            throw std::invalid_argument("bad reward text \"" + std::string(parser) + "\"");
        numbers[i] = *number;
    }
    return GetReward(static_cast<RewardType>(numbers[0]), numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]);
}

bool Reward::IsGone() const
{
    constexpr std::pair<RewardType, Chart> kTables[] = {
        {RewardType::Item, Chart::Chart_Item},     {RewardType::Unit, Chart::Chart_Unit},
        {RewardType::Hero, Chart::Chart_Unit},     {RewardType::Skin, Chart::Chart_Skin},
        {RewardType::Kelmir, Chart::Chart_Kelmir}, {RewardType::GuildCollection, Chart::Chart_GuildStatue}};
    // Kinds without an entry here, such as Dia, are never gone, whatever their id.
    const auto* table = FindEntry(kTables, t, &std::pair<RewardType, Chart>::first);
    return table && !ChartManager::IsIDExist(table->second, id);
}
