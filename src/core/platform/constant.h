// What the whole game shares and nobody owns: directions, and formations that spread things around a point.
#pragma once

#include "engine/math/vec2.h"
#include "rules/dir.h"

#include <array>
#include <cstdint>
#include <span>

namespace Constant {

// The store that this build is made for: none.
inline constexpr bool IsGoogle = false;
inline constexpr bool IsApple = false;

inline constexpr std::array L_Dirs = {Dir::Left, Dir::Up, Dir::Right, Dir::Down};
inline constexpr std::array<Vec2, 4> V_Dirs4 = {{{-1, 0}, {0, 1}, {1, 0}, {0, -1}}}; // in the order of L_Dirs
inline constexpr std::array<Vec2, 8> V_Dirs8 = {                                     // the diagonals are longer than 1
    {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}}};

// Offsets in world units for up to 10 things; none for more.
std::span<const Vec2> dropPos(int count);   // what falls from a unit or a barrel
std::span<const Vec2> summonPos(int count); // units that appear together

} // namespace Constant
