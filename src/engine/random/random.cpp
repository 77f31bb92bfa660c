/*
 * Turns raw 32-bit numbers from Draw into ranges and points. While isSeeded holds, each draw steps
 * the shared `source`, so adding or reordering draws changes all later results; otherwise the
 * bytes come from Crypto and `source` rests.
 */
#include "engine/random/random.h"

#include "engine/crypto/crypto.h"

#include <cmath>
#include <cstring>
#include <numbers>

namespace {

Random::State source;
bool isSeeded = true;

uint32_t Draw()
{
    if (isSeeded)
        return source();
    uint32_t number;
    std::memcpy(&number, Crypto::RandomBytes(sizeof number).data(), sizeof number);
    return number;
}

} // namespace

void Random::Seed(uint32_t seed)
{
    source.seed(seed);
    isSeeded = true;
}

void Random::Unseed()
{
    isSeeded = false;
}

const Random::State& Random::Save()
{
    return source;
}

void Random::Restore(const State& state)
{
    source = state;
}

int Random::Int(int from, int to)
{
    if (to <= from)
        return from;
    const auto width = static_cast<uint64_t>(static_cast<int64_t>(to) - from);
    // Int(1, 7) has width 6, so a draw of 2^31 gives 3 and the result 4.
    return static_cast<int>(from + static_cast<int64_t>((Draw() * width) >> 32));
}

float Random::Float(float from, float to)
{
    // A float holds 24 bits exactly; dividing by 2^24 - 1 lets the result reach `to`.
    return from + (to - from) * (static_cast<float>(Draw() >> 8) / 16777215.0f);
}

Vec2 Random::InDisc()
{
    const float angle = Float(0, 2 * std::numbers::pi_v<float>);
    // Half the radius encloses a quarter of the area, hence the root.
    const float radius = std::sqrt(Float(0, 1));
    return {radius * std::cos(angle), radius * std::sin(angle)};
}
