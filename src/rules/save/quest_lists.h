// Quest lists. A list's period starts at `l`; the first look after it has ended empties the list, and the next period
// runs from that look on. Elements appear when they are first asked for, so references to them last for one call. One
// whose row the tables lack rests: should the row come back, it goes on, and what was claimed stays claimed.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/quests/quest_types.h"
#include "rules/shop/reward.h"
#include "rules/text/date_time.h"

#include <array>
#include <string>
#include <vector>

namespace Quests {

struct QuestElement
{
    QuestType t{};
    int c = 0;      // progress
    bool g = false; // reward claimed
    int l = 0;      // the server's; carried
    RECORD(t, c, g, l);

    int GetMaxLv() const;
};

struct Quest
{
    virtual ~Quest() = default;

    std::string l;
    std::vector<QuestElement> l_q;
    std::vector<int> l_g; // score rewards claimed, from 0
    QuestSort sort{};
    RECORD(l, l_q, l_g, sort);

    explicit Quest(QuestSort own) : ownSort(own) {}

    virtual void CheckInit(DateTime now);
    virtual void ResetQuest(DateTime now);
    virtual TimeSpan GetLeftTime(DateTime now) const; // zero: never ends
    bool CheckTimer(DateTime now);                    // true when a new period began

    virtual void AchieveQuest(QuestType t, int count); // only rows of this list's sort count
    virtual QuestElement& GetMissionReward(QuestType t);
    virtual bool IsTicker() const { return IsQuestGetAble(); }

    QuestSort GetSort() const { return sort; }
    std::vector<QuestElement>& GetList() { return l_q; }
    QuestElement& GetElement(QuestType t) { return FindOrAdd(l_q, t, &QuestElement::t); }
    bool IsComplete(QuestType t) { return GetElement(t).g; }
    bool IsAbleToGet(QuestType t) const;
    bool IsQuestGetAble() const;
    std::vector<Reward> GetAllReward(); // claims all that can be claimed

    int GetMaxScore() const { return 100; }
    int GetScore() const;
    bool IsRewardGet(int idx) const { return Contains(l_g, idx); }
    void GetReward(int idx) { l_g.push_back(idx); }

    static bool HasQuestChart(QuestType t);
    static int GetTargetValue(QuestType t);
    static std::vector<Reward> GetQuestRewards(QuestType t);
    static Reward GetReward(QuestType t, int idx);

protected:
    Quest(const Quest&) = default;
    Quest& operator=(const Quest&) = default;

private:
    QuestSort ownSort; // what `sort` becomes, whatever was stored
};

struct DailyQuest : Quest // the base of all that end at midnight
{
    using Quest::Quest;
    TimeSpan GetLeftTime(DateTime now) const override;
};

struct WeeklyQuest : Quest
{
    using Quest::Quest;
    TimeSpan GetLeftTime(DateTime now) const override; // Sunday 23:59:59
};

struct EndlessQuest : Quest
{
    using Quest::Quest;
};

// One current mission at a time: the first unclaimed row from 1700 on.
struct GuideMission : Quest
{
    GuideMission() : Quest(QuestSort::GuideMission) {}

    QuestType parserID{};

    void Describe(Members& m)
    {
        Quest::Describe(m);
        m("parserID", parserID);
    }

    void CheckInit(DateTime now) override;
    void AchieveQuest(QuestType t, int count) override;
    QuestElement& GetMissionReward(QuestType t) override;

private:
    void FindCurrent();
};

struct GuildQuest : WeeklyQuest
{
    GuildQuest() : WeeklyQuest(QuestSort::Guild) {}

    static constexpr std::array SCORE_THRESHOLDS = {50, 100, 200, 350, 500};
    static const std::array<Reward, SCORE_THRESHOLDS.size()>& SCORE_REWARDS();

    // This week's quest points of the player's guild; who knows the guild sets it.
    static inline int (*guildPoints)() = [] { return 0; };

    bool IsScoreRewardGetAble(int idx, int points = guildPoints()) const;
    bool IsTicker() const override;
};

} // namespace Quests
