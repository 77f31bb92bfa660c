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

QuestData::Quest& FindList(Player& player, QuestSort sort)
{
    const bool isOfGuild = sort == QuestSort::Guild || sort == QuestSort::GuildDaily;
    if (isOfGuild && Guilds::Of(player.call.database, player.call.userId).empty())
        throw Refusal{Shared::OVErrors::NotGuildMember};
    // Its missions bring points; what these have opened can still be claimed after the end.
    player.Require(sort != QuestSort::EventPass || !ServiceConfig::HasEnded("EvPassEnd", player.now));
    QuestData::Quest* list = player.save.QuestData.GetQuest(sort);
    player.Require(list);
    return *list;
}

struct Element
{
    QuestSort sort{};
    QuestType questType{};
    RECORD(sort, questType);
};

void GetElementReward(Player& player, const Element& body)
{
    QuestData::Quest& list = FindList(player, body.sort);
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Quest).Find(body.questType);
    player.Require(row && static_cast<QuestSort>(row->Int("Kind")) == body.sort && list.IsAbleToGet(body.questType));
    list.GetMissionReward(body.questType);
    player.Grant(QuestData::Quest::GetQuestRewards(body.questType));
}
const Action getElementReward{"getquestelementreward", &GetElementReward};

struct List
{
    QuestSort sort{};
    RECORD(sort);
};

void GetAllReward(Player& player, const List& body)
{
    QuestData::Quest& list = FindList(player, body.sort);
    player.Require(list.IsQuestGetAble());
    player.Grant(list.GetAllReward());
}
const Action getAllReward{"getquestallreward", &GetAllReward};

struct Score
{
    QuestSort sort{};
    std::vector<int> l_idx;
    RECORD(sort, l_idx);
};

void GetScoreReward(Player& player, const Score& body)
{
    constexpr int kRewards = 901; // row of the contents rewards
    constexpr int kPoints = 20;   // between two milestones
    player.Require(body.sort == QuestSort::HNewGrowth && !body.l_idx.empty());
    QuestData::Quest& list = player.save.QuestData.n_h_26_10;
    const std::vector<Reward> rewards = ShopRules::GetContentsReward(kRewards);
    for (const int step : body.l_idx) {
        player.Require(step >= 0 && step < std::ssize(rewards) && !list.IsRewardGet(step) &&
                       list.GetScore() >= kPoints * (step + 1));
        list.GetReward(step);
        player.Grant(rewards[static_cast<size_t>(step)]);
    }
}
const Action getScoreReward{"getquestscorereward", &GetScoreReward};

struct AdMission
{
    QuestSort sort{};
    QuestType questType{};
    TimerType timerType{};
    RECORD(sort, questType, timerType);

    bool operator==(const AdMission&) const = default;
};

// The events' ad missions lie outside their lists: watching is all there is to do.
void WatchQuestAd(Player& player, const AdMission& body)
{
    constexpr AdMission kMissions[] = {{QuestSort::BingoMission, QuestType{606}, TimerType::BingoMission},
                                       {QuestSort::BoardMission, QuestType{632}, TimerType::BoardMission}};
    player.Require(Contains(kMissions, body));
    player.UseTimer(body.timerType);
    QuestData::QuestElement& mission = player.save.QuestData.GetQuestElement(body.sort, body.questType);
    mission.c = 1;
    mission.g = true;
    player.Grant(QuestData::Quest::GetQuestRewards(body.questType));
    player.Count(Act::WatchAd);
}
const Action questAd{"questad", &WatchQuestAd};

struct Track
{
    int sort = 0;
    RECORD(sort);
};

void Attend(Player& player, const Track& body)
{
    player.Require(body.sort == 0 || body.sort == 1);
    const std::vector<Reward> gifts = GetAttendanceGifts(body.sort);
    QuestData::Attendance& attendance = player.save.QuestData.GetAttendance(body.sort);
    player.Require(attendance.IsAbleToGet(player.now) && !gifts.empty());
    attendance.Attend(player.now);
    player.Grant(gifts.at(static_cast<size_t>(attendance.d - 1)));
    player.Count(Act::Attend);
}
const Action attend{"attend", &Attend};

} // namespace
