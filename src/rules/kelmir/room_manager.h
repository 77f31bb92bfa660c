// RoomManager: turns a layout table into the rooms of a run. The table gives grid and doors; the mode decides which
// rooms are special; a generator of its own, seeded for the run, draws the rest.
//
// Both players of a match build their rooms by themselves, so the order of draws is a contract: one more, one less or
// two swapped, and they stand in different rooms.
#pragma once

#include "rules/kelmir/room.h"

class RoomManager
{
public:
    using Rooms = std::shared_ptr<std::vector<Room>>;

    // Asked again for the same run, the same rooms, with whatever has been changed in them meanwhile. Empty for
    // Chart::None.
    static Rooms GetRooms(int mapId, int seed, Chart layout);
    static void ClearRoom(); // the run is over
};
