// The clock of the game's service. The session knows it; until it says so, the device's clock counts.
#pragma once

#include "rules/text/server_zone.h"

class ServerClock
{
public:
    using Source = DateTime (*)();
    static void SetSource(Source newSource) { source = newSource; }
    static DateTime Now() { return source(); }

private:
    static DateTime OfDevice() { return ServerZone::FromUtc(DateTime::UtcNow()); }

    static inline Source source = OfDevice;
};
