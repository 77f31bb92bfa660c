// The rooms of a Kelmir run and how far the run has come. RoomManager makes the rooms; a run may change them.
#pragma once

#include "engine/lists.h"
#include "rules/charts/chart.h"
#include "rules/dir.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

enum class RoomType : int32_t
{
    Start = 1,
    Normal,
    Red, // with a curse and a reward
    Boss,
    Exit,
    Start_2 // of the second player
};

struct Direction
{
    Dir dir{};
    int id = 0; // the room behind that side; 0 is a wall
};

struct Room
{
    int id = 0; // from 1
    std::array<Direction, 4> l_dirs{{{Dir::Left}, {Dir::Up}, {Dir::Right}, {Dir::Down}}};
    RoomType roomType = RoomType::Normal;
    int x = 0, y = 0;   // on the grid
    std::string prefab; // template of its map …
    int mapIdx = 0;     // … and its number among those of one look; 0: the layout chose it
    int wall = 0;       // number of the layout of its walls; 0 is none
    int rush = 0;       // above 0: a rush of monsters comes at some time
    int curse = 0;      // what the numbers do stands in modes/kelmir/red_rooms.cpp
    int reward = 0;
    int mapBuff = 0;   // in runs for two: 1 weakens the hero, 2 the units
    Chart waveChart{}; // where each room has waves of its own
};

struct KelmirWorldData
{
    const Room* Find(int id) const { return FindEntry(*data, id, &Room::id); } // none without such a room
    Room* Find(int id);
    Room* currentRoom() { return Find(roomID); }
    const Room* currentRoom() const { return Find(roomID); }
    Direction NextRoom(Dir dir) const;  // what lies on that side of the current room
    const Room* FindToBossRoom() const; // the next one on a shortest way there; none in the boss room
    bool IsCleared(int id) const { return Contains(l_clearRooms, id); }
    void AddClearRoom(int id);

    int roomID = -1;
    int roomCount = 1;      // number of the room that is played, by the order of clearing
    int eventRoomCount = 0; // what `roomCount` was at the last event
    std::vector<int> l_clearRooms;
    std::shared_ptr<std::vector<Room>> data = std::make_shared<std::vector<Room>>();
    int otherPlayerRoomID = 0;
};
