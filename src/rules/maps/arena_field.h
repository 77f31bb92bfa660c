// How far from the middle of the arena's field a line-up may stand, in the hundredths of a unit in which it is saved.
#pragma once

namespace ArenaField {

constexpr int kMostX = 600, kMostY = 700;

} // namespace ArenaField
