// Passes: claims on three reward tracks, and the season and event passes whose daily missions feed their score.
#pragma once

#include "rules/save/quest_lists.h"

namespace Quests {

struct Pass
{
    int score = 0;
    bool isD = false;     // dark track bought
    bool isB = false;     // battle track bought
    std::vector<int> l_n; // rows claimed on the normal,
    std::vector<int> l_b; // battle,
    std::vector<int> l_d; // and dark track
    RECORD(score, isD, isB, l_n, l_b, l_d);

    void GetReward(PassSort sort, int id);
    void BuyPass(PassSort sort);
    bool IsBought(PassSort sort) const { return sort == PassSort::Dark ? isD : isB; }
    void ClearPass() { *this = {}; }
    // Rows without a reward on the track count neither as claimable nor as missing.
    std::vector<int> GetRewardAbleIds(PassKind kind, PassSort sort, int reached) const;
    bool IsPassRewardAble(PassKind kind, int reached) const;
    bool IsAllRewardGet(PassKind kind, PassSort sort) const;
};

struct LvAndMax
{
    int lv;
    int max; // score of the next level, -1 at the top
    bool operator==(const LvAndMax&) const = default;
};
LvAndMax GetLvAndMax(PassKind kind, int score);

struct HeroPassEntry // its score is the hero's
{
    int h = 0; // hero's unit type
    Pass p;
    RECORD(h, p);
};

// Daily missions whose first reward's count is also pass score.
struct PassQuest : DailyQuest
{
    using LvAndMax = Quests::LvAndMax;

    Pass p;
    Pass last; // of the month before, for a track that was paid in it and arrives late

    void Describe(Members& m)
    {
        Quest::Describe(m);
        m("p", p);
        m("last", last);
    }

    QuestElement& GetMissionReward(QuestType t) override;
    LvAndMax GetLvAndMax() const { return Quests::GetLvAndMax(kind, p.score); }
    std::vector<int> GetRewardAbleIds(PassSort track) const { return p.GetRewardAbleIds(kind, track, p.score); }
    bool IsPassRewardAble() const { return p.IsPassRewardAble(kind, p.score); }

protected:
    PassQuest(QuestSort own, PassKind ownKind) : DailyQuest(own), kind(ownKind) {}

private:
    PassKind kind;
};

} // namespace Quests

struct SeasonPass : Quests::PassQuest
{
    SeasonPass() : PassQuest(QuestSort::SeasonPass, PassKind::Season) {}

    static constexpr int EXTRA_BOX_MAX = 30;

    int extraBox = 0; // taken

    void Describe(Members& m)
    {
        PassQuest::Describe(m);
        m("extraBox", extraBox);
    }

    bool IsPassRewardAble() const { return PassQuest::IsPassRewardAble() || IsAbleToGetExtraBox(); }
    static int GetExtraBoxScore(); // 0 in a month without such boxes
    bool IsAbleToGetExtraBox() const;
    std::vector<Reward> GetExtraBoxRewards() const; // of the best track bought
};

struct EventPass : Quests::PassQuest
{
    EventPass() : PassQuest(QuestSort::EventPass, PassKind::Event) {}
};
