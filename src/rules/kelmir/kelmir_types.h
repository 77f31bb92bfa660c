// Numbers of the Kelmir part chart.
#pragma once

#include "engine/templates/value.h"

#include <cstdint>

enum class KelmirType : int32_t
{
    None,
    Kelmir_1 = 201
}; // a row of the part chart; Kelmir_1 is the starter body
enum class KelmirSort : int32_t
{
    None,
    Creature,
    Kelmir,
    Pipe
};
enum class KelmirGrade : int32_t
{
    Normal,
    Rare,
    Epic,
    Unique,
    Legendary,
    Max
};
template <>
inline constexpr auto kEnumNames<KelmirGrade> = EnumNames<KelmirGrade>({{"Normal", KelmirGrade::Normal},
                                                                        {"Rare", KelmirGrade::Rare},
                                                                        {"Epic", KelmirGrade::Epic},
                                                                        {"Unique", KelmirGrade::Unique},
                                                                        {"Legendary", KelmirGrade::Legendary},
                                                                        {"Max", KelmirGrade::Max}});
enum class KelmirAcquisition : int32_t
{
    Draw,
    Multi
};
