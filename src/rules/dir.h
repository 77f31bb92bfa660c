/*
 * Names four directions, numbered from 0 (Left) to 3 (Down).
 */
#pragma once

#include <cstdint>

enum class Dir : int32_t
{
    Left,
    Up,
    Right,
    Down
};
