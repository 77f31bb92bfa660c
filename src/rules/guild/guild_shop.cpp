/*
 * Draws a day's goods for a guild from the guild shop chart and answers questions about their cost
 * and slots. The guild's key and the date make a seed, the seed steers weighted picks without
 * repeats, and each picked row becomes a product in slot order. A product keeps its row number, so
 * reward type, cost type and price are read from the chart again when asked for.
 */
#include "rules/guild/guild_shop.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/shop/shop_rules.h"

namespace {

constexpr int SHOP_UNLOCK_LEVELS[GuildShop::GUILD_SHOP_COUNT] = {1, 1, 1, 3, 5, 7, 9, 11, 13, 15, 20, 25};
// Stands for a slot that does not exist; it works only while it lies above the levels guilds can
// reach.
constexpr int kNever = 99;

const ChartRow& Row(int product)
{
    return ChartManager::GetChart(Chart::Chart_GuildShop).Row(product);
}

// Each draw moves the generator, so their order is part of the rule.
GuildShopProduct Draw(int row)
{
    const std::vector<std::string_view> range = Split(Row(row).Text("Reward_value"), '/');
    int count = ParseInt(range[0]).value_or(0);
    // A cell of "3/5" draws the count between 3 and 5, while a plain "3" is taken as it is and
    // leaves the generator alone.
    if (range.size() > 1)
        count = MainUiHelper::GetRandom(count, ParseInt(range[1]).value_or(0));
    const Reward good = ShopRules::DrawGood(Row(row));
    return {.p_id = row, .id = std::max(good.id, 0), .id2 = good.e2, .c = count, .e = good.e};
}

} // namespace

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
    // The date goes in as one number, 20250307 for 7 March 2025; the unsigned product may wrap,
    // which is harmless in a hash.
    return static_cast<int>((Fnv1a16(guildInDate) ^ static_cast<uint32_t>(date)) * kPrime);
}

std::vector<GuildShopProduct> GuildShop::GetGuildShopProducts(std::string_view guildInDate, DateTime serverTime)
{
    std::vector<int> rows;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_GuildShop))
        rows.push_back(row.id);
    // Sorted by id, so the order of rows in the chart cannot change the draw.
    std::ranges::sort(rows);
    std::vector<float> weights;
    for (const int row : rows)
        weights.push_back(Row(row).Float("Per"));

    const SeededDraw draw(GetGuildShopSeed(guildInDate, serverTime));
    std::vector<GuildShopProduct> products;
    while (products.size() < GUILD_SHOP_COUNT && !rows.empty()) {
        const int picked = MainUiHelper::Pick_Among_Possibility(weights);
        products.push_back(Draw(rows[static_cast<size_t>(picked)]));
        // Both lists lose the same place, so weights still match rows and no row comes twice; a
        // chart with fewer than twelve rows fills fewer slots.
        rows.erase(rows.begin() + picked);
        weights.erase(weights.begin() + picked);
    }
    return products;
}

int GuildShop::GetGuildShopSlotRequiredLevel(int slotIdx)
{
    return slotIdx >= 0 && slotIdx < GUILD_SHOP_COUNT ? SHOP_UNLOCK_LEVELS[slotIdx] : kNever;
}
