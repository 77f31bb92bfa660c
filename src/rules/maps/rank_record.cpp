/*
 * Packs a result into one integer, the weightiest part first, and unpacks it with the same limits.
 */
#include "rules/maps/rank_record.h"

#include <algorithm>

namespace {

constexpr int kStageMax = 999, kWaveMax = 100, kTimeMax = 9999;
constexpr int kSecondsMax = 999; // in an endless run

} // namespace

int RankRecord::Normal_ToRecord(int stage, int wave, int clearSeconds)
{
    // Stage 3, wave 20 and 120 seconds give 3 * 101 + 20 = 323, then 3,239,879. The greatest
    // result is 1,009,999,999, which fits a 32-bit int; check this before raising a limit.
    const int reached = std::clamp(stage, 0, kStageMax) * (kWaveMax + 1) + std::clamp(wave, 0, kWaveMax);
    return reached * (kTimeMax + 1) + kTimeMax - std::clamp(clearSeconds, 0, kTimeMax);
}

int RankRecord::Infinity_ToRecord(int room, int seconds)
{
    return room * (kSecondsMax + 1) + std::clamp(seconds, 0, kSecondsMax);
}

RankRecord::Normal RankRecord::Normal_FromRecord(int64_t record)
{
    // From 3,239,879 come 323, which is 3 * 101 + 20, and the rest 9879, which is 120 short of
    // 9999.
    const int64_t reached = record / (kTimeMax + 1);
    return {.stage = static_cast<int>(reached / (kWaveMax + 1)),
            .wave = static_cast<int>(reached % (kWaveMax + 1)),
            .clearSeconds = static_cast<int>(kTimeMax - record % (kTimeMax + 1))};
}

RankRecord::Infinity RankRecord::Infinity_FromRecord(int64_t record)
{
    return {.room = static_cast<int>(record / (kSecondsMax + 1)),
            .seconds = static_cast<int>(record % (kSecondsMax + 1))};
}
