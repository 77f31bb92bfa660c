// The guild shop: twelve goods a day, drawn from its table by the guild and the date. Members see the same goods in the
// same slots, and the service draws them again when one is bought.
#pragma once

#include "rules/shop/reward.h"
#include "rules/text/date_time.h"

#include <string_view>
#include <vector>

struct GuildShopProduct
{
    int p_id = 0; // row of the table
    int id = 0;
    int id2 = 0;
    int c = 0;
    int e = 0;

    Reward GetReward() const { return Reward::GetReward(GetRewardType(), c, id, e, id2, 0); }
    RewardType GetRewardType() const;
    RewardType GetCostType() const;
    int GetPrice() const;

    bool operator==(const GuildShopProduct&) const = default;
};

namespace GuildShop {

inline constexpr int GUILD_SHOP_COUNT = 12;

std::vector<GuildShopProduct> GetGuildShopProducts(std::string_view guildInDate, DateTime serverTime); // by slot
int GetGuildShopSeed(std::string_view guildInDate, DateTime serverTime);
int GetGuildShopSlotRequiredLevel(int slotIdx); // of the guild

} // namespace GuildShop
