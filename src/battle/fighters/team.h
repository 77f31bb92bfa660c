#pragma once

#include <cstdint>

enum class Team : int32_t
{
    A, // the player's side
    B, // the enemy's
    C,
    D
};
