/*
 * Checks how a save's currencies, regrowing energy, period counters, piggy bank, daily shop and
 * guild boxes change, and how rewards are read from texts. GoogleTest builds a fresh fixture for
 * each test, so the CostData of one test never reaches another; inside a test the steps build on
 * each other and must keep their order. The moments are handed in as arguments, from the fixture's
 * now or as fixed dates, so the results don't hang on the day of the run.
 */
#include "rules/main_ui_helper.h"
#include "rules/save/counter_types.h"
#include "save_charts.h"

namespace {

Reward Count(RewardType t, int64_t c)
{
    return Reward::GetReward(t, c, 0, 0, 0, 0);
}

std::string Text(DateTime time)
{
    return MainUiHelper::DateTimeToString(time);
}

} // namespace

class Costs : public SaveCharts
{
protected:
    CostData cost;
};

TEST_F(Costs, DiamondsHaveLimits)
{
    struct Case
    {
        int64_t held, added, result;
    };
    // One addition brings in 100000 diamonds at most, and adding stops at 9999999: 9950000 + 80000
    // is a change of only 49999. The limit per addition doesn't hold for a loss, so -9999999 goes
    // through whole. A balance already above the cap is neither raised nor cut.
    for (const Case& c : {Case{0, 250000, 100000}, Case{9950000, 80000, 9999999}, Case{9999999, 5, 9999999},
                          Case{9999999, -9999999, 0}, Case{20000000, 1, 20000000}}) {
        cost.SetReward(Count(RewardType::Dia, c.held));
        // AddReward returns what really changed, not what was asked for.
        EXPECT_EQ(cost.AddReward(Count(RewardType::Dia, c.added)), c.result - c.held);
        EXPECT_EQ(cost.GetReward(RewardType::Dia), c.result);
    }
    cost.AddReward(Count(RewardType::Gold, 20000000));
    EXPECT_EQ(cost.GetReward(RewardType::Gold), 20000000);
}

TEST_F(Costs, GrantedListKeepsItsCounts)
{
    // Two rewards of one type have to be summed in the store's own copy. If it kept the list's
    // first reward and added to that, the caller's 5 would change too.
    const std::vector<Reward> granted = {Count(RewardType::Gold, 5), Count(RewardType::Gold, 7)};
    for (const Reward& reward : granted)
        cost.AddReward(reward);
    cost.UseCost(RewardType::Gold, 2);
    EXPECT_EQ(cost.GetReward(RewardType::Gold), 10);
    EXPECT_EQ(granted[0].c, 5);
}

TEST_F(Costs, EnergyComesBack)
{
    struct Case
    {
        int held;
        double minutesAgo;
        int tickets;
    };
    // A ticket takes 15 minutes, so 47 minutes bring 3. Regrowth stops at 40 but leaves a higher
    // 45 alone. A timer 600 minutes in the future brings nothing, and one some 1900 years back
    // must not overflow.
    for (const Case& c :
         {Case{12, 47, 15}, Case{45, 47, 45}, Case{39, 1440, 40}, Case{12, -600, 12}, Case{0, 1e9, 40}}) {
        cost.SetReward(Count(RewardType::Ticket, c.held));
        // Without a timer nothing regrows, so the next line sees the bare balance and not the last
        // case's timer.
        cost.l_timer.clear();
        EXPECT_EQ(cost.GetTicket(now), c.held);
        cost.DoTimer(TimerType::Ticket, now.AddMinutes(-c.minutesAgo), 1);
        EXPECT_EQ(cost.GetTicket(now), c.tickets);
    }
    cost.SetReward(Count(RewardType::Sotang, 1));
    cost.DoTimer(TimerType::Sotang, now, 1);
    EXPECT_EQ(cost.GetSotang(now.AddMinutes(121)), 3);

    cost.DoTimer(TimerType::Ticket, now, 1);
    // 47 minutes hold three whole intervals, so the answer is 45 minutes; the two left over aren't
    // swallowed.
    EXPECT_EQ(cost.GetAdjustedTime(now.AddMinutes(47), TimerType::Ticket, 15), now.AddMinutes(45));
}

TEST_F(Costs, CountsEndWithTheirPeriod)
{
    struct Case
    {
        TimerType timer;
        DateTime last, stillCounted;
    };
    // A Wednesday, half an hour before midnight: the daily count ends after 30 minutes, the weekly
    // one with Sunday the 19th, the monthly one with the 31st. AutoPack goes by a span instead,
    // seven full days from its last use.
    const DateTime lateEvening{2024, 5, 15, 23, 30};
    for (const Case& c : {Case{TimerType::AD_Dia, lateEvening, DateTime{2024, 5, 15, 23, 59, 59}},
                          Case{TimerType::Goblin_Weekly, lateEvening, DateTime{2024, 5, 19, 23, 59, 59}},
                          Case{TimerType::Goblin_Monthly, lateEvening, DateTime{2024, 5, 31, 23, 59, 59}},
                          Case{TimerType::AutoPack, lateEvening, DateTime{2024, 5, 22, 23, 29, 59}}}) {
        cost.DoTimer(c.timer, c.last, 2);
        cost.DoTimer(c.timer, c.last, 1);
        EXPECT_EQ(cost.GetTimerCount(c.timer, c.stillCounted), 3);
        EXPECT_EQ(cost.GetTimerCount(c.timer, c.stillCounted.AddSeconds(1)), 0);
        EXPECT_EQ(cost.GetTimer(c.timer)->l, Text(c.last));
    }

    for (const auto& [product, stillCounted] : {std::pair{ShopID::Shop_Dia_1, DateTime{2024, 5, 15, 23, 59, 59}},
                                                {ShopID::Shop_Dia_2, DateTime{2024, 5, 19, 23, 59, 59}},
                                                {ShopID::Shop_Dia_3, DateTime{2024, 5, 31, 23, 59, 59}}}) {
        cost.l_period.clear();
        cost.AddShopTimer(product, lateEvening);
        cost.AddShopTimer(product, lateEvening);
        EXPECT_EQ(cost.l_period[0].CheckDay(stillCounted), 2);
        // The first purchase of a new period starts at 1 instead of making it 3.
        cost.AddShopTimer(product, stillCounted.AddSeconds(1));
        EXPECT_EQ(cost.l_period[0].c, 1);
    }
}

TEST_F(Costs, PiggyBankGoesThroughItsStages)
{
    EXPECT_EQ(cost.GetPiggyLeftTime(now), TimeSpan::MaxValue());
    cost.KillMon(2999, now);
    EXPECT_EQ(cost.piggy.l_p, "");
    cost.KillMon(2, now);
    cost.KillMon(5, now.AddHours(1)); // does not put off the end
    EXPECT_EQ(cost.GetPiggyKillMon(), 3006);
    EXPECT_EQ(cost.GetPiggyLeftTime(now), TimeSpan::FromDays(1));

    cost.CheckPiggyTime(now.AddDays(1)); // expires only after its last moment
    EXPECT_EQ(cost.piggy.v, 0);
    // Kills after the deadline belong to the next stage: the old 3006 are dropped and counting
    // begins with these 10.
    cost.KillMon(10, now.AddDays(1).AddSeconds(1));
    EXPECT_EQ(cost.piggy.v, 1);
    EXPECT_EQ(cost.GetPiggyKillMon(), 10);
    EXPECT_EQ(cost.GetPiggyMaxMon(), 9000);

    // The expiry above has already used up one stage, so three purchases finish the bank.
    for (int stage = 1; stage < 4; ++stage) {
        EXPECT_FALSE(cost.IsPiggyEnd());
        cost.BuyPiggyBank();
    }
    EXPECT_TRUE(cost.IsPiggyEnd());
    EXPECT_EQ(cost.GetPiggyMaxMon(), 81000);
}

TEST_F(Costs, DailyShop)
{
    EXPECT_TRUE(cost.IsDailyShopTicker());
    EXPECT_TRUE(cost.dailyShop.CheckReset(now));
    cost.ResetDailyShop(now, false, 98);
    ASSERT_EQ(cost.dailyShop.l_p.size(), 9u);
    EXPECT_TRUE(cost.IsDailyShopTicker());
    // The goods are drawn at random, so each slot is checked against everything it may hold.
    for (size_t i = 0; i < 9; ++i) {
        const CostData::DailyShop::Product& product = cost.dailyShop.l_p[i];
        EXPECT_TRUE(i == 0 ? product.p_id < 3 : product.p_id == 3); // the only one with a weight at this level
        if (product.p_id == 1) {
            EXPECT_EQ(product.id, -1);
            EXPECT_TRUE(product.IsFree());
        } else if (product.p_id == 2) {
            EXPECT_TRUE(product.id == 111 || product.id == 201) << product.id;
            EXPECT_EQ(product.id2, 1);
        } else {
            EXPECT_EQ(product.id, 208);
            EXPECT_EQ(product.e, 3);
            EXPECT_TRUE(product.c == 2 || product.c == 3);
            EXPECT_EQ(product.GetPrice(), 7 * product.c);
        }
    }
    cost.BuyDailyShop(0);
    // Index 9 is one past the last slot and has to pass without harm.
    cost.BuyDailyShop(9);
    EXPECT_FALSE(cost.IsDailyShopTicker());

    cost.ResetDailyShop(now.AddHours(5), true, 1);
    // After one reset with false and one with true, r_c shows one and i shows two.
    EXPECT_EQ(cost.dailyShop.r_c, 1);
    EXPECT_EQ(cost.dailyShop.i, 2);
    EXPECT_FALSE(cost.dailyShop.CheckReset(DateTime{2024, 5, 16, 0, 9, 59}));
    EXPECT_TRUE(cost.dailyShop.CheckReset(DateTime{2024, 5, 16, 0, 10}));
}

TEST_F(Costs, GuildBoxesAreClaimedOnce)
{
    // A claim is known by its first and last argument, with case: "b" and 2 make no second entry,
    // while "T" is another box.
    cost.ClaimGuildBox("g", "a", 1, "t");
    cost.ClaimGuildBox("g", "b", 2, "t");
    EXPECT_EQ(cost.l_guildBox.size(), 1u);
    EXPECT_TRUE(cost.HasClaimedGuildBox("g", "t"));
    EXPECT_FALSE(cost.HasClaimedGuildBox("g", "T"));
}

TEST(Rewards, ReadFromTexts)
{
    EXPECT_EQ(Reward::GetReward("3/500"), (Reward{RewardType::Ticket, -1, -1, -1, -1, 500, ""}));
    // The count stands second in the text, the ids follow it, and the trailing 9 is dropped.
    EXPECT_EQ(Reward::GetReward("20/1/105/3/0/2/9"), (Reward{RewardType::Item, 105, 3, 0, 2, 1, ""}));
    for (const char* bad : {"", "3", "3/", "3/x", "3/1/b"})
        EXPECT_THROW(Reward::GetReward(bad), std::invalid_argument) << bad;
}
