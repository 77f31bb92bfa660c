/*
 * Works out which rows of a pass can still be claimed and records the claims. Each chart row has a
 * score to reach and up to one reward per track; a track ties its chart column to the claimed list
 * and purchase flag inside Pass. Claimable rows are never stored: each query filters the ids of a
 * pass kind by reward, claim and score again. The score grows when a mission of a PassQuest is
 * claimed.
 */
#include "rules/save/passes.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"

#include <algorithm>
#include <iterator>

namespace {

using Quests::Pass;

constexpr int kExtraBoxRow = 299;

struct Track
{
    const char* column;
    std::vector<int> Pass::*claimed;
    bool Pass::*bought; // null: everybody's
};
// FindTrack uses the numeric value of PassSort as the index, so the order here must follow that
// enum.
constexpr Track kTracks[] = {
    {"Reward", &Pass::l_n, nullptr},
    {"BP_Reward", &Pass::l_b, &Pass::isB},
    {"DP_Reward", &Pass::l_d, &Pass::isD},
};

const Track* FindTrack(PassSort sort)
{
    const auto index = static_cast<size_t>(sort);
    return index < std::size(kTracks) ? &kTracks[index] : nullptr;
}

const ChartRow& Row(int id)
{
    return ChartManager::GetChart(Chart::Chart_Pass).Row(id);
}

std::vector<int> Unclaimed(const Pass& pass, const Track& track, PassKind kind)
{
    const std::vector<int>& claimed = pass.*track.claimed;
    std::vector<int> ids = QuestHelper::GetPassIds(kind);
    std::erase_if(ids, [&](int id) {
        const ChartRow& row = Row(id);
        const bool hasReward = row.HasKey(track.column) && row.HasValue(track.column);
        return !hasReward || Contains(claimed, id);
    });
    return ids;
}

} // namespace

// Only records the claim. Score, purchase and earlier claims are the business of GetRewardAbleIds,
// which has to be asked first.
void Pass::GetReward(PassSort sort, int id)
{
    if (const Track* track = FindTrack(sort))
        (this->*track->claimed).push_back(id);
}

void Pass::BuyPass(PassSort sort)
{
    if (const Track* track = FindTrack(sort); track && track->bought)
        this->*track->bought = true;
}

std::vector<int> Pass::GetRewardAbleIds(PassKind kind, PassSort sort, int reached) const
{
    const Track* track = FindTrack(sort);
    if (!track || (track->bought && !(this->*track->bought)))
        return {};
    std::vector<int> ids = Unclaimed(*this, *track, kind);
    std::erase_if(ids, [reached](int id) { return Row(id).Int("Score") > reached; });
    return ids;
}

bool Pass::IsPassRewardAble(PassKind kind, int reached) const
{
    return std::ranges::any_of(std::array{PassSort::Normal, PassSort::Battle, PassSort::Dark},
                               [&](PassSort sort) { return !GetRewardAbleIds(kind, sort, reached).empty(); });
}

// Looks at neither score nor purchase, so an unbought track with rewards left is not complete. An
// unknown sort counts as complete.
bool Pass::IsAllRewardGet(PassKind kind, PassSort sort) const
{
    const Track* track = FindTrack(sort);
    return !track || Unclaimed(*this, *track, kind).empty();
}

Quests::QuestElement& Quests::PassQuest::GetMissionReward(QuestType t)
{
    // The score is added on each call, so IsAbleToGet has to be asked before, as
    // Quest::GetAllReward does.
    p.score += static_cast<int>(GetReward(t, 0).c);
    return Quest::GetMissionReward(t);
}

// Needs the ids in order of rising score. With levels 1, 2 and 3 at 0, 100 and 250, a score of 120
// stops at the third row and gives {2, 250}; 250 passes them all and gives {3, -1}.
Quests::LvAndMax Quests::GetLvAndMax(PassKind kind, int score)
{
    int lv = 0;
    for (const int id : QuestHelper::GetPassIds(kind)) {
        const ChartRow& row = Row(id);
        if (score < row.Int("Score"))
            return {row.Int("PassLv") - 1, row.Int("Score")};
        lv = row.Int("PassLv");
    }
    return {lv, -1};
}

int SeasonPass::GetExtraBoxScore()
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Pass).Find(kExtraBoxRow);
    return row ? row->Int("Score") : 0;
}

bool SeasonPass::IsAbleToGetExtraBox() const
{
    return GetExtraBoxScore() > 0 && extraBox < EXTRA_BOX_MAX && p.score >= GetExtraBoxScore();
}

// Expects the row to exist, which a positive GetExtraBoxScore proves. Dark wins when both tracks
// are bought.
std::vector<Reward> SeasonPass::GetExtraBoxRewards() const
{
    return {Reward::GetReward(Row(kExtraBoxRow).Text(p.isD ? "DP_Reward" : p.isB ? "BP_Reward" : "Reward"))};
}
