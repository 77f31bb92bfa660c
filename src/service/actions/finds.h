// What a player may have found on the field of a battle. Only his game knows it, and it is believed up to a limit: what
// the best team that the tables allow finds in that time, with the luck of one battle in ten thousand. A cheat
// gets no more than that.
//
// tools/pay fights with such teams, and fails when one is paid short.
#pragma once

#include "rules/shop/reward.h"

struct GameResult;

int GetMostRooms(int64_t seconds, int players = 1); // that can have been won by then

struct Sources // of finds, as many as a battle has had
{
    int rooms = 0; // won
    int barrels = 0;
    int monsters = 0; // that fell; a crowd worth one is one
};
Sources GetMostSources(const GameResult& battle, int seconds);

std::vector<Reward> GetBelievable(const GameResult& battle, int seconds);
