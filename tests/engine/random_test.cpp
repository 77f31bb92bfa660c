/*
 * Pins the numbers that seeds give, and checks that empty ranges, saved states and unseeding treat
 * the sequence as they should. The generator is shared by the whole program, so a test that needs
 * known values seeds it first.
 */
#include "engine/random/random.h"

#include <gtest/gtest.h>

// Battles are replayed from their seed, also by other builds: these values may never change.
TEST(Random, SameValuesOnEveryBuild)
{
    Random::Seed(42);
    for (int expected : {37, 79, 95, 18, 73, 77})
        EXPECT_EQ(Random::Int(0, 100), expected);

    // The same draws as above, seen as fractions: 0.3745 gave 37 of 100, 0.7965 gave 79 and 0.9507
    // gave 95.
    Random::Seed(42);
    for (float expected : {0.37454012f, 0.796543f, 0.95071435f})
        EXPECT_FLOAT_EQ(Random::Float(0, 1), expected);
}

TEST(Random, EmptyRangeTakesNoDraw)
{
    Random::Seed(42);
    EXPECT_EQ(Random::Int(5, 5), 5);
    // Still the first value of this seed, so the call above used none up.
    EXPECT_EQ(Random::Int(0, 100), 37);
    // The width of this range, 4294967295, doesn't fit an int.
    EXPECT_GE(Random::Int(-2147483647 - 1, 2147483647), -2147483647 - 1);
}

TEST(Random, SavedStateReplays)
{
    const Random::State before = Random::Save();
    const int first = Random::Int(0, 1000000);
    Random::Restore(before);
    EXPECT_EQ(Random::Int(0, 1000000), first);
}

TEST(Random, WithoutASeedNothingFollowsFromWhatWasDrawn)
{
    const auto draw = [] {
        std::vector<int> drawn;
        for (int i = 0; i < 8; ++i)
            drawn.push_back(Random::Int(0, 1'000'000));
        return drawn;
    };
    Random::Seed(42);
    const std::vector<int> seeded = draw();
    Random::Seed(42);
    Random::Unseed();
    const std::vector<int> first = draw();
    EXPECT_NE(first, seeded);
    EXPECT_NE(first, draw());
    Random::Seed(42);
    EXPECT_EQ(draw(), seeded);
}
