// How a battle's result becomes one number that leaderboards sort by.
#pragma once

#include <cstdint>

namespace RankRecord {

// The higher stage, then the higher wave, then the shorter time.
int Normal_ToRecord(int stage, int wave, int clearSeconds);
int Infinity_ToRecord(int room, int seconds); // the further room, then the longer stay in it

struct Normal
{
    int stage = 0, wave = 0, clearSeconds = 0;
};
struct Infinity
{
    int room = 0, seconds = 0;
};
Normal Normal_FromRecord(int64_t record);
Infinity Infinity_FromRecord(int64_t record);

} // namespace RankRecord
