// The game's one source of chance. Everything that can change a battle draws here, so a seed replays a battle on
// every build; the standard distributions are not used because their results differ between libraries.
// Shakes, sparks and reconnect delays, which change nothing, keep generators of their own.
//
// The seed can be worked out from what was drawn, and from it all that will be drawn. So a program that draws prizes
// for others calls Unseed.
#pragma once

#include "engine/math/vec2.h"

#include <cstdint>
#include <random>

namespace Random {

using State = std::mt19937;

void Seed(uint32_t seed);
void Unseed(); // draws follow from nothing, until the next seed
const State& Save();
void Restore(const State& state);

int Int(int from, int to);         // from <= x < to; `from`, without a draw, when the range is empty
float Float(float from, float to); // both ends possible
Vec2 InDisc();                     // a point of the unit disc, evenly spread

} // namespace Random
