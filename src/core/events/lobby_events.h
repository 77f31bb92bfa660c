// Events that wait for the lobby, which raises one a frame: for records that change many times in a row.
#pragma once

#include "core/events/event_types.h"

class LobbyEvents
{
public:
    static void AddCallBack(const BusEvent<void()>& event); // waits once
    static void RaiseNext();
    static void Clear();
};
