// The zone of the game's service, by whose midnight days and offers end: UTC+9.
#pragma once

#include "rules/text/date_time.h"

namespace ServerZone {

inline constexpr int kAhead = 9; // hours

inline DateTime FromUtc(DateTime utc)
{
    return DateTime(utc.AddHours(kAhead).Ticks());
}
inline DateTime ToUtc(DateTime time)
{
    return DateTime(time.AddHours(-kAhead).Ticks(), DateTime::Zone::Utc);
}

} // namespace ServerZone
