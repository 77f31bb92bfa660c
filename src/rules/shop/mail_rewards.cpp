/*
 * Rewrites the id of each mail item into the text that Reward::GetReward parses, and treats what
 * that throws as an unreadable item. One such item empties the whole result, while a good whose
 * table row is gone is merely skipped.
 */
#include "rules/shop/mail_rewards.h"

#include "engine/text/strings.h"

#include <algorithm>

namespace {

constexpr std::string_view kAmountApart = "Reward:";

std::optional<Reward> ReadItem(const Shared::Item& item)
{
    std::string_view id = Trim(item.Id);
    const bool isAmountApart = EqualsIgnoreCase(id.substr(0, kAmountApart.size()), kAmountApart);
    if (isAmountApart)
        id = Trim(id.substr(kAmountApart.size()));
    if (id.empty() || item.Count < 1)
        return std::nullopt;
    std::string text(id);
    int64_t times = item.Count;
    // Without a slash the count becomes the second part: "Reward:20:105" with 5 gives "20/5/105",
    // and "Reward:20" gives "20/5". With one, as in "1/100", a count of 3 multiplies the amount to
    // 300 below.
    if (id.find('/') == id.npos) {
        if (!isAmountApart)
            return std::nullopt;
        std::ranges::replace(text, ':', '/');
        text.insert(std::min(text.find('/'), text.size()), "/" + std::to_string(item.Count));
        times = 1;
    }
    try {
        Reward reward = Reward::GetReward(text);
        // A good that is gone passes here, so that the caller can skip it instead of refusing the
        // mail.
        const bool isUnknown = !reward.IsGone() && reward.GetName().empty();
        if (reward.t == RewardType::InApp || isUnknown || reward.c <= 0 ||
            __builtin_mul_overflow(reward.c, times, &reward.c))
            return std::nullopt;
        return reward;
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

} // namespace

std::vector<Reward> ReadMailRewards(const Shared::Mail& mail)
{
    std::vector<Reward> rewards;
    for (const Shared::Item& item : mail.Items) {
        const std::optional<Reward> reward = ReadItem(item);
        if (!reward)
            return {};
        if (!reward->IsGone()) // newer tables may have dropped it since the mail was sent
            rewards.push_back(*reward);
    }
    return rewards;
}
