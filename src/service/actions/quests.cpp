// Rewards of the quest lists, and of coming every day.
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/attendance.h"
#include "rules/quests/quest_helper.h"
#include "rules/shop/shop_rules.h"
#include "service/actions/action.h"
#include "service/guilds/guilds.h"
#include "service/remote_config.h"

namespace {

// The guild lists need a membership, looked up by the caller's own id, and are refused with an
// error of their own. The other refusals go through Require. A sort for which the save has no list
// is refused before the pointer is turned into a reference, so callers can use the result
// unchecked.
QuestData::Quest& FindList(Player& player, QuestSort sort)
{
    const bool isOfGuild = sort == QuestSort::Guild || sort == QuestSort::GuildDaily;
    if (isOfGuild && Guilds::Of(player.call.database, player.call.userId).empty())
        throw Refusal{Shared::OVErrors::NotGuildMember};
    // The event pass's missions end with the event. Gifts that their points have opened can still be claimed.
    player.Require(sort != QuestSort::EventPass || !ServiceConfig::HasEnded("EvPassEnd", player.now));
    QuestData::Quest* list = player.save.QuestData.GetQuest(sort);
    player.Require(list);
    return *list;
}

void GetElementReward(Player& player, QuestSort sort, QuestType quest)
{
    QuestData::Quest& list = FindList(player, sort);
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Quest).Find(quest);
    // The row's Kind has to equal the sort that was sent. Otherwise a guild or event quest could
    // be claimed under another sort, past the checks in FindList. The row is tested first because
    // Find can give null.
    player.Require(row && static_cast<QuestSort>(row->Int("Kind")) == sort && list.IsAbleToGet(quest));
    list.GetMissionReward(quest);
    player.Grant(QuestData::Quest::GetQuestRewards(quest));
}
const Action getElementReward{"getquestelementreward", &GetElementReward, "sort", "questType"};

void GetAllReward(Player& player, QuestSort sort)
{
    QuestData::Quest& list = FindList(player, sort);
    player.Require(list.IsQuestGetAble());
    player.Grant(list.GetAllReward());
}
const Action getAllReward{"getquestallreward", &GetAllReward, "sort"};

void GetScoreReward(Player& player, QuestSort sort, const std::vector<int>& steps)
{
    constexpr int kRewards = 901; // row of the contents rewards
    constexpr int kPoints = 20;   // between two milestones
    // Only this sort is accepted, so its list is taken straight from the save instead of through
    // FindList.
    player.Require(sort == QuestSort::HNewGrowth && !steps.empty());
    QuestData::Quest& list = player.save.QuestData.n_h_26_10;
    const std::vector<Reward> rewards = ShopRules::GetContentsReward(kRewards);
    // Steps count from 0: step 0 needs 20 points, step 4 needs 20 * 5 = 100. Checking and claiming
    // alternate, so a step that is sent twice is tested against what its first claim left behind.
    for (const int step : steps) {
        player.Require(step >= 0 && step < std::ssize(rewards) && !list.IsRewardGet(step) &&
                       list.GetScore() >= kPoints * (step + 1));
        list.GetReward(step);
        player.Grant(rewards[static_cast<size_t>(step)]);
    }
}
const Action getScoreReward{"getquestscorereward", &GetScoreReward, "sort", "l_idx"};

struct AdMission
{
    QuestSort sort{};
    QuestType questType{};
    TimerType timerType{};
    RECORD(sort, questType, timerType);

    // Contains needs this to compare a whole request with the table of missions.
    bool operator==(const AdMission&) const = default;
};

// Missions of the events that only ask for an ad. They aren't in the quest lists, and watching completes them.
void WatchQuestAd(Player& player, const AdMission& body)
{
    constexpr AdMission kMissions[] = {{QuestSort::BingoMission, QuestType{606}, TimerType::BingoMission},
                                       {QuestSort::BoardMission, QuestType{632}, TimerType::BoardMission}};
    // All three values must match one entry, so the timer of one mission can't pay for the other.
    player.Require(Contains(kMissions, body));
    player.UseTimer(body.timerType);
    QuestData::QuestElement& mission = player.save.QuestData.GetQuestElement(body.sort, body.questType);
    mission.c = 1;
    mission.g = true;
    player.Grant(QuestData::Quest::GetQuestRewards(body.questType));
    player.Count(Act::WatchAd);
}
const Action questAd{"questad", &WatchQuestAd};

void Attend(Player& player, int track)
{
    player.Require(track == 0 || track == 1);
    const std::vector<Reward> gifts = GetAttendanceGifts(track);
    QuestData::Attendance& attendance = player.save.QuestData.GetAttendance(track);
    player.Require(attendance.IsAbleToGet(player.now) && !gifts.empty());
    attendance.Attend(player.now);
    // The index is read after Attend has run. It counts from 1, so 1 picks the first gift, and
    // at() throws for a value outside the list.
    player.Grant(gifts.at(static_cast<size_t>(attendance.d - 1)));
    player.Count(Act::Attend);
}
const Action attend{"attend", &Attend, "sort"};

} // namespace
