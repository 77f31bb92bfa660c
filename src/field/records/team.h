#pragma once

#include <cstdint>

enum class Team : int32_t
{
    A, // the player's side
    B, // the enemy's
    C,
    D
};

constexpr Team kPlayer = Team::A, kEnemy = Team::B; // who plays here, and against whom
