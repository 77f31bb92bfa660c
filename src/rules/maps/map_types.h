#pragma once

#include "engine/templates/named_enum.h"

#include <cstdint>

// Game modes.
NAMED_ENUM(MapType, None, Tuto, Normal, Arena = 10, Rank_Infinity, Rank_Jelly, Tarkov, Strategy, Rank_Pigeon, Multi,
           Crocodile, PillBug, Rank_Ghost, GuildDungeon, Rank_Defense);
