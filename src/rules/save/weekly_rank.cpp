/*
 * Counts what the player spends in the week's currency, works out when the week ends and looks up
 * the coins for a rank. ResetWeek stores the start in last, from which both remaining times are
 * measured, so CheckInit has to fill it before they are asked for; Track sees to that itself.
 */
#include "rules/save/weekly_rank.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/claimed_ids.h"
#include "rules/save/server_data.h"

#include <algorithm>
#include <limits>

namespace Quests {

namespace {

constexpr size_t kRememberedSeasons = 16;

struct CoinStep
{
    int lastRank;
    int coins;
};
// The first step whose lastRank isn't below the rank counts, so the rows must ascend: ranks 5 and
// 10 get 7 coins, rank 11 gets 6. Rank 0 and ranks past 9999 get none.
constexpr CoinStep kCoins[] = {{0, 0},  {1, 15}, {3, 10}, {10, 7},  {20, 6},
                               {30, 5}, {50, 4}, {75, 3}, {500, 2}, {9999, 1}};

} // namespace

void WeeklyRank::CheckInit(DateTime now)
{
    if (last.empty())
        ResetWeek(now);
}

void WeeklyRank::ResetWeek(DateTime now)
{
    ts = 0;
    wk = GetWeekOfMonth(now);
    tc = GetTargetCurrencyFromChart(now);
    last = MainUiHelper::DateTimeToString(now);
}

TimeSpan WeeklyRank::GetLeftTime(DateTime now) const
{
    return MainUiHelper::GetSundayNight(MainUiHelper::StringToDateTime(last)) - now;
}

TimeSpan WeeklyRank::GetRecordingLeftTime(DateTime now) const
{
    return GetWeekEndingSunday(MainUiHelper::StringToDateTime(last)) +
           TimeSpan{23 * TimeSpan::kHour + 50 * TimeSpan::kMinute} - now;
}

// Gold that was spent and came back isn't counted again, or who buys the same levels over and over would win.
void WeeklyRank::Track(RewardType type, int64_t amount, DateTime now)
{
    // With 300 returned, spending 500 gold uses up the 300 and leaves 200 to count. This is
    // settled before the checks below, so it happens even while the ranking is closed or another
    // currency counts.
    const int64_t again = type == RewardType::Gold ? std::clamp<int64_t>(amount, 0, returned) : 0;
    returned -= again;
    if (amount <= again || !IsOpen(now))
        return;
    CheckInit(now);
    // The min stops the sum at the largest int64_t instead of letting it overflow.
    if (IsRecordingOpen(now) && type == tc)
        ts += std::min(amount - again, std::numeric_limits<int64_t>::max() - ts);
}

bool WeeklyRank::HasClaimed(std::string_view seasonId) const
{
    return ::HasClaimed(claimedSeasons, seasonId);
}

bool WeeklyRank::Claim(std::string_view seasonId)
{
    return ::Claim(claimedSeasons, seasonId, kRememberedSeasons);
}

DateTime WeeklyRank::ReadOpenDate(std::string_view text)
{
    return DateTime::ParseExact(
               text, {"MM/dd/yyyy HH:mm:ss", "yyyy-MM-ddTHH:mm:ss.fffZ", "yyyy-MM-ddTHH:mm:ssZ", "yyyy-MM-dd HH:mm:ss"})
        .value_or(kFirstOpenDate);
}

bool WeeklyRank::ShouldCheckAutoRewardPopup(DateTime now)
{
    return IsOpen(now) && ServerData::HasCurrent(); // a place is kept for weeks, whenever its owner comes
}

int WeeklyRank::GetRewardCoin(int rank)
{
    const auto* step = FindIf(kCoins, [rank](const CoinStep& s) { return rank <= s.lastRank; });
    return step ? step->coins : 0;
}

DateTime WeeklyRank::GetWeekEndingSunday(DateTime date)
{
    return MainUiHelper::GetSundayNight(date).Date();
}

int WeeklyRank::GetWeekOfMonth(DateTime date)
{
    // A Sunday from the 1st to the 7th gives week 1, and the 8th gives (8 - 1) / 7 + 1 = 2.
    return (GetWeekEndingSunday(date).Day() - 1) / 7 + 1;
}

RewardType WeeklyRank::GetTargetCurrencyFromChart(DateTime date)
{
    const DateTime sunday = GetWeekEndingSunday(date);
    // Year and month are the Sunday's too, so a week that spans two months uses the later month's
    // row. Without a row, Gold counts.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_WeeklyRank))
        if (row.Int("Year") == sunday.Year() && row.Int("Month") == sunday.Month() &&
            row.Int("Week") == GetWeekOfMonth(date))
            return static_cast<RewardType>(row.Int("TargetCurrency"));
    return RewardType::Gold;
}

} // namespace Quests
