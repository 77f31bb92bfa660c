// Calendar values in ticks of 100 ns since 0001-01-01. A value says whether it is UTC, local or unmarked, but compares
// by its ticks alone. Nothing here reads the device's zone except ToLocal. Results beyond the calendar stop at its
// ends.
#pragma once

#include <compare>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

struct TimeSpan
{
    int64_t ticks = 0;

    static constexpr int64_t kSecond = 10'000'000;
    static constexpr int64_t kMinute = 60 * kSecond;
    static constexpr int64_t kHour = 60 * kMinute;
    static constexpr int64_t kDay = 24 * kHour;

    static constexpr TimeSpan MaxValue() { return {std::numeric_limits<int64_t>::max()}; }
    static TimeSpan FromDays(double days);
    static TimeSpan FromHours(double hours);
    static TimeSpan FromMinutes(double minutes);
    static TimeSpan FromSeconds(double seconds);

    // Whole components, below zero for a negative span: 25 hours are 1 day and 1 hour.
    constexpr int Days() const { return static_cast<int>(ticks / kDay); }
    constexpr int Hours() const { return static_cast<int>(ticks / kHour % 24); }
    constexpr int Minutes() const { return static_cast<int>(ticks / kMinute % 60); }
    constexpr int Seconds() const { return static_cast<int>(ticks / kSecond % 60); }

    constexpr double TotalDays() const { return static_cast<double>(ticks) / kDay; }
    constexpr double TotalHours() const { return static_cast<double>(ticks) / kHour; }
    constexpr double TotalMinutes() const { return static_cast<double>(ticks) / kMinute; }
    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / kSecond; }

    auto operator<=>(const TimeSpan&) const = default;
};

TimeSpan operator+(TimeSpan a, TimeSpan b);
TimeSpan operator-(TimeSpan a, TimeSpan b);

class DateTime
{
public:
    enum class Zone : uint8_t
    {
        Unmarked,
        Utc,
        Local,
    };

    constexpr DateTime() = default; // the minimum: 0001-01-01 00:00
    explicit DateTime(int64_t ticks, Zone zone = Zone::Unmarked);
    // Each part is brought into its range: February 31 is the month's last day.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Zone zone = Zone::Unmarked);

    static DateTime MinValue() { return {}; }
    static DateTime MaxValue();
    static DateTime UtcNow(); // the device's clock; rules take the server's time from their caller
    static DateTime FromUnixMilliseconds(int64_t milliseconds);

    int64_t Ticks() const { return ticks; }
    Zone GetZone() const { return zone; }
    int64_t ToUnixMilliseconds() const;

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const { return TimeOfDay().Hours(); }
    int Minute() const { return TimeOfDay().Minutes(); }
    int Second() const { return TimeOfDay().Seconds(); }
    int DayOfWeek() const; // 0 is Sunday
    DateTime Date() const; // midnight
    TimeSpan TimeOfDay() const { return {ticks % TimeSpan::kDay}; }

    DateTime AddDays(double days) const { return *this + TimeSpan::FromDays(days); }
    DateTime AddHours(double hours) const { return *this + TimeSpan::FromHours(hours); }
    DateTime AddMinutes(double minutes) const { return *this + TimeSpan::FromMinutes(minutes); }
    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }

    // In the device's zone; unmarked counts as UTC.
    DateTime ToLocal() const;

    // Patterns are made of yyyy M MM d dd HH mm ss f…fffffff and literals; "o" is ISO 8601 with seven decimals.
    std::string ToText(std::string_view pattern) const;
    static std::optional<DateTime> ParseExact(std::string_view text, std::initializer_list<std::string_view> patterns);
    // ISO 8601 in all its common spellings and "MM/dd/yyyy HH:mm:ss", the time optional. Always UTC: a zone is
    // honoured, a text without one taken as it is.
    static std::optional<DateTime> Parse(std::string_view text);

    std::string ToJsonText() const { return ToText("o"); }
    bool FromJsonText(std::string_view text);

    friend DateTime operator+(DateTime time, TimeSpan span);
    friend DateTime operator-(DateTime time, TimeSpan span) { return time + TimeSpan{-span.ticks}; }
    friend TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
    friend bool operator==(DateTime a, DateTime b) { return a.ticks == b.ticks; }
    friend auto operator<=>(DateTime a, DateTime b) { return a.ticks <=> b.ticks; }

private:
    int64_t ticks = 0;
    Zone zone = Zone::Unmarked;
};
