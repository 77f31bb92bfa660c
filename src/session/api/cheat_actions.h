// What developers may do to their own saves. Only a service that was started for developers does it.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/counter_types.h"
#include "session/api/api.h"
#include "session/cloud/special_action.h"

namespace API {

inline constexpr Operation<int> Cheat_ClearMap{"cheatclearmap", "id"};
inline constexpr Operation<TimerType> Cheat_ClearTimer{"cheatcleartimer", "timerType"};
inline const SpecialAction grantRewards{"cheatgrantrewards", {.tellsReason = true}};
inline Task<ApiCallBack> Cheat_GrantRewards(const std::vector<Reward>& rewards)
{
    return TryRunOrvaneGameAction(grantRewards, JsonObject{{"rewards", ToJson(rewards)}});
}
inline Task<ApiCallBack> Cheat_GrantCurrentWeeklyRankRewardMail()
{
    return TryRunOrvaneGameAction(grantRewards, JsonObject{{"rewards", JsonList()}, {"weeklyRankMail", true}});
}
inline constexpr Operation<int> Cheat_OpenContents{"cheatopencontents", "cnt"}; // as after so many battles
inline constexpr Operation<MissionType, int> Cheat_AchieveMission{"cheatachievemission", "missionType", "count"};
inline constexpr Operation<> Cheat_PiggyFill{"cheatpiggyfill"};
inline constexpr Operation<> Cheat_PiggySkip12H{"cheatpiggyskip12h"};
inline constexpr Operation<> Cheat_ClearGuideMission{"cheatclearguidemission"};
// To the player's guild, as if he had brought them.
inline constexpr Operation<int, int> ContributeGuildGoods{"cheatguildgoods", "exp", "runes"};

} // namespace API
