/*
 * Looks up rooms, finds the way to the boss and records clearings, all from roomID and the shared
 * list of rooms. An id without a room, such as the 0 of a wall, gives null, which the code here
 * tests for.
 */
#include "rules/kelmir/room.h"

#include <deque>
#include <map>

Room* KelmirWorldData::Find(int id)
{
    return const_cast<Room*>(std::as_const(*this).Find(id));
}

Direction KelmirWorldData::NextRoom(Dir dir) const
{
    const Room* room = currentRoom();
    return room ? room->l_dirs[static_cast<size_t>(dir)] : Direction{dir};
}

const Room* KelmirWorldData::FindToBossRoom() const
{
    const Room* start = currentRoom();
    if (!start || start->roomType == RoomType::Boss)
        return nullptr;
    std::map<int, const Room*> first{{start->id, nullptr}}; // the first step of the way to each room that was reached
    std::deque<const Room*> open{start};
    while (!open.empty()) {
        const Room* room = open.front();
        open.pop_front();
        if (room->roomType == RoomType::Boss)
            return first[room->id];
        for (const Direction& side : room->l_dirs)
            if (const Room* next = Find(side.id); next && !first.contains(next->id)) {
                // A neighbour of the start is its own first step; a room farther on inherits the
                // step of the room it was reached from.
                first[next->id] = room == start ? next : first[room->id];
                open.push_back(next);
            }
    }
    return nullptr; // runs without a boss room have no such way
}

void KelmirWorldData::AddClearRoom(int id)
{
    if (IsCleared(id))
        return;
    l_clearRooms.push_back(id);
    ++roomCount;
}
