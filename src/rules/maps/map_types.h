#pragma once

#include "engine/templates/value.h"

#include <cstdint>

// Game modes.
enum class MapType : int32_t
{
    None,
    Tuto,
    Normal,
    Arena = 10,
    Rank_Infinity,
    Rank_Jelly,
    Tarkov,
    Strategy,
    Rank_Pigeon,
    Multi,
    Crocodile,
    PillBug,
    Rank_Ghost,
    GuildDungeon,
    Rank_Defense,
};
template <>
inline constexpr auto kEnumNames<MapType> = EnumNames<MapType>({{"None", MapType::None},
                                                                {"Tuto", MapType::Tuto},
                                                                {"Normal", MapType::Normal},
                                                                {"Arena", MapType::Arena},
                                                                {"Rank_Infinity", MapType::Rank_Infinity},
                                                                {"Rank_Jelly", MapType::Rank_Jelly},
                                                                {"Tarkov", MapType::Tarkov},
                                                                {"Strategy", MapType::Strategy},
                                                                {"Rank_Pigeon", MapType::Rank_Pigeon},
                                                                {"Multi", MapType::Multi},
                                                                {"Crocodile", MapType::Crocodile},
                                                                {"PillBug", MapType::PillBug},
                                                                {"Rank_Ghost", MapType::Rank_Ghost},
                                                                {"GuildDungeon", MapType::GuildDungeon},
                                                                {"Rank_Defense", MapType::Rank_Defense}});
