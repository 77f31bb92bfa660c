// Quests, passes, attendance and the events of the month. Where the player may choose a reward, his choice goes along.
#pragma once

#include "rules/items/item_types.h"
#include "rules/quests/quest_types.h"
#include "rules/save/passes.h"
#include "session/api/api.h"

#include <map>

enum class TimerType : int32_t;

namespace API {

// ---- Bingo and the dice board

inline constexpr Operation<int> ResetBingo{"resetbingo", "addReset"};
inline constexpr Operation<int> DrawBingo{"drawbingo", "ticket"};
inline constexpr Operation<ItemGrade> GetExtraBoxReward{"getbingostepreward", "grade"};
inline constexpr Operation<int> BuyBingoTicket{"buybingoticket", "cnt"};
inline constexpr Operation<int> BingoShopExchange{"bingoshopexchange", "id"};
Task<ApiCallBack> RollDice(int cnt); // `list` is the way of the token, `etc` the last die
inline constexpr Operation<int, Chosen> GetBoardStackReward{"getboardstackreward", "id", "rewards"};
inline constexpr Operation<int> BuyBoardTicket{"buyboardticket", "cnt"};

// ---- Quests and attendance

inline constexpr Operation<QuestSort, std::vector<int>> GetQuestScoreReward{"getquestscorereward", "sort", "l_idx"};
inline constexpr Operation<QuestSort, QuestType> GetQuestElementReward{"getquestelementreward", "sort", "questType"};
inline constexpr Operation<QuestSort> GetQuestAllReward{"getquestallreward", "sort"};
inline constexpr Operation<QuestSort, QuestType, TimerType> QuestAD{"questad", "sort", "questType", "timerType"};
// For what only the client sees: signing in, linking an account, inviting. Other missions fail without being sent.
Task<ApiCallBack> AchieveMission(std::map<MissionType, int> quests);
inline constexpr Operation<> LoginMission{"loginmission"};
inline constexpr Operation<int> Attend{"attend", "sort"};

// ---- Passes and gifts

inline constexpr Operation<PassSort, PassKind, int, Chosen> GetPassReward{"getpassreward", "sort", "kind", "passID",
                                                                          "rewards"};
inline constexpr Operation<PassKind, int, Chosen> GetAllPassReward{"getallpassreward", "kind", "score", "rewards"};
inline constexpr Operation<> GetSeasonPassExtraBox{"getseasonpassextrabox"};
inline constexpr Operation<PassKind, int> BuySeasonPassScore{"buyseasonpassscore", "kind", "score"}; // his score now
inline constexpr Operation<int> GetEvent2Reward{"getevent2reward", "id"};
inline constexpr Operation<int, Chosen> GetEventApologyReward{"geteventapologyreward", "id", "rewards"};

// A finished event pass begins anew, on this device until the next save comes.
bool IsPassRewardAllGet(PassKind kind);
void CheckPassClear(PassKind kind);

} // namespace API
