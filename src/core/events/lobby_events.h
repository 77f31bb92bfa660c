// Events that wait for the lobby, which raises one a frame: for records that change many times in a row.
#pragma once

#include "core/events/event_types.h"

class LobbyEvents
{
public:
    static void AddCallBack(UEventType type); // waits once
    static void RaiseNext();                  // without arguments
    static void Clear();
};
