#pragma once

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
