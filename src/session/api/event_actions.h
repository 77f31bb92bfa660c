// Quests, passes, attendance and the events of the month. Rewards among which the player may choose travel with his
// choice.
#pragma once

#include "rules/items/item_types.h"
#include "rules/quests/quest_types.h"
#include "rules/save/counter_types.h"
#include "rules/save/passes.h"
#include "session/api/api.h"

#include <map>

namespace API {

// ---- Bingo and the dice board

inline Task<ApiCallBack> ResetBingo(int addReset)
{
    return TryRunOrvaneGameAction("resetbingo", JsonObject{{"addReset", addReset}});
}
inline Task<ApiCallBack> DrawBingo(int ticket)
{
    return TryRunOrvaneGameAction("drawbingo", JsonObject{{"ticket", ticket}});
}
inline Task<ApiCallBack> GetExtraBoxReward(ItemGrade g)
{
    return TryRunOrvaneGameAction("getbingostepreward", JsonObject{{"grade", g}});
}
inline Task<ApiCallBack> BuyBingoTicket(int cnt)
{
    return TryRunOrvaneGameAction("buybingoticket", JsonObject{{"cnt", cnt}});
}
inline Task<ApiCallBack> BingoShopExchange(int id)
{
    return TryRunOrvaneGameAction("bingoshopexchange", JsonObject{{"id", id}});
}
Task<ApiCallBack> RollDice(int cnt); // `list` is the way of the token, `etc` the last die
Task<ApiCallBack> GetBoardStackReward(int id, std::vector<Reward> rewards);
inline Task<ApiCallBack> BuyBoardTicket(int cnt)
{
    return TryRunOrvaneGameAction("buyboardticket", JsonObject{{"cnt", cnt}});
}

// ---- Quests and attendance

Task<ApiCallBack> GetQuestScoreReward(QuestSort sort, std::vector<int> l_idx);
inline Task<ApiCallBack> GetQuestElementReward(QuestSort sort, QuestType type)
{
    return TryRunOrvaneGameAction("getquestelementreward", JsonObject{{"sort", sort}, {"questType", type}});
}
inline Task<ApiCallBack> GetQuestAllReward(QuestSort sort)
{
    return TryRunOrvaneGameAction("getquestallreward", JsonObject{{"sort", sort}});
}
inline Task<ApiCallBack> QuestAD(QuestSort sort, QuestType type, TimerType timer)
{
    return TryRunOrvaneGameAction("questad", JsonObject{{"sort", sort}, {"questType", type}, {"timerType", timer}});
}
// For what only the client sees: signing in, linking an account, inviting. Others are refused at once, without a name.
Task<ApiCallBack> AchieveMission(std::map<MissionType, int> quests);
inline Task<ApiCallBack> LoginMission()
{
    return TryRunOrvaneGameAction("loginmission");
}
inline Task<ApiCallBack> Attend(int sort)
{
    return TryRunOrvaneGameAction("attend", JsonObject{{"sort", sort}});
}

// ---- Passes and gifts

Task<ApiCallBack> GetPassReward(PassSort sort, PassKind kind, int passID, std::vector<Reward> resolvedRewards);
Task<ApiCallBack> GetAllPassReward(PassKind kind, int score, std::vector<Reward> resolvedRewards);
inline Task<ApiCallBack> GetSeasonPassExtraBox()
{
    return TryRunOrvaneGameAction("getseasonpassextrabox");
}
inline Task<ApiCallBack> BuySeasonPassScore(PassKind kind, int score) // which he has now
{
    return TryRunOrvaneGameAction("buyseasonpassscore", JsonObject{{"kind", kind}, {"score", score}});
}
inline Task<ApiCallBack> GetEvent2Reward(int idx)
{
    return TryRunOrvaneGameAction("getevent2reward", JsonObject{{"id", idx}});
}
Task<ApiCallBack> GetEventApologyReward(int idx, std::vector<Reward> rewards);

// A finished event pass begins anew, on this device until the next save comes.
bool IsPassRewardAllGet(PassKind kind);
void CheckPassClear(PassKind kind);

} // namespace API
