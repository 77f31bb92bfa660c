// The weekly ranking of spending: which currency counts, how much was spent, and the coin shop.
#pragma once

#include "rules/save/event_shop.h"
#include "rules/shop/reward_type.h"
#include "rules/text/date_time.h"

#include <string>
#include <string_view>
#include <vector>

namespace Quests {

struct WeeklyRank
{
    int wk = 0; // week of the month
    RewardType tc{};
    int64_t ts = 0;   // spent this week
    std::string last; // when the week began
    EventShop shop;
    std::vector<std::string> claimedSeasons; // oldest first
    int64_t returned = 0;                    // gold that came back and was not spent again, in whatever week
    RECORD(wk, tc, ts, last, shop, claimedSeasons, returned);

    void CheckInit(DateTime now);
    void CheckTimer(DateTime now) { CheckInit(now); } // the server begins the weeks
    void ResetWeek(DateTime now);
    TimeSpan GetLeftTime(DateTime now) const;
    TimeSpan GetRecordingLeftTime(DateTime now) const; // recording closes ten minutes before the week
    bool IsRecordingOpen(DateTime now) const { return GetRecordingLeftTime(now).ticks > 0; }
    RewardType GetTargetCurrency() const { return tc; }
    void Track(RewardType type, int64_t amount, DateTime now);
    bool HasClaimed(std::string_view seasonId) const;
    bool Claim(std::string_view seasonId);

    // Set by whoever reads the remote configuration.
    static inline const DateTime kFirstOpenDate{2026, 3, 2};
    static inline bool enabled = true;
    static inline DateTime OpenDate = kFirstOpenDate;
    static DateTime ReadOpenDate(std::string_view text); // as it stands there

    static bool IsOpen(DateTime now) { return enabled && now >= OpenDate; }
    static bool ShouldCheckAutoRewardPopup(DateTime now); // the signed-in player's
    static int GetRewardCoin(int rank);
    // A week belongs to the month of its Sunday.
    static DateTime GetWeekEndingSunday(DateTime date);
    static int GetWeekOfMonth(DateTime date);
    static RewardType GetTargetCurrencyFromChart(DateTime date);
};

} // namespace Quests
