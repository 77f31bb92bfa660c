// The generator for what the players of a match, or a player's game and the service, draw alike from one seed: room
// graphs, ability grids, the guild shop. Each draw moves it by exactly one step.
#pragma once

#include <array>
#include <cstdint>

class SeededRandom
{
public:
    explicit SeededRandom(int seed);
    static SeededRandom Arbitrary(); // with a seed that nobody can repeat

    int Next(); // 0 ≤ x < 2147483647
    int Next(int end) { return Next(0, end); }
    int Next(int begin, int end); // begin ≤ x < end
    double Sample();              // 0 ≤ x < 1

private:
    std::array<int32_t, 56> state{}; // the first entry is not used
    int p = 0;
    int q = 21;
};
