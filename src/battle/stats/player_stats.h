// Short questions about the player's stats, for rules that are for his side alone.
#pragma once

#include "battle/stats/stat_manager.h"
#include "field/records/team.h"

namespace PlayerStats {

inline bool Has(StatType type)
{
    return StatManager::IsStat(type, kPlayer);
}

inline float Value(StatType type, int index = 0)
{
    return StatManager::GetStatValue(type, kPlayer, index);
}

} // namespace PlayerStats
