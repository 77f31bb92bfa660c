// Modes that are one map in many levels. The others have the level 0.
#pragma once

#include "rules/maps/map_types.h"

constexpr int CountLevels(MapType mode)
{
    switch (mode) {
    case MapType::Strategy:
        return 11;
    case MapType::Tarkov:
        return 15;
    case MapType::Arena: // to save a line-up, and to fight
        return 2;
    default:
        return 1;
    }
}
