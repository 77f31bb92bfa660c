// A match that nobody plays, in real time: two games that were given the same code meet on one service, choose their
// heroes, fight and are paid, on the way that players take.
#pragma once

#include "app/thumb.h"

#include <string>

// As a guest. On the map of the guild's dungeon he needs a guild.
void StartMatch(const std::string& code, int map, Thumb thumb);
// One line of JSON about it on standard output.
void PrintMatch();
