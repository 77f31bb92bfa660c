// What members do for their guild, and what it gives them. All of it is in the save and in GuildCache when a call
// returns: contributions, runes, quest points, places and the collection.
#pragma once

#include "rules/guild/guild_shop.h"
#include "rules/guild/guild_statue_data.h"
#include "session/api/api.h"
#include "session/guild/guild_info.h"

#include <optional>
#include <utility>
#include <vector>

namespace API {

// The daily check-in is DoTimer(TimerType::GuildDailyCheck) (shop_actions.h); it also counts the attendance.
inline constexpr Operation<int> GuildDonate{"guilddonate", "cnt"};
GuildMemberActivity GetMyGuildActivity(); // how the player looks now
// Shows the other members how he looks. False without a guild.
Task<bool> UpdateMyGuildActivity();

Task<ApiCallBack> ExpandMaxMember(int currentMax); // GuildRules::GetExpandMemberCost is its price
Task<ApiCallBack> GetGuildQuestScoreReward(int idx);

// `drawn` is the day of the goods on the screen: those of another day are refused with kGuildShopDayOver, after which
// the game's clock is right again.
inline constexpr const char* kGuildShopDayOver = "GuildShopDayOver";
Task<ApiCallBack> BuyGuildShop(int slotIdx, DateTime drawn);

// ---- The collection: its master and his deputies choose and improve, the master draws

Task<ApiCallBack> SetGuildCollectionEquip(GuildCollectionSort sort, int type); // -1 takes off
Task<ApiCallBack> LvUpGuildCollection(GuildCollectionSort sort, int type);
using GuildCollectionDraw = std::vector<std::pair<GuildCollectionSort, int>>;
Task<std::optional<GuildCollectionDraw>> GachaGuildStatue(int count); // 1 or 5; tells the player when he can't

// ---- Gifts that members shared with all others by buying a pack. They lie in the mailbox, where they can be taken,
// too.

Task<std::optional<std::vector<GuildBoxMeta>>> GetUnclaimedGuildBoxes(); // none: nobody answered
Task<std::optional<std::vector<Reward>>> ClaimGuildBox(GuildBoxMeta box);

} // namespace API
