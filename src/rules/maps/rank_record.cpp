#include "rules/maps/rank_record.h"

#include <algorithm>

namespace {

constexpr int kStageMax = 999, kWaveMax = 100, kTimeMax = 9999;

} // namespace

int RankRecord::Normal_ToRecord(int stage, int wave, int clearSeconds)
{
    const int reached = std::clamp(stage, 0, kStageMax) * (kWaveMax + 1) + std::clamp(wave, 0, kWaveMax);
    return reached * (kTimeMax + 1) + kTimeMax - std::clamp(clearSeconds, 0, kTimeMax);
}

int RankRecord::Infinity_ToRecord(int room, int seconds)
{
    constexpr int kSecondsMax = 999;
    return room * (kSecondsMax + 1) + std::clamp(seconds, 0, kSecondsMax);
}
