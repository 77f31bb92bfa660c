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
inline Task<ApiCallBack> BuyTicket(ShopID shop)
{
    return TryRunOrvaneGameAction("buyticket", JsonObject{{"shopId", shop}});
}
Task<ApiCallBack> OpenBox_HeroUnit(ShopID shop, RewardType cost, bool isAd, int count);
Task<ApiCallBack> OpenBox_Item(ShopID shop, RewardType cost, bool isAd, int count);
// `drawn` is the shop's `i` when the player chose: another one has other goods.
inline Task<ApiCallBack> BuyDailyShop(int idx, int drawn)
{
    return TryRunOrvaneGameAction("buydailyshop", JsonObject{{"idx", idx}, {"drawn", drawn}});
}
inline Task<ApiCallBack> ResetDailyShop(bool isAds)
{
    return TryRunOrvaneGameAction("resetdailyshop", JsonObject{{"isAds", isAds}});
}
inline Task<ApiCallBack> FirstBuyPackage()
{
    return TryRunOrvaneGameAction("firstbuypackage");
}

// ---- The account

// Only of the guild: its daily check, and the time until a player may join again.
Task<ApiCallBack> DoTimer(TimerType timer);
inline Task<ApiCallBack> ChangeCountry(SystemLanguage lan)
{
    return TryRunOrvaneGameAction("changecountry", JsonObject{{"lan", lan}});
}
Task<ApiCallBack> ChangeNickname(std::string nickName); // the first time for nothing
Task<> RefreshNickname();                               // the account has another one, when an answer was lost

} // namespace API
