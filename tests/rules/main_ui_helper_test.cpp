/*
 * Checks the helper's dates, remaining times, short numbers, rolls and coloured texts, and the
 * seeded generator that shared lists depend on. Some tests touch state of the whole process: the
 * text source of CSVReader, the texts held by Lan, and the seed of Random. Whoever replaces the
 * text source must reload Lan afterwards, and do both again to restore them. Tests that roll set a
 * fixed seed first, so their outcome doesn't vary.
 */
#include "engine/random/random.h"
#include "rules/charts/csv_reader.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"

#include <gtest/gtest.h>

#include <set>

// Client, partners and service build the same lists from one seed: these values may never change.
TEST(SeededRandom, SameValuesEverywhere)
{
    // Each row holds a seed, its first raw values and its first values from 0 to 100. The sign of
    // a seed doesn't count: 42 and -42 give one series. The smallest int has no positive
    // counterpart and shares the series of the largest.
    const std::tuple<int, std::vector<int>, std::vector<int>> cases[] = {
        {0, {1559595546, 1755192844, 1649316166}, {72, 81, 76, 55, 20, 55, 90, 44}},
        {42, {1434747710, 302596119, 269548474}, {66, 14, 12, 52, 16, 26, 72, 51}},
        {-42, {1434747710, 302596119, 269548474}, {66, 14, 12, 52, 16, 26, 72, 51}},
        {1000000000, {1965755388, 874852998, 527432995}, {91, 40, 24, 14, 97, 24, 49, 25}},
        {2147483647, {1559595546, 1755192844, 1649316172}, {72, 81, 76, 55, 20, 55, 90, 44}},
        {-2147483647 - 1, {1559595546, 1755192844, 1649316172}, {72, 81, 76, 55, 20, 55, 90, 44}},
    };
    for (const auto& [seed, raw, upTo100] : cases) {
        // Two generators are needed because both lists start at the first draw. They belong
        // together: 1559595546 of 2147483647 is 0.726, which gives 72 of 100.
        SeededRandom draws(seed), numbers(seed);
        for (const int expected : raw)
            EXPECT_EQ(draws.Next(), expected) << seed;
        for (const int expected : upTo100)
            EXPECT_EQ(numbers.Next(0, 100), expected) << seed;
    }
    SeededRandom rng(42);
    // Asking for 20 of 10 numbers gives all ten, each once.
    EXPECT_EQ(MainUiHelper::PickRand(10, 20, rng), (std::vector{9, 0, 4, 2, 5, 7, 3, 8, 1, 6}));
}

TEST(MainUiHelper, Dates)
{
    const DateTime monday(2024, 1, 29, 10), sunday(2024, 2, 4, 10);
    EXPECT_EQ(MainUiHelper::DateTimeToString(monday), "01/29/2024 10:00:00");
    EXPECT_EQ(MainUiHelper::StringToDateTime("01/29/2024 10:00:00"), monday);
    // The blank between date and time may be missing; a text in another form gives MinValue and
    // doesn't throw.
    EXPECT_EQ(MainUiHelper::StringToDateTime("01/29/202410:00:00"), monday);
    EXPECT_EQ(MainUiHelper::StringToDateTime("2024-01-29"), DateTime::MinValue());
    // The week ends on Sunday. From Monday that is six days ahead, here across the end of a month;
    // on a Sunday it is the same day and not a week later.
    EXPECT_EQ(MainUiHelper::GetSundayNight(monday), DateTime(2024, 2, 4, 23, 59, 59));
    EXPECT_EQ(MainUiHelper::GetSundayNight(sunday), DateTime(2024, 2, 4, 23, 59, 59));
    EXPECT_EQ(MainUiHelper::GetNextDay(DateTime(2024, 12, 31, 5)), DateTime(2025, 1, 1));
    // The result is the midnight after the last day, so it already belongs to the next month, and
    // in December to the next year.
    EXPECT_EQ(MainUiHelper::GetEndOfMonthMidnight(DateTime(2024, 1, 31)), DateTime(2024, 2, 1));
    EXPECT_EQ(MainUiHelper::GetEndOfMonthMidnight(DateTime(2024, 2, 15)), DateTime(2024, 3, 1));
    EXPECT_EQ(MainUiHelper::GetEndOfMonthMidnight(DateTime(2024, 12, 15)), DateTime(2025, 1, 1));
}

TEST(MainUiHelper, RemainingTimes)
{
    EXPECT_EQ(MainUiHelper::GetTimeString(90.9), "01:30");
    // Whole days are dropped: of one day and 3661 seconds only 01:01:01 is left.
    EXPECT_EQ(MainUiHelper::GetTimeString(86400 + 3661), "01:01:01");
    EXPECT_EQ(MainUiHelper::GetTimeString(-5), "00:00");
    EXPECT_EQ(MainUiHelper::GetLeftDate2(TimeSpan::FromHours(25)), "01 : 01 : 00");
    EXPECT_EQ(MainUiHelper::GetLeftDate3(TimeSpan::FromDays(1)), "00:00:00"); // a full day is not over a day
    EXPECT_EQ(MainUiHelper::GetLeftDate3(TimeSpan::FromSeconds(3599)), "59:59");

    // The source answers with this table whatever chart is asked for. The two literals join into
    // one text, so the English cell of Str_LeftTime_DHM is "{0}d {1}h {2}m".
    CSVReader::SetTextSource([](std::string_view) {
        return "Key,English,Korean\nStr_LeftTime_DHM,{0}d {1}h "
               "{2}m,{0}일\nStr_Hour,{0}h,\nStr_Empty,,\nStr_Lv2,<size={1}>Lv</size>{0},";
    });
    Lan::Reload();
    EXPECT_EQ(MainUiHelper::GetLeftDate(TimeSpan::FromHours(49.5)), "2d 1h 30m");
    EXPECT_EQ(MainUiHelper::GetLeftDateShort(TimeSpan::FromHours(5)), "5h");
    EXPECT_EQ(MainUiHelper::GetLvString(3, 24.5f), "<size=24.5>Lv</size>3");
    EXPECT_EQ(MainUiHelper::GetLvString(0, 24), "");
    EXPECT_EQ(Lan::Get("Str_LeftTime_DHM", SystemLanguage::Korean), "{0}일");
    EXPECT_EQ(Lan::Get("Str_Hour", SystemLanguage::Korean), "{0}h");    // not translated yet
    EXPECT_EQ(Lan::Get("Str_Hour", SystemLanguage::Afrikaans), "{0}h"); // no column
    // An empty cell in English too gives empty text, but a key that isn't in the table comes back
    // itself.
    EXPECT_EQ(Lan::Get("Str_Empty"), "");
    EXPECT_EQ(Lan::Get("Str_None"), "Str_None");
    EXPECT_EQ(Lan::Get(7), "7");
    // Both steps are needed: without the reload, later tests would still find these made-up texts
    // in Lan.
    CSVReader::SetTextSource(nullptr);
    Lan::Reload();
}

TEST(MainUiHelper, Numbers)
{
    EXPECT_EQ(MainUiHelper::SimplifyNumber(999), "999");
    EXPECT_EQ(MainUiHelper::SimplifyNumber(1000), "1.0K");
    EXPECT_EQ(MainUiHelper::SimplifyNumber(1199), "1.1K") << "a mission for 1,200 is not done";
    EXPECT_EQ(MainUiHelper::SimplifyNumber(2500000), "2.5M");
    // T is the last step, so larger numbers grow in front of it.
    EXPECT_EQ(MainUiHelper::SimplifyNumber(10'000'000'000'000'000), "10000.0T");
    EXPECT_EQ(MainUiHelper::FormatLargeNumber(99999), "99,999");
    // Unlike SimplifyNumber, which cuts 1199 to 1.1K, this one rounds: 123.456 becomes 123.46.
    EXPECT_EQ(MainUiHelper::FormatLargeNumber(123456), "123.46K");
    EXPECT_EQ(MainUiHelper::FormatLargeNumber(1e6), "1.00M");
    EXPECT_EQ(MainUiHelper::FormatLargeNumber(1e34), "10.00Dc");
    // The value is turned over: 1 / 0.8 = 1.25.
    EXPECT_EQ(MainUiHelper::GetAspdString(0.8f), "1.25");
    // Each gets the whole share and the first ones get the rest: 7 over 3 is 2 each, with 1 left
    // for the first.
    EXPECT_EQ(MainUiHelper::DistributeProjectiles(7, 3), (std::vector{3, 2, 2}));
    EXPECT_EQ(MainUiHelper::DistributeProjectiles(2, 4), (std::vector{1, 1, 0, 0}));
    EXPECT_TRUE(MainUiHelper::DistributeProjectiles(0, 4).empty());
    EXPECT_THROW(MainUiHelper::ConvertLStringToLInt(std::vector<std::string>{"1", ""}), std::invalid_argument);
}

TEST(MainUiHelper, Rolls)
{
    Random::Seed(1);
    int hits = 0;
    for (int i = 0; i < 100000; ++i) {
        ASSERT_FALSE(MainUiHelper::Is_Lotto(0));
        ASSERT_FALSE(MainUiHelper::Is_Lotto(0.0f));
        ASSERT_TRUE(MainUiHelper::Is_Lotto(100));
        hits += MainUiHelper::Is_Lotto(12.5f);
    }
    // An eighth of 100,000 rolls is 12,500. The standard deviation is about 105, so 500 leaves
    // wide room.
    EXPECT_NEAR(hits, 12500, 500);

    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(MainUiHelper::Pick_Among_Possibility(std::vector{0, 0, 5}), 2);
        // Weights count only against their sum, so even a tiny one wins when the others are zero.
        EXPECT_EQ(MainUiHelper::Pick_Among_Possibility(std::vector{0.0f, 1e-30f, 0.0f}), 1);
    }
    // Without any weight the first index is returned.
    EXPECT_EQ(MainUiHelper::Pick_Among_Possibility(std::vector{0, 0}), 0);

    std::vector<int> source = {3, 1, 3};
    std::vector<int> shuffled = MainUiHelper::Shuffle(source);
    std::ranges::sort(shuffled);
    EXPECT_EQ(shuffled, (std::vector{1, 3, 3}));
    // Shuffle empties the list it is given, so callers must go on with the result.
    EXPECT_TRUE(source.empty());
    const std::vector<int> picked = MainUiHelper::PickRand(5, 3);
    EXPECT_EQ(std::set(picked.begin(), picked.end()).size(), 3u);
}

TEST(MainUiHelper, SeededDrawLastsForItsScope)
{
    Random::Seed(42);
    {
        const SeededDraw outer(0);
        EXPECT_EQ(MainUiHelper::GetRandom(0, 100), 72);
        try {
            const SeededDraw inner(42);
            EXPECT_EQ(MainUiHelper::GetRandom(0, 100), 66);
            // Leaving by an exception must end the inner draw as well. The outer one then
            // continues with 81, the second value of seed 0, as if nothing had come between.
            throw 1;
        } catch (int) {
        }
        EXPECT_EQ(MainUiHelper::GetRandom(0, 100), 81);
    }
    EXPECT_EQ(MainUiHelper::GetRandom(0, 100), 37); // the game's source was left alone
}

TEST(MainUiHelper, ColoursDigitsOutsideTags)
{
    // A run of digits is wrapped once, as with 12. Digits inside a tag or after a # stay as they
    // are, or the colour codes and sizes would break.
    EXPECT_EQ(MainUiHelper::ConvertDigitToColor("<color=#FF7F50>+12</color> <size=70%>a3</size> #45 6%", "red"),
              "<color=#FF7F50>+<color=red>12</color></color> <size=70%>a<color=red>3</color></size> #45 "
              "<color=red>6</color>%");
    // A lone < opens no tag, so the 2 behind it is still coloured.
    EXPECT_EQ(MainUiHelper::ConvertDigitToColor("1 < 2"), "<color=#FF7F50>1</color> < <color=#FF7F50>2</color>");
}
