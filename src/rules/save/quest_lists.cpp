/*
 * Counts progress per quest, decides what can be claimed and empties a list when its period is
 * over. Targets, rewards, scores and the sort a quest belongs to come from the quest chart; the
 * save holds progress and claims. Subclasses change when a period ends, and the guide list also
 * limits which quest may count. CheckInit has to run before timers and progress, since it sets the
 * start date and the sort they rely on.
 */
#include "rules/save/quest_lists.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/shop/shop_rules.h"

namespace Quests {

namespace {

constexpr QuestType kFirstGuide{1700};
constexpr QuestType kLastGuide{2000};

const ChartRow* FindRow(QuestType t)
{
    return ChartManager::GetChart(Chart::Chart_Quest).Find(t);
}

const ChartRow& Row(QuestType t)
{
    return ChartManager::GetChart(Chart::Chart_Quest).Row(static_cast<int>(t));
}

} // namespace

int QuestElement::GetMaxLv() const
{
    return Row(t).Int("MaxLv");
}

void Quest::CheckInit(DateTime now)
{
    sort = ownSort;
    if (l.empty())
        l = MainUiHelper::DateTimeToString(now);
}

void Quest::ResetQuest(DateTime now)
{
    l = MainUiHelper::DateTimeToString(now);
    l_q.clear();
    l_g.clear();
}

TimeSpan Quest::GetLeftTime(DateTime) const
{
    return {};
}

bool Quest::CheckTimer(DateTime now)
{
    // At exactly zero the period still runs, which also keeps lists with the base GetLeftTime from
    // resetting. However many periods were missed, one reset is enough, as it starts from now.
    if (GetLeftTime(now).ticks >= 0)
        return false;
    ResetQuest(now);
    return true;
}

void Quest::AchieveQuest(QuestType t, int count)
{
    const ChartRow* row = FindRow(t);
    // Tested before GetElement, so a quest of another list leaves no empty element in this one.
    if (!row || static_cast<QuestSort>(row->Int("Kind")) != sort)
        return;
    int& progress = GetElement(t).c;
    // A row with Max "1" keeps the best single count: progress 5 stays 5 after a count of 3 and
    // becomes 8 after 8. Other rows add up, so 5 and 3 give 8.
    progress = row->Text("Max") == "1" ? std::max(progress, count) : progress + count;
}

QuestElement& Quest::GetMissionReward(QuestType t)
{
    QuestElement& element = GetElement(t);
    element.g = true;
    return element;
}

bool Quest::IsAbleToGet(QuestType t) const
{
    const QuestElement* element = FindEntry(l_q, t, &QuestElement::t);
    // The chart is tested first because GetTargetValue needs the row. A quest without an element
    // counts as progress 0.
    return HasQuestChart(t) && !(element && element->g) && (element ? element->c : 0) >= GetTargetValue(t);
}

bool Quest::IsQuestGetAble() const
{
    return std::ranges::any_of(l_q, [this](const QuestElement& element) { return IsAbleToGet(element.t); });
}

std::vector<Reward> Quest::GetAllReward()
{
    std::vector<Reward> rewards;
    for (size_t i = 0; i < l_q.size(); ++i) { // claiming may add elements
        // Copied rather than referenced: claiming a guide mission can add the next one's element
        // and move the vector. The loop reads the size anew, so the added element gets its turn
        // too.
        const QuestType t = l_q[i].t;
        if (!IsAbleToGet(t))
            continue;
        std::ranges::copy(GetQuestRewards(t), std::back_inserter(rewards));
        GetMissionReward(t);
    }
    return rewards;
}

// Summed from the claimed elements on each call, so a reset brings it back to 0 without further
// work.
int Quest::GetScore() const
{
    int score = 0;
    for (const QuestElement& element : l_q)
        if (const ChartRow* row = element.g ? FindRow(element.t) : nullptr)
            score += row->Int("Score");
    return score;
}

bool Quest::HasQuestChart(QuestType t)
{
    return FindRow(t) != nullptr;
}

int Quest::GetTargetValue(QuestType t)
{
    return Row(t).Int("Value_1");
}

std::vector<Reward> Quest::GetQuestRewards(QuestType t)
{
    return ShopRules::GetRewards(Chart::Chart_Quest, static_cast<int>(t));
}

Reward Quest::GetReward(QuestType t, int idx)
{
    // Chart columns count from 1, so index 0 reads Reward_1.
    return Reward::GetReward(Row(t).Text(Format("Reward_{0}", idx + 1)));
}

TimeSpan DailyQuest::GetLeftTime(DateTime now) const
{
    return MainUiHelper::GetNextDay(MainUiHelper::StringToDateTime(l)) - now;
}

TimeSpan WeeklyQuest::GetLeftTime(DateTime now) const
{
    return MainUiHelper::GetNextWeek(MainUiHelper::StringToDateTime(l)) - now;
}

void GuideMission::CheckInit(DateTime now)
{
    Quest::CheckInit(now);
    if (parserID == QuestType{})
        parserID = kFirstGuide;
    FindCurrent();
}

void GuideMission::AchieveQuest(QuestType t, int count)
{
    const ChartRow* row = FindRow(t);
    // Rows with Etc 1 gather progress before their turn; for the others, what happens while they
    // are not current is not counted.
    if (row && (t == parserID || row->Int("Etc") == 1))
        Quest::AchieveQuest(t, count);
}

QuestElement& GuideMission::GetMissionReward(QuestType t)
{
    Quest::GetMissionReward(t);
    // Missions that count early can be claimed out of turn; the ones between must not be skipped.
    FindCurrent();
    // Looked up again, since FindCurrent may have added an element and left the earlier reference
    // dangling.
    return GetElement(t);
}

void GuideMission::FindCurrent()
{
    // With 1700 and 1701 claimed and 1702 not, this stops at 1702 and leaves an element for it in
    // the list. The chart test comes before GetElement, so an id without a row gets none.
    while (HasQuestChart(parserID) && parserID <= kLastGuide && GetElement(parserID).g)
        parserID = static_cast<QuestType>(static_cast<int>(parserID) + 1);
}

const std::array<Reward, GuildQuest::SCORE_THRESHOLDS.size()>& GuildQuest::SCORE_REWARDS()
{
    // Matches SCORE_THRESHOLDS by index: 200 points open the first three.
    static const std::array rewards = {
        Reward::GetReward(RewardType::Dia, 2000, 0, 0, 0, 0),
        Reward::GetReward(RewardType::Sotang, 20, 0, 0, 0, 0),
        Reward::GetReward(RewardType::RandKelmirCreaturePipe, 1, 4, 0, 0, 0),
        Reward::GetReward(RewardType::RandUnit, 1, 4, 0, 0, 0),
        Reward::GetReward(RewardType::ItemBox_All, 4, 0, 0, 0, 0),
    };
    return rewards;
}

bool GuildQuest::IsScoreRewardGetAble(int idx, int points) const
{
    // A negative index becomes a huge number here and fails the size test.
    const auto step = static_cast<size_t>(idx);
    return step < SCORE_THRESHOLDS.size() && !IsRewardGet(idx) && points >= SCORE_THRESHOLDS[step];
}

bool GuildQuest::IsTicker() const
{
    for (int idx = 0; idx < static_cast<int>(SCORE_THRESHOLDS.size()); ++idx)
        if (IsScoreRewardGetAble(idx))
            return true;
    return IsQuestGetAble();
}

} // namespace Quests
