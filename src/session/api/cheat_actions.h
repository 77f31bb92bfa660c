// What developers may do to their own saves. Every other service refuses.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/counter_types.h"
#include "session/api/api.h"
#include "session/cloud/special_action.h"

namespace API {

inline Task<ApiCallBack> Cheat_ClearMap(int id)
{
    return TryRunOrvaneGameAction("cheatclearmap", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> Cheat_ClearTimer(TimerType timerType)
{
    return TryRunOrvaneGameAction("cheatcleartimer", JsonObject{{"timerType", timerType}});
}
inline const SpecialAction grantRewards{"cheatgrantrewards", {.tellsReason = true}};
inline Task<ApiCallBack> Cheat_GrantRewards(const std::vector<Reward>& rewards)
{
    return TryRunOrvaneGameAction(grantRewards, JsonObject{{"rewards", ToJson(rewards)}});
}
inline Task<ApiCallBack> Cheat_GrantCurrentWeeklyRankRewardMail()
{
    return TryRunOrvaneGameAction(grantRewards, JsonObject{{"rewards", JsonList()}, {"weeklyRankMail", true}});
}
inline Task<ApiCallBack> Cheat_OpenContents(int count) // as after so many battles
{
    return TryRunOrvaneGameAction("cheatopencontents", JsonObject{{"cnt", count}});
}
inline Task<ApiCallBack> Cheat_AchieveMission(MissionType missionType, int count)
{
    return TryRunOrvaneGameAction("cheatachievemission", JsonObject{{"missionType", missionType}, {"count", count}});
}
inline Task<ApiCallBack> Cheat_PiggyFill()
{
    return TryRunOrvaneGameAction("cheatpiggyfill");
}
inline Task<ApiCallBack> Cheat_PiggySkip12H()
{
    return TryRunOrvaneGameAction("cheatpiggyskip12h");
}
inline Task<ApiCallBack> Cheat_ClearGuideMission()
{
    return TryRunOrvaneGameAction("cheatclearguidemission");
}
inline Task<ApiCallBack> ContributeGuildGoods(int exp, int runes) // to the player's guild, as if he had brought them
{
    return TryRunOrvaneGameAction("cheatguildgoods", JsonObject{{"exp", exp}, {"runes", runes}});
}

} // namespace API
