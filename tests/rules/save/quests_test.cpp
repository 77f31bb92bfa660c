/*
 * Checks what moves a player's quests: actions feed the lists that have a row for them, lists
 * start anew when their period ends, and rewards can be taken once. Around that it covers
 * attendance, rank tiers, passes, bingo, the weekly rank and the end of events. A test usually
 * goes through Achieve, which calls AchieveMission on the quests of the fixture's save, and then
 * looks at the lists. Moments are passed in, so days and weeks can be crossed without waiting.
 * Settings that are static, such as the opening date and the source of end texts, are put back by
 * the test that changes them.
 */
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/quests/quest_helper.h"
#include "save_charts.h"

class QuestTest : public SaveCharts
{
protected:
    // Members are built in the order they are declared, so save has to stay above quests, which
    // refers into it.
    QuestTest() : save(Checked()), quests(save.QuestData) {}

    // AchieveMission takes a list of missions with their counts; this wraps a single one.
    void Achieve(MissionType mission, int count, DateTime when)
    {
        quests.AchieveMission(std::array{std::pair{mission, count}}, when);
    }
    void Achieve(MissionType mission, int count) { Achieve(mission, count, now); }

    ServerData save;
    QuestData& quests;
};

TEST_F(QuestTest, ActionsMoveTheListsOfTheirRows)
{
    Achieve(Act::KillMonster, 6);
    Achieve(Act::KillMonster, 5);
    // Three calls, the last with nothing to add, still make one entry of 6 + 5 = 11 in each list
    // with a row for the action.
    Achieve(Act::KillMonster, 0);
    EXPECT_EQ(quests.daily.GetElement(QuestType{1}).c, 11);
    EXPECT_EQ(quests.weekly.GetElement(QuestType{2}).c, 11);
    EXPECT_EQ(quests.daily.l_q.size(), 1u);
    EXPECT_EQ(quests.GetMissionCount(Act::KillMonster), 11);
    // A negative count lowers the mission's total, 11 to 7, but takes no progress away from a
    // quest.
    Achieve(Act::KillMonster, -4);
    EXPECT_EQ(quests.GetMissionCount(Act::KillMonster), 7);
    EXPECT_EQ(quests.daily.GetElement(QuestType{1}).c, 11);

    Achieve(Act::ReachStage, 5); // a row that keeps its best
    Achieve(Act::ReachStage, 3);
    EXPECT_EQ(quests.achievement.GetElement(QuestType{3}).c, 5);
    EXPECT_FALSE(quests.achievement.IsTicker());

    EXPECT_TRUE(quests.daily.IsTicker());
    // GetAllReward also marks what it hands out, which is why the same call below comes back
    // empty.
    const std::vector<Reward> rewards = quests.daily.GetAllReward();
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[1].t, RewardType::Gold);
    EXPECT_EQ(quests.daily.GetScore(), 20);
    EXPECT_TRUE(quests.daily.GetAllReward().empty());
}

TEST_F(QuestTest, ListsBeginAnewAfterTheirPeriod)
{
    Achieve(Act::KillMonster, 10);
    quests.daily.GetReward(0);
    const DateTime midnight{2024, 5, 16};
    // Midnight itself still belongs to the old day; a second later the new one has begun.
    EXPECT_FALSE(quests.daily.CheckTimer(midnight));
    // AchieveMission renews the list before it counts, so the daily quest stands at 1 and not at
    // 11, and its claims are gone. The week goes on, so the weekly one does reach 11.
    Achieve(Act::KillMonster, 1, midnight.AddSeconds(1));
    EXPECT_EQ(quests.daily.GetElement(QuestType{1}).c, 1);
    EXPECT_FALSE(quests.daily.IsRewardGet(0));
    EXPECT_EQ(quests.daily.l, "05/16/2024 00:00:01");
    EXPECT_EQ(quests.weekly.GetElement(QuestType{2}).c, 11);

    // The 20th is a Monday, so one second past midnight the weekly list is emptied by Check alone,
    // without any action.
    save.Check(DateTime{2024, 5, 20}.AddSeconds(1));
    EXPECT_TRUE(quests.weekly.l_q.empty());
    // The last second of Sunday has fractions as well, and 23:59:59.5 must not pass for the next
    // week.
    EXPECT_FALSE(quests.weekly.CheckTimer(DateTime{2024, 5, 26, 23, 59, 59}.AddSeconds(0.5)))
        << "or all could be claimed again and again";

    quests.bingo_26_10.mission.buyTicket = 3;
    quests.bingo_26_10.CheckTimer(DateTime{2024, 5, 21, 1});
    EXPECT_EQ(quests.bingo_26_10.mission.buyTicket, 0);
}

TEST_F(QuestTest, EachSortFindsItsList)
{
    for (const QuestSort sort :
         {QuestSort::Daily, QuestSort::Weekly, QuestSort::Achievement, QuestSort::HNewGrowth, QuestSort::SeasonPass,
          QuestSort::BingoMission, QuestSort::BoardMission, QuestSort::GuideMission, QuestSort::Guild,
          QuestSort::GuildDaily, QuestSort::EventPass}) {
        QuestData::Quest* list = quests.GetQuest(sort);
        ASSERT_NE(list, nullptr);
        // Guards against a sort being led to the wrong list.
        EXPECT_EQ(list->GetSort(), sort);
        // Each list already carries the moment of the save's check, so no period starts undated.
        EXPECT_EQ(list->l, "05/15/2024 12:00:00");
    }
    for (const QuestSort sort :
         {QuestSort::HWeekly, QuestSort::Welcome, QuestSort::RouletteMission, QuestSort::Event2M})
        EXPECT_EQ(quests.GetQuest(sort), nullptr);
}

TEST_F(QuestTest, GuideSkipsNoMission)
{
    Achieve(Act::EquipItem, 1);  // not its turn yet
    Achieve(Act::PlayBattle, 1); // counts early
    Achieve(Act::LockItem, 1);
    // The guide hands out the two finished missions in a row and stops at 1701, which isn't done:
    // the EquipItem from before its turn was lost and has to be repeated.
    EXPECT_EQ(quests.g_m.GetAllReward().size(), 2u);
    EXPECT_EQ(quests.g_m.parserID, QuestType{1701});
    Achieve(Act::EquipItem, 1);
    quests.g_m.GetMissionReward(QuestType{1701});
    EXPECT_EQ(quests.g_m.parserID, QuestType{1703}); // the chart ends there
    // Another check must neither restart the guide nor push it past its end.
    quests.g_m.CheckInit(now);
    EXPECT_EQ(quests.g_m.parserID, QuestType{1703});
}

TEST_F(QuestTest, GuildScoreSteps)
{
    QuestData::GuildQuest& guild = quests.guildQuest;
    EXPECT_FALSE(guild.IsTicker());
    EXPECT_TRUE(guild.IsScoreRewardGetAble(1, 100));
    EXPECT_FALSE(guild.IsScoreRewardGetAble(2, 100));
    // Even a huge score doesn't open number 5.
    EXPECT_FALSE(guild.IsScoreRewardGetAble(5, 9999));
    guild.GetReward(1);
    EXPECT_FALSE(guild.IsScoreRewardGetAble(1, 100));
}

TEST_F(QuestTest, Attendance)
{
    // The first track has a gift in all eight cells, the second only in five; its length decides
    // below when it starts over.
    texts["Chart_ContentsReward"] = "Id,Reward_1,Reward_2,Reward_3,Reward_4,Reward_5,Reward_6,Reward_7,Reward_8\n"
                                    "200,2/1,2/1,2/1,2/1,2/1,2/1,2/1,2/1\n201,2/1,2/1,2/1,2/1,2/1,,,\n";
    struct Case
    {
        int sort;
        int daysLater;
        int day; // shown, and one more after the claim
    };
    // All begin with three gifts taken. Track 0 goes on after a missed day, track 1 falls back to
    // the start: two days later it shows 0 where track 0 still shows 3.
    for (const Case& c : {Case{0, 0, 3}, Case{0, 1, 3}, Case{0, 2, 3}, Case{1, 1, 3}, Case{1, 2, 0}}) {
        QuestData::Attendance attendance{c.sort, MainUiHelper::DateTimeToString(now), 3};
        const DateTime later = now.AddDays(c.daysLater);
        EXPECT_EQ(attendance.IsAbleToGet(later), c.daysLater > 0);
        EXPECT_EQ(attendance.GetDay(later), c.day);
        // Attend doesn't ask IsAbleToGet itself. Even in the same-day case it goes from 3 to 4, so
        // the caller has to ask first.
        attendance.Attend(later);
        EXPECT_EQ(attendance.d, c.day + 1);
    }
    QuestData::Attendance full{0, MainUiHelper::DateTimeToString(now), 7};
    // A finished track shows all seven as taken for the rest of the day and begins again on the
    // next.
    EXPECT_EQ(full.GetDay(now), 7);
    EXPECT_EQ(full.GetDay(now.AddDays(1)), 0);
    EXPECT_TRUE(quests.GetAttendance(1).IsAbleToGet(now));
    for (const int claimed : {5, 6}) // the last gift of a shorter track, and beyond the end of one that was longer
        EXPECT_EQ((QuestData::Attendance{1, MainUiHelper::DateTimeToString(now), claimed}.GetDay(now.AddDays(1))), 0);
}

TEST_F(QuestTest, RankRewardsMoveTheTier)
{
    struct Case
    {
        int tier, rank, result;
    };
    for (const Case& c :
         {Case{2, 1, 1}, Case{7, 60, 7}, Case{1, 60, 2}, Case{5, 31, 5}, Case{4, 0, 4}, Case{7, 3, 5}, Case{7, 30, 6}})
        EXPECT_EQ(QuestData::GetTierAfterRankReward(RankTier{c.tier}, c.rank), RankTier{c.result});

    EXPECT_EQ(quests.GetTier(RankType::Rank_Arena), RankTier::Challenger);
    // Arena has a fixed tier that rewards don't move, and rank 0 is refused as well.
    EXPECT_FALSE(quests.ApplyRankRewardTier(RankType::Rank_Arena, 1, "a"));
    EXPECT_FALSE(quests.ApplyRankRewardTier(RankType::Rank_Multi, 0, "a"));
    EXPECT_TRUE(quests.ApplyRankRewardTier(RankType::Rank_Multi, 1, "a"));
    // The key "a" is remembered, so one result can't move the tier twice.
    EXPECT_FALSE(quests.ApplyRankRewardTier(RankType::Rank_Multi, 1, "a"));
    EXPECT_EQ(quests.GetTier(RankType::Rank_Multi), RankTier::Platinum);
    for (int i = 0; i < 200; ++i)
        quests.ApplyRankRewardTier(RankType::Rank_Multi, 40, std::to_string(i));
    // 201 different keys were used and 200 are kept: the oldest, "a", had to go, and "0" is now in
    // front.
    EXPECT_EQ(quests.rankRewardClaims.size(), 200u);
    EXPECT_EQ(quests.rankRewardClaims.front(), "0");
}

TEST_F(QuestTest, PassTracks)
{
    SeasonPass& season = quests.seasonPass_26_10;
    using Level = Quests::PassQuest::LvAndMax;
    // A level comes with the score that ends it: level 0 lasts until 50.
    EXPECT_EQ(season.GetLvAndMax(), (Level{0, 50}));
    for (int i = 0; i < 4; ++i)
        season.GetMissionReward(QuestType{4}); // 15 points each
    // Four times 15 is 60, past the 50 of the first level and short of the 100 of the next.
    EXPECT_EQ(season.GetLvAndMax(), (Level{1, 100}));
    EXPECT_EQ(season.GetRewardAbleIds(PassSort::Normal), std::vector{201});
    // The level is reached, but a paid track offers nothing until it is bought.
    EXPECT_TRUE(season.GetRewardAbleIds(PassSort::Battle).empty());
    season.p.BuyPass(PassSort::Battle);
    season.p.BuyPass(PassSort::Dark);
    EXPECT_EQ(season.GetRewardAbleIds(PassSort::Battle), std::vector{201});
    EXPECT_TRUE(season.GetRewardAbleIds(PassSort::Dark).empty()); // 201 has nothing on it
    season.p.GetReward(PassSort::Normal, 201);
    season.p.GetReward(PassSort::Battle, 201);
    EXPECT_FALSE(season.IsPassRewardAble());

    season.p.score = 150;
    // Beyond the last level there is no next score, and -1 says so.
    EXPECT_EQ(season.GetLvAndMax(), (Level{2, -1}));
    EXPECT_FALSE(season.p.IsAllRewardGet(PassKind::Season, PassSort::Dark));
    season.p.GetReward(PassSort::Dark, 202);
    // Finished although 201 was never claimed on this track.
    EXPECT_TRUE(season.p.IsAllRewardGet(PassKind::Season, PassSort::Dark));
    EXPECT_TRUE(season.IsAbleToGetExtraBox());
    EXPECT_EQ(season.GetExtraBoxRewards().at(0).c, 9);
    // With 30 already in extraBox the same score gives no further box.
    season.extraBox = 30;
    EXPECT_FALSE(season.IsAbleToGetExtraBox());

    EXPECT_EQ(quests.GetPass(PassKind::Medusa), nullptr);
    // The pass reached by its kind and the one reached by its hero are the same entry: what is
    // bought through one shows in the other, and the list holds just one.
    quests.GetPass(PassKind{113})->BuyPass(PassSort::Dark);
    EXPECT_TRUE(quests.GetHeroPass(UnitType::Hero_303).isD);
    EXPECT_EQ(quests.l_hp.size(), 1u);
}

TEST_F(QuestTest, BingoLines)
{
    QuestData::Bingo& bingo = quests.bingo_26_10;
    EXPECT_EQ(bingo.ticket, 1);
    EXPECT_EQ(bingo.l_p.size(), 12u);
    for (const int cell : {0, 6, 12, 18, 24})
        bingo.l_b[cell] = 1;
    EXPECT_EQ(bingo.CheckBingo(), std::vector{10});
    EXPECT_EQ(bingo.GetBingoRewards().size(), 1u);
    for (const int cell : {4, 9, 14, 19})
        bingo.l_b[cell] = 1;
    EXPECT_EQ(bingo.CheckBingo(), (std::vector{9, 10}));

    bingo.ResetBingo();
    bingo.ticket = 30;
    std::array<int, 3> drawn{};
    for (int i = 0; i < 25; ++i)
        ++drawn.at(bingo.DrawBingo().second);
    // Each kind has a limit per board, so a run of luck can't go beyond 20 and 10. 25 draws fill
    // all cells, and with them all 12 lines.
    EXPECT_LE(drawn[1], 20);
    EXPECT_LE(drawn[2], 10);
    EXPECT_EQ(bingo.CheckBingo().size(), 12u);
    EXPECT_EQ(bingo.DrawBingo(), (std::pair{-1, -1}));
    EXPECT_EQ(bingo.ticket, 5); // a full board takes none

    bingo.AddResetCnt(10);
    EXPECT_TRUE(bingo.IsAbleToGetExtraBox());
    // l_r lists what was taken. Once the boxes reached by the resets are in it, nothing is left to
    // claim.
    bingo.l_r = {5};
    EXPECT_FALSE(bingo.IsAbleToGetExtraBox());
    bingo.AddResetCnt(15);
    bingo.l_r = {5, 6};
    EXPECT_FALSE(bingo.IsAbleToGetExtraBox());
}

TEST_F(QuestTest, WeeklyRankBelongsToItsSunday)
{
    using Quests::WeeklyRank;
    const DateTime januaryEnd{2024, 1, 31};
    // The week of Wednesday 31 January ends on Sunday 4 February, so it counts as the first week
    // of February. 5 February is already in the second, which has another currency.
    EXPECT_EQ(WeeklyRank::GetWeekOfMonth(januaryEnd), 1);
    EXPECT_EQ(WeeklyRank::GetTargetCurrencyFromChart(januaryEnd), RewardType::Dia);
    EXPECT_EQ(WeeklyRank::GetTargetCurrencyFromChart(DateTime{2024, 2, 5}), RewardType::Gold);

    WeeklyRank& rank = quests.weeklyRank; // tickets this week
    // OpenDate is static and shared with other tests, so the old value is kept here and put back
    // at the end.
    const DateTime opening = std::exchange(WeeklyRank::OpenDate, now);
    // Of these four only the last counts: one comes a second too early, one is the wrong currency
    // and one is a loss.
    rank.Track(RewardType::Ticket, 7, now.AddSeconds(-1));
    rank.Track(RewardType::Gold, 5, now);
    rank.Track(RewardType::Ticket, -5, now);
    rank.Track(RewardType::Ticket, 7, now);
    EXPECT_EQ(rank.ts, 7);
    // Counting closes on Sunday at 23:50 sharp; 23:49:59 is still in time.
    rank.Track(RewardType::Ticket, 7, DateTime{2024, 5, 19, 23, 50});
    EXPECT_EQ(rank.ts, 7);
    // 7 plus the largest number would overflow, so the sum stops at the maximum.
    rank.Track(RewardType::Ticket, std::numeric_limits<int64_t>::max(), DateTime{2024, 5, 19, 23, 49, 59});
    EXPECT_EQ(rank.ts, std::numeric_limits<int64_t>::max());
    WeeklyRank::OpenDate = opening;

    EXPECT_FALSE(rank.Claim(""));
    for (int season = 0; season < 17; ++season)
        EXPECT_TRUE(rank.Claim(std::to_string(season)));
    // Seventeen claims for a list of sixteen: "16" is still known, while the oldest, "0", has been
    // dropped.
    EXPECT_FALSE(rank.Claim("16"));
    EXPECT_FALSE(rank.HasClaimed("0"));
    EXPECT_EQ(rank.claimedSeasons.size(), 16u);

    for (const auto& [place, coins] : {std::pair{0, 0}, {1, 15}, {3, 10}, {75, 3}, {76, 2}, {9999, 1}, {10000, 0}})
        EXPECT_EQ(WeeklyRank::GetRewardCoin(place), coins) << place;
}

TEST_F(QuestTest, EventsEndByTheClockOfTheService)
{
    // Static, so the callback can read it without a capture and it outlives the test.
    static std::string configured;
    QuestHelper::SetEndTexts([](QuestHelper::End end) { return end == QuestHelper::End::Event ? configured : ""; });
    using enum MonthlyEventType;
    const DateTime end(2024, 5, 15, 9, 30);
    // All three name one moment, 9:30 on the service's clock, nine hours ahead of UTC. 20:30 at
    // -04:00 is 00:30 UTC on the next day, and a text without a zone is taken as the service's own
    // time.
    for (const char* text : {"2024-05-15T00:30:00.000Z", "2024-05-14T20:30:00-04:00", "2024-05-15T09:30:00"}) {
        configured = text;
        for (const MonthlyEventType type : {Bingo, Board, Both}) {
            EXPECT_FALSE(QuestHelper::IsEventEnd(type, end)) << text;
            // The end moment itself still belongs to the event; a single tick later it is over.
            EXPECT_TRUE(QuestHelper::IsEventShopEnd(type, DateTime(end.Ticks() + 1))) << text;
        }
        EXPECT_TRUE(QuestHelper::IsEventEnd(Roulette, DateTime(2000, 1, 1)));
    }
    configured = "soon";
    // An end that can't be read counts as past, so a typing error closes the event instead of
    // leaving it open for ever.
    EXPECT_TRUE(QuestHelper::IsEventEnd(now));
    EXPECT_TRUE(QuestHelper::IsPassEnd(now));
    QuestHelper::SetEndTexts([](QuestHelper::End) { return std::string(); });
}

TEST_F(QuestTest, PassRowsGiveTheirRewards)
{
    const auto rewards = [](PassSort sort, int id) {
        std::vector<std::pair<RewardType, int>> found;
        for (const Reward& reward : QuestHelper::GetReward(sort, id))
            found.emplace_back(reward.t, reward.id);
        return found;
    };
    using Found = std::vector<std::pair<RewardType, int>>;
    EXPECT_EQ(rewards(PassSort::Battle, 201), (Found{{RewardType::Dia, -1}}));
    EXPECT_EQ(rewards(PassSort::Dark, 201), (Found{{RewardType::Hero, 123}}));
    EXPECT_EQ(rewards(PassSort::Dark, 202), (Found{{RewardType::Dia, -1}}));
    // An unknown row gives no rewards and no exception.
    EXPECT_EQ(rewards(PassSort::Normal, 999), Found{});
    EXPECT_EQ(QuestHelper::GetAllHeroPassKinds(), std::vector{PassKind{113}});
    texts["Chart_Pass"] = "Id,Type,Reward\n1,2,1/1\n";
    ChartManager::Reset();
    // The new table names no hero pass, yet 14 kinds come back, far more than its one row could
    // give, so there is a built-in list to fall back on. Reset is needed before it, or the old
    // table would still answer.
    EXPECT_EQ(QuestHelper::GetAllHeroPassKinds().size(), 14);
}
