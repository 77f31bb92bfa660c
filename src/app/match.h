// A match that nobody plays, in real time: two games with the same code meet on one service, choose heroes, fight and
// are paid, by the same steps as real players.
#pragma once

#include "app/thumb.h"

#include <string>

// Begins the match as a guest. For the map of the guild's dungeon he also joins a guild.
void StartMatch(const std::string& code, int map, Thumb thumb);
// Prints one line of JSON about the match on standard output.
void PrintMatch();
