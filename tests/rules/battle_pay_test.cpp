#include "rules/maps/battle_pay.h"

#include <gtest/gtest.h>

TEST(BattlePay, PaysForWhatThePlayerHasStood)
{
    using enum MapType;
    struct
    {
        MapType mode;
        int wave, seconds;
        bool clear;
        int64_t gold;
    } const cases[] = {
        {Normal, 7, 200, false, 700},   {Rank_Defense, 5, 90, false, 500}, {Crocodile, 1, 12, false, 5},
        {Crocodile, 1, 60, false, 25},  {Crocodile, 1, 999, false, 100},   {Crocodile, 1, 240, true, 100},
        {Rank_Ghost, 1, 200, false, 0}, {Rank_Ghost, 1, 240, true, 100},   {Tuto, 7, 200, true, 700},
        {Tuto, 7, 200, false, 0},
    };
    for (const auto& [mode, wave, seconds, clear, gold] : cases) {
        BattlePay pay({.mode = mode, .wave = wave, .seconds = seconds, .clear = clear, .gold = 100});
        pay.AddWaves();
        pay.Cap();
        EXPECT_EQ(pay.list.empty() ? 0 : pay.list[0].c, gold) << static_cast<int>(mode) << ": " << seconds << " s";
    }
}
