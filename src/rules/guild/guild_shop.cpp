#include "rules/guild/guild_shop.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/units/unit_helper.h"

namespace {

constexpr int SHOP_UNLOCK_LEVELS[GuildShop::GUILD_SHOP_COUNT] = {1, 1, 1, 3, 5, 7, 9, 11, 13, 15, 20, 25};
constexpr int kNever = 99;

const ChartRow& Row(int product)
{
    return ChartManager::GetChart(Chart::Chart_GuildShop).Row(product);
}

template <class T>
std::vector<int> Sorted(const std::vector<T>& list)
{
    std::vector<int> ids;
    for (const T& entry : list)
        ids.push_back(static_cast<int>(entry));
    std::ranges::sort(ids);
    return ids;
}

// What a good may turn out to be, where the table names only its kind and grade.
std::vector<int> Candidates(RewardType type, int grade)
{
    switch (type) {
    case RewardType::ItemScroll:
        return Sorted(ItemHelper::GetAllItemSorts());
    case RewardType::Item:
        return Sorted(ItemHelper::GetCandidates(ItemAcquisition::All, static_cast<ItemGrade>(grade)));
    case RewardType::Unit:
        return Sorted(UnitHelper::GetGradeUnits(static_cast<UnitGrade>(grade)));
    case RewardType::Hero:
        return Sorted(HeroHelper::GetGradeHeroes(static_cast<HeroGrade>(grade)));
    case RewardType::Kelmir: {
        std::vector<int> parts;
        for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe})
            std::ranges::copy(Sorted(KelmirHelper::GetAllKelmirForDraw(sort, grade)), std::back_inserter(parts));
        return parts;
    }
    case RewardType::GuildCollection:
        return Sorted(GuildStatueHelper::GetParserIDs(static_cast<GuildCollectionSort>(grade / 10), grade % 10));
    default:
        return {};
    }
}

// Each draw moves the generator, so their order is part of the rule.
GuildShopProduct Draw(int row)
{
    GuildShopProduct product{.p_id = row};
    const std::vector<std::string_view> range = Split(Row(row).Text("Reward_value"), '/');
    product.c = ParseInt(range[0]).value_or(0);
    if (range.size() > 1)
        product.c = MainUiHelper::GetRandom(product.c, ParseInt(range[1]).value_or(0));
    if (const std::optional<int> fixed = ParseInt(Row(row).Text("RewardID"))) {
        product.id = *fixed;
        return product;
    }
    product.e = Row(row).Int("Grade");
    const std::vector<int> candidates = Candidates(product.GetRewardType(), product.e);
    if (!candidates.empty())
        product.id = PickOne(candidates);
    product.id2 = product.GetRewardType() == RewardType::Item && !candidates.empty() ? 1 : 0;
    return product;
}

} // namespace

Reward GuildShopProduct::GetReward() const
{
    return Reward::GetReward(GetRewardType(), c, id, e, id2, 0);
}

RewardType GuildShopProduct::GetRewardType() const
{
    return static_cast<RewardType>(Row(p_id).Int("Reward"));
}

RewardType GuildShopProduct::GetCostType() const
{
    return static_cast<RewardType>(Row(p_id).Int("CostType"));
}

int GuildShopProduct::GetPrice() const
{
    return Row(p_id).Int("Price");
}

int GuildShop::GetGuildShopSeed(std::string_view guildInDate, DateTime serverTime)
{
    constexpr uint32_t kPrime = 16777619;
    const int date = serverTime.Year() * 10000 + serverTime.Month() * 100 + serverTime.Day();
    return static_cast<int>((Fnv1a16(guildInDate) ^ static_cast<uint32_t>(date)) * kPrime);
}

std::vector<GuildShopProduct> GuildShop::GetGuildShopProducts(std::string_view guildInDate, DateTime serverTime)
{
    std::vector<int> rows;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_GuildShop))
        rows.push_back(row.id);
    std::ranges::sort(rows);
    std::vector<float> weights;
    for (const int row : rows)
        weights.push_back(Row(row).Float("Per"));

    const SeededDraw draw(GetGuildShopSeed(guildInDate, serverTime));
    std::vector<GuildShopProduct> products;
    while (products.size() < GUILD_SHOP_COUNT && !rows.empty()) {
        const int picked = MainUiHelper::Pick_Among_Possibility(weights);
        products.push_back(Draw(rows[static_cast<size_t>(picked)]));
        rows.erase(rows.begin() + picked);
        weights.erase(weights.begin() + picked);
    }
    return products;
}

int GuildShop::GetGuildShopSlotRequiredLevel(int slotIdx)
{
    return slotIdx >= 0 && slotIdx < GUILD_SHOP_COUNT ? SHOP_UNLOCK_LEVELS[slotIdx] : kNever;
}
