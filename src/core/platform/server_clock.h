// The clock of the game's service, by which days and offers end: UTC+9. The session knows it; until it says so, the
// device's clock counts.
#pragma once

#include "rules/text/date_time.h"

class ServerClock
{
public:
    using Source = DateTime (*)();
    static void SetSource(Source newSource) { source = newSource; }
    static DateTime Now() { return source(); }

private:
    static DateTime OfDevice() { return DateTime(DateTime::UtcNow().AddHours(9).Ticks()); }

    static inline Source source = OfDevice;
};
