// How a battle's result becomes one number that leaderboards sort by.
#pragma once

namespace RankRecord {

// The higher stage, then the higher wave, then the shorter time.
int Normal_ToRecord(int stage, int wave, int clearSeconds);
int Infinity_ToRecord(int room, int seconds); // the further room, then the longer stay in it

} // namespace RankRecord
