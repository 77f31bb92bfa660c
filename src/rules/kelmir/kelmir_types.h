// Numbers of the Kelmir part chart.
#pragma once

#include "engine/templates/named_enum.h"

#include <cstdint>

NAMED_ENUM(KelmirType, None, Kelmir_1 = 201); // a row of the part chart; Kelmir_1 is the starter body
NAMED_ENUM(KelmirSort, None, Creature, Kelmir, Pipe);
NAMED_ENUM(KelmirGrade, Normal, Rare, Epic, Unique, Legendary, Max);
enum class KelmirAcquisition : int32_t
{
    Draw,
    Multi
};
