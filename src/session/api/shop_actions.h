// What is bought, drawn and changed in the lobby.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/counter_types.h"
#include "rules/shop/shop_id.h"
#include "rules/text/system_language.h"
#include "session/api/api.h"

namespace API {

inline Task<ApiCallBack> ShopAD(ShopID shop, TimerType timer)
{
    return TryRunOrvaneGameAction(
        "shopad",
        JsonObject{{"shopId", shop}, {"timerType", timer}, {"missionType", MissionType::None}, {"missionCount", 0}});
}
inline constexpr Operation<ShopID> BuyTicket{"buyticket", "shopId"};
Task<ApiCallBack> OpenBox_HeroUnit(ShopID shop, RewardType cost, bool isAd, int count);
Task<ApiCallBack> OpenBox_Item(ShopID shop, RewardType cost, bool isAd, int count);
// `drawn` is the shop's `i` when the player chose: another one has other goods.
inline constexpr Operation<int, int> BuyDailyShop{"buydailyshop", "idx", "drawn"};
inline constexpr Operation<bool> ResetDailyShop{"resetdailyshop", "isAds"};
inline constexpr Operation<> FirstBuyPackage{"firstbuypackage"};

// Shows in the lobby what nobody waits for any more, when the player is done with what he is doing there.
Task<> ShowLate(std::vector<Reward> rewards);

// ---- The account

// For the guild's two timers only: the daily check-in, and the time until a player may join a guild again.
Task<ApiCallBack> DoTimer(TimerType timer);
inline constexpr Operation<SystemLanguage> ChangeCountry{"changecountry", "lan"};
Task<ApiCallBack> ChangeNickname(std::string nickName); // the first change is free
Task<> RefreshNickname();                               // reads it from the account, as an answer may have been lost

} // namespace API
