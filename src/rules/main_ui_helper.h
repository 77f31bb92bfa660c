// Small rules that every part of the game shares: dates in records, remaining-time and number texts, every roll and
// weighted pick. Times come from the caller; it passes the server's.
#pragma once

#include "engine/math/color.h"
#include "engine/math/vec2.h"
#include "rules/seeded_random.h"
#include "rules/text/date_time.h"
#include "rules/text/format.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

class MainUiHelper
{
public:
    // "MM/dd/yyyy HH:mm:ss", the form of every date in the save. What does not parse is the minimum date.
    static std::string DateTimeToString(DateTime time);
    static DateTime StringToDateTime(std::string_view text);

    static std::string GetTimeString(double seconds); // 01:30, or 02:01:30 from an hour on; whole days are dropped
    static std::string GetLvString(int lv, float size);
    static std::string GetLeftDate(TimeSpan left);
    static std::string GetLeftDateShort(TimeSpan left);
    static std::string GetLastLogin(TimeSpan ago);
    static std::string GetLeftDate2(TimeSpan left); // 01 : 02 : 03
    static std::string GetLeftDate3(TimeSpan left); // 01:02:03
    static DateTime GetNextDay(DateTime time);
    static DateTime GetNextWeek(DateTime time);    // when weekly counts begin anew
    static DateTime GetSundayNight(DateTime time); // 23:59:59 of this week's Sunday; by its day the week is named
    static DateTime GetEndOfMonthMidnight(DateTime time);
    static int ToMilliseconds(float seconds);

    static std::string SimplifyNumber(int64_t n); // 1.5K
    template <class T>
    static std::string FormatNumberWithCommas(const T& n)
    {
        return Format("{0:N0}", n);
    }
    static std::string FormatLargeNumber(double n); // 99,999, then 123.46K
    static std::string GetFighterNumber(float n);   // health or attack: 12.5, but 1,438
    static std::string GetAspdString(float aspd) { return Format("{0:F2}", 1 / aspd); }
    static std::vector<int> DistributeProjectiles(int total, int count); // 7 over 3 is 3, 2, 2
    // Throws std::invalid_argument at the first text that is no number.
    static std::vector<int> ConvertLStringToLInt(std::span<const std::string> texts);
    static std::vector<float> ConvertLStringToLFloat(std::span<const std::string> texts);

    // Draws come from the game's source of chance. In the scope of a SeededDraw, GetRandom and the weighted picks take
    // its generator instead; Is_Lotto, and PickRand and Shuffle without a generator, never do.
    static int GetRandom(int min, int max);       // min ≤ x < max
    static float GetRandom(float min, float max); // both ends possible
    static bool Is_Lotto(int percentage);
    static bool Is_Lotto(float percentage); // to three decimals
    static int Pick_Among_Possibility(std::span<const int> weights);
    static int Pick_Among_Possibility(std::span<const float> weights);
    static std::vector<int> PickRand(int all, int cnt); // distinct numbers from 0 up to all
    static std::vector<int> PickRand(int all, int cnt, SeededRandom& rng);
    static std::vector<int> Shuffle(std::vector<int>& list); // leaves `list` empty
    static std::vector<int> Shuffle(const std::vector<int>& list, SeededRandom& rng);

    // The digits of a rich text in a colour; those inside tags stay.
    static std::string ConvertDigitToColor(std::string_view text, std::string_view color = "#FF7F50");

    static float DistanceSquared(Vec2 a, Vec2 b) { return (a - b).LengthSquared(); }

    static constexpr Color ColorDeActivated = {120 / 255.0f, 90 / 255.0f, 90 / 255.0f, 1}; // a cost out of reach
};

// GetRandom and the weighted picks draw from a generator of their own while this lives, so that a client and the
// service get the same list. No await may lie inside.
class SeededDraw
{
public:
    explicit SeededDraw(int seed);
    ~SeededDraw();
    SeededDraw(const SeededDraw&) = delete;
    SeededDraw& operator=(const SeededDraw&) = delete;

private:
    SeededRandom generator;
    SeededRandom* previous;
};
