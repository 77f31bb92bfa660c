/*
 * Keeps quest lists, attendance and ranking tiers current and routes mission progress to them.
 * Check comes first on a save: it fills empty dates, initialises the lists and gives boards
 * without a tier their starting one. AchieveMission then ends expired periods, offers the progress
 * to the lists and adds it to the running totals. Rank rewards move a tier once for each claim id.
 */
#include "rules/save/quest_data.h"

#include "engine/lists.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/attendance.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/claimed_ids.h"
#include "rules/save/server_data.h"

#include <algorithm>

namespace {

constexpr size_t kRememberedClaims = 200;
// Long past, so an attendance that starts from it can be claimed at once.
constexpr const char* kNever = "02/26/1992 00:00:00";

// Whoever plays a mode has a tier on its board, but not in the arena. Boards from the weekly one on belong to no mode.
bool HasTiers(RankType board)
{
    // Relies on the order of the enum: a board placed after WeeklyConsumption gets no tier.
    return board != RankType::None && board != RankType::Rank_Arena && board < RankType::WeeklyConsumption;
}

// Accounts made since a version start at its tier; older ones at the top.
struct StartingTier
{
    const char* version;
    RankTier tier;
};
// The first match wins, so versions must fall from entry to entry. An account from 1.5.0 fails the
// first three and starts at Platinum; one older than 1.2.7 matches none and gets Challenger.
constexpr StartingTier kStartingTiers[] = {
    {"1.6.5", RankTier::Bronze},   {"1.6.4", RankTier::Silver}, {"1.5.3", RankTier::Gold},
    {"1.4.8", RankTier::Platinum}, {"1.4.2", RankTier::Dia},    {"1.2.7", RankTier::Master},
};

// How far a finishing rank moves the tier; lower numbers are better tiers.
struct TierStep
{
    int lastRank;
    int step;
};
constexpr TierStep kTierSteps[] = {{2, -3}, {10, -2}, {30, -1}, {50, 0}};

} // namespace

void QuestData::Attendance::CheckInit(int ownSort)
{
    sort = ownSort;
    d = std::clamp(d, 0, 7);
    if (l.empty())
        l = kNever;
}

TimeSpan QuestData::Attendance::GetLeftTime(DateTime now) const
{
    return MainUiHelper::GetNextDay(MainUiHelper::StringToDateTime(l)) - now;
}

int QuestData::Attendance::GetDay(DateTime now) const
{
    if (!IsAbleToGet(now))
        return d;
    // The time left reaches zero at the midnight after the last claim. Below minus one day, a
    // whole further day has gone by without a claim.
    const bool missedADay = GetLeftTime(now).ticks < -TimeSpan::kDay;
    // Zero starts the cycle over, either after a missed day for sort 1 or when the gifts have run
    // out.
    return (sort == 1 && missedADay) || d >= std::ssize(GetAttendanceGifts(sort)) ? 0 : d;
}

void QuestData::Attendance::Attend(DateTime now)
{
    // GetDay reads l, so the day is worked out before l moves to now. Call only when IsAbleToGet
    // holds, or the day advances regardless.
    d = GetDay(now) + 1;
    l = MainUiHelper::DateTimeToString(now);
}

QuestData& QuestData::info()
{
    return ServerData::Current().QuestData;
}

// A list left out here is not initialised, timed, fed with missions or found by GetQuest. The
// pointers lead to members of this object and are good only while it lives.
std::array<QuestData::Quest*, 11> QuestData::Lists()
{
    return {&seasonPass_26_10,
            &eventPass_26_03,
            &g_m,
            &bingo_26_10.mission,
            &board_26_10.mission,
            &n_h_26_10,
            &guildQuest,
            &guildDailyQuest,
            &daily,
            &weekly,
            &achievement};
}

void QuestData::Check(DateTime now, const ServerData& save)
{
    if (login.empty())
        login = kNever;
    weeklyRank.CheckInit(now);
    bingo_26_10.CheckInit(now);
    board_26_10.CheckInit(now);
    _n.CheckInit(0);
    _c.CheckInit(1);
    CheckRank(save);
    for (Quest* quest : Lists()) {
        // Must precede CheckTimer, which may have to read the start date that this fills in.
        quest->CheckInit(now);
        quest->CheckTimer(now);
    }
}

void QuestData::CheckRank(const ServerData& save)
{
    const auto* start =
        FindIf(kStartingTiers, [&save](const StartingTier& s) { return save.IsVersionEqualOrHigher(s.version); });
    const RankTier tier = start ? start->tier : RankTier::Challenger;
    // Boards that already have a record keep their tier, so repeating the check does not undo what
    // ranks have earned.
    for (const auto& [name, board] : kEnumNames<RankType>)
        if (HasTiers(board) && !FindEntry(l_r3, board, &Rank::t))
            l_r3.push_back({board, tier});
}

int QuestData::GetMissionCount(MissionType t) const
{
    const Mission* mission = FindEntry(l_m, t, &Mission::m);
    return mission ? mission->c : 0;
}

void QuestData::AchieveMission(std::span<const std::pair<MissionType, int>> missions, DateTime now)
{
    // Expired lists are emptied before anything is counted; otherwise new progress would land in
    // the old period and be lost at the next reset.
    for (Quest* quest : Lists())
        quest->CheckTimer(now);
    for (const auto& [type, count] : missions) {
        if (count >= 1)
            for (const QuestType quest : QuestHelper::GetMissionQuest(type))
                for (Quest* list : Lists())
                    list->AchieveQuest(quest, count);
        FindOrAdd(l_m, type, &Mission::m).c += count;
    }
}

QuestData::Quest* QuestData::GetQuest(QuestSort sort)
{
    const auto lists = Lists();
    const auto* quest = FindEntry(lists, sort, &Quest::sort);
    return quest ? *quest : nullptr;
}

QuestData::Pass* QuestData::GetPass(PassKind kind)
{
    if (kind == PassKind::Season)
        return &seasonPass_26_10.p;
    if (kind == PassKind::Event)
        return &eventPass_26_03.p;
    // Asking for a new hero's pass can grow l_hp, which invalidates pointers to other heroes'
    // passes.
    return QuestHelper::IsHeroPassKind(kind) ? &GetHeroPass(QuestHelper::GetHeroTypeFromPassKind(kind)) : nullptr;
}

QuestData::RankTier QuestData::GetTier(RankType rankType) const
{
    const Rank* rank = FindEntry(l_r3, rankType, &Rank::t);
    return rank ? rank->ti : RankTier::Challenger;
}

QuestData::RankTier QuestData::GetTierAfterRankReward(RankTier currentTier, int rank)
{
    if (rank < 1)
        return currentTier;
    // Rank 7 is past the entry for 2 and meets the one for 10, so the tier improves by two. Rank
    // 51 meets none and drops by one. The clamp below stops at Challenger and Bronze.
    const auto* found = FindIf(kTierSteps, [rank](const TierStep& s) { return rank <= s.lastRank; });
    const int step = found ? found->step : 1;
    return static_cast<RankTier>(std::clamp(static_cast<int>(currentTier) + step,
                                            static_cast<int>(RankTier::Challenger),
                                            static_cast<int>(RankTier::Bronze)));
}

bool QuestData::ApplyRankRewardTier(RankType rankType, int rank, std::string_view claimId)
{
    Rank* record = FindEntry(l_r3, rankType, &Rank::t);
    // Claim stands last because it uses up the id: a missing rank or a board without a record must
    // not spend it.
    if (rank < 1 || !record || !Claim(rankRewardClaims, claimId, kRememberedClaims))
        return false;
    record->ti = GetTierAfterRankReward(record->ti, rank);
    return true;
}
