// What the game counts and rewards over time: missions, quest lists, passes, monthly events, attendance, ranking tiers.
#pragma once

#include "engine/lists.h"
#include "rules/save/monthly_events.h"
#include "rules/save/passes.h"
#include "rules/save/weekly_rank.h"
#include "rules/units/unit_types.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct ServerData;

struct QuestData
{
    using Quest = Quests::Quest;
    using QuestElement = Quests::QuestElement;
    using Pass = Quests::Pass;
    using HeroPassEntry = Quests::HeroPassEntry;
    using GuildQuest = Quests::GuildQuest;
    using Bingo = Quests::Bingo;
    using Board = Quests::Board;
    using WeeklyRank = Quests::WeeklyRank;
    using RankType = ::RankType;
    using RankTier = ::RankTier;

    struct Mission
    {
        MissionType m{};
        int c = 0;
        RECORD(m, c);
    };
    struct Rank
    {
        RankType t{};
        RankTier ti{};
        RECORD(t, ti);
    };
    struct Attendance
    {
        int sort = 0;  // 1 starts over after a missed day
        std::string l; // last claim
        int d = 0;     // days claimed in this cycle of seven
        RECORD(sort, l, d);

        void CheckInit(int ownSort);
        TimeSpan GetLeftTime(DateTime now) const;
        bool IsAbleToGet(DateTime now) const { return GetLeftTime(now).ticks <= 0; }
        int GetDay(DateTime now) const;
        void Attend(DateTime now);
    };

    int p = 0;         // battles played,
    int w = 0;         // won
    int l = 0;         // and lost
    std::string login; // the server's; carried
    std::vector<Mission> l_m;
    std::vector<Rank> l_r3;
    std::vector<std::string> rankRewardClaims; // oldest first
    WeeklyRank weeklyRank;
    Quests::GuideMission g_m;
    SeasonPass seasonPass_26_10;
    EventPass eventPass_26_03;
    Quests::EndlessQuest n_h_26_10{QuestSort::HNewGrowth};
    std::vector<HeroPassEntry> l_hp;
    GuildQuest guildQuest;
    Quests::DailyQuest guildDailyQuest{QuestSort::GuildDaily};
    Quests::DailyQuest daily{QuestSort::Daily};
    Quests::WeeklyQuest weekly{QuestSort::Weekly};
    Quests::EndlessQuest achievement{QuestSort::Achievement};
    Bingo bingo_26_10;
    Board board_26_10;
    Attendance _n;
    Attendance _c;
    int month = 0;     // whose passes and events these are, as 202610; 0 before the service has looked
    int lastMonth = 0; // that they had before
    RECORD(p, w, l, login, l_m, l_r3, rankRewardClaims, weeklyRank, g_m, seasonPass_26_10, eventPass_26_03, n_h_26_10,
           l_hp, guildQuest, guildDailyQuest, daily, weekly, achievement, bingo_26_10, board_26_10, _n, _c, month,
           lastMonth);

    static QuestData& info();

    void Check(DateTime now, const ServerData& save); // `save` says when the account was made

    int GetMissionCount(MissionType t) const;
    void AchieveMission(std::span<const std::pair<MissionType, int>> missions, DateTime now);
    Quest* GetQuest(QuestSort sort); // null for a sort without a list
    QuestElement& GetQuestElement(QuestSort sort, QuestType type) { return GetQuest(sort)->GetElement(type); }

    Pass* GetPass(PassKind kind); // null for a kind without a pass; a hero's is made when asked for
    Pass& GetHeroPass(UnitType heroType) { return FindOrAdd(l_hp, static_cast<int>(heroType), &HeroPassEntry::h).p; }

    RankTier GetTier(RankType rankType) const;
    static RankTier GetTierAfterRankReward(RankTier currentTier, int rank);
    bool ApplyRankRewardTier(RankType rankType, int rank, std::string_view claimId); // once for each claim

    Attendance& GetAttendance(int sort) { return sort == 0 ? _n : _c; }

private:
    std::array<Quest*, 11> Lists();
    void CheckRank(const ServerData& save);
};
