// A subtractive generator with lags 55 and 34. Its sums run over 32 bits and wrap on purpose: 64-bit arithmetic gives
// other values for large seeds.
#include "rules/seeded_random.h"

#include <cmath>
#include <limits>
#include <random>

namespace {

// The top of the range also serves as the step in Lift and the divisor in Sample, so the three
// must change together.
constexpr int32_t kMost = std::numeric_limits<int32_t>::max();

int32_t Subtract(int32_t a, int32_t b)
{
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

int32_t Lift(int32_t value)
{
    // -5 becomes 2147483642. The sum is made unsigned because signed overflow is undefined.
    return value < 0 ? static_cast<int32_t>(static_cast<uint32_t>(value) + static_cast<uint32_t>(kMost)) : value;
}

} // namespace

SeededRandom::SeededRandom(int seed)
{
    // abs cannot give the smallest int a positive form, so kMost stands in. Seeds 7 and -7 start
    // the same sequence.
    int32_t last = Subtract(161803398, seed == std::numeric_limits<int>::min() ? kMost : std::abs(seed));
    int32_t next = 1;
    state[55] = last;
    for (int i = 1; i < 55; ++i) {
        // 21 and 55 share no factor, so the steps 21, 42, 8 and so on fill entries 1 to 54 once
        // each.
        int32_t& place = state[21 * i % 55];
        place = next;
        next = Lift(Subtract(last, next));
        last = place;
    }
    for (int round = 0; round < 4; ++round)
        for (int i = 1; i < 56; ++i)
            state[i] = Lift(Subtract(state[i], state[1 + (i + 30) % 55]));
}

SeededRandom SeededRandom::Arbitrary()
{
    return SeededRandom(static_cast<int>(std::random_device()()));
}

int SeededRandom::Next()
{
    // Both places run from 1 to 55 and then back to 1, so entry 0 stays out; q keeps 21 places
    // ahead of p.
    p = p % 55 + 1;
    q = q % 55 + 1;
    int32_t value = Subtract(state[p], state[q]);
    // kMost would make Sample return 1, which is outside its range.
    if (value == kMost)
        --value;
    return state[p] = Lift(value);
}

int SeededRandom::Next(int begin, int end)
{
    // As an int the width could overflow, for example from -2000000000 to 2000000000.
    const double width = static_cast<double>(end) - begin;
    return static_cast<int>(begin + static_cast<int64_t>(Sample() * width));
}

double SeededRandom::Sample()
{
    return Next() * (1.0 / kMost);
}
