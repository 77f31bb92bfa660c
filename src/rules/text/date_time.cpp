/*
 * Converts calendar dates to counts of 100 ns ticks and back, and reads and writes them as text.
 * Both directions go through sys_days of std::chrono, shifted by the ticks between year 1 and
 * 1970. Adding a span to a date goes through Add, which stops at the ends of int64_t, and then
 * through the DateTime constructor, which stops at the ends of the calendar. ToText and ParseExact
 * cut their patterns up with the same TakePiece; Parse has no pattern and works out the order of
 * the date itself. Text that is read ends in Parts::Build, which refuses what the constructor
 * would bend into range.
 */
#include "rules/text/date_time.h"

#include "engine/text/strings.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {

using namespace std::chrono;

// 719,162 days of 864,000,000,000 ticks. Calendar relies on this being a whole number of days.
constexpr int64_t kUnixEpoch = 621'355'968'000'000'000;
constexpr int64_t kLastTick = 3'155'378'975'999'999'999; // of the year 9999

// Stops at the end of the range instead of wrapping. A sum overflows only when both numbers have
// the same sign, so the sign of a tells which end was passed.
int64_t Add(int64_t a, int64_t b)
{
    int64_t sum;
    if (__builtin_add_overflow(a, b, &sum))
        return a < 0 ? std::numeric_limits<int64_t>::min() : std::numeric_limits<int64_t>::max();
    return sum;
}

TimeSpan Span(double count, int64_t unit)
{
    const double ticks = count * static_cast<double>(unit);
    // NaN fails every comparison, so the range check below would let it through to llround.
    if (std::isnan(ticks))
        return {};
    // 9.2e18 lies just below the int64_t limit of about 9.223e18, so llround gets a number that
    // fits; infinity ends here too. The lower end is -MaxValue because the smallest int64_t cannot
    // be negated, and operator- negates spans.
    if (std::abs(ticks) >= 9.2e18)
        return {ticks < 0 ? -TimeSpan::MaxValue().ticks : TimeSpan::MaxValue().ticks};
    return {std::llround(ticks)};
}

int64_t DayTicks(year_month_day day)
{
    return kUnixEpoch + sys_days(day).time_since_epoch().count() * TimeSpan::kDay;
}

year_month_day Calendar(int64_t ticks)
{
    // The time of day goes first, so the division is exact before 1970 too. Noon of 1969-12-31 is
    // half a day below the epoch and would otherwise be cut to day 0, 1970-01-01, instead of day
    // -1.
    return sys_days(days((ticks - ticks % TimeSpan::kDay - kUnixEpoch) / TimeSpan::kDay));
}

// Asked for per moment, in seconds since 1970, because summer time changes the offset within a
// year.
TimeSpan LocalOffset(time_t moment)
{
    tm local{};
    localtime_r(&moment, &local);
    return {local.tm_gmtoff * TimeSpan::kSecond};
}

// Longer numbers are not cut: 2024 with two digits stays 2024. Zeros would land before a minus
// sign, so callers pass no negative values.
std::string Padded(int64_t value, size_t digits)
{
    std::string text = std::to_string(value);
    return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

// A letter's index here is its place in the arrays of ParsePattern and ToText, so the three orders
// must change together. Both handle f before they look up an index.
constexpr std::string_view kPatternLetters = "yMdHmsf";

// Takes the next piece off a date pattern: a run of one letter, or a single literal character (letter 0).
struct PatternPiece
{
    char letter;
    size_t length;
    char literal;
};

// The pattern must not be empty; both callers loop until it is.
PatternPiece TakePiece(std::string_view& pattern)
{
    const char first = pattern[0];
    if (kPatternLetters.find(first) == std::string_view::npos) {
        // A backslash makes the next character a literal, even a pattern letter. At the very end
        // of a pattern it stands for itself.
        const bool escaped = first == '\\' && pattern.size() > 1;
        const char literal = pattern[escaped];
        pattern.remove_prefix(escaped ? 2 : 1);
        return {0, 1, literal};
    }
    const size_t length = std::min(pattern.find_first_not_of(first), pattern.size());
    pattern.remove_prefix(length);
    return {first, length, 0};
}

// Reads texts from the left; every Take leaves the text alone when it does not fit.
struct Scanner
{
    std::string_view rest;

    bool Take(char c)
    {
        if (rest.empty() || rest[0] != c)
            return false;
        rest.remove_prefix(1);
        return true;
    }

    // Takes as many digits as it can, up to most, and writes value only on success. With 1 to 2
    // digits allowed, "123" gives 12 and leaves "3".
    bool TakeNumber(int& value, size_t fewest, size_t most)
    {
        size_t count = 0;
        int number = 0;
        while (count < most && count < rest.size() && rest[count] >= '0' && rest[count] <= '9')
            number = number * 10 + (rest[count++] - '0');
        if (count < fewest)
            return false;
        rest.remove_prefix(count);
        value = number;
        return true;
    }

    bool TakeFraction(int64_t& ticks, size_t fewest, size_t most)
    {
        const size_t before = rest.size();
        int fraction = 0;
        if (!TakeNumber(fraction, fewest, std::min<size_t>(most, 7)))
            return false;
        ticks = fraction;
        // Scales what was read to seven decimals: "25" becomes 2,500,000 ticks, a quarter of a
        // second.
        for (size_t digits = before - rest.size(); digits < 7; ++digits)
            ticks *= 10;
        // Digits past the seventh are finer than a tick. They are taken and dropped, not rounded,
        // so that the text after them can still be read.
        for (int beyond = 0; most > 7 && TakeNumber(beyond, 1, 1);) {
        }
        return true;
    }
};

// Parts that a text does not name keep these defaults, so a time alone falls on 0001-01-01.
struct Parts
{
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    int64_t fraction = 0;

    std::optional<DateTime> Build() const
    {
        const year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
        // Has to come before the constructor below, which would turn February 30 into the month's
        // last day instead of failing.
        if (year < 1 || year > 9999 || !date.ok() || hour > 23 || minute > 59 || second > 59)
            return std::nullopt;
        return DateTime(DateTime(year, month, day, hour, minute, second).Ticks() + fraction);
    }
};

// Letters accept at least as many digits as the pattern shows and at least up to two: "M" reads 5
// and 12, "MM" only 05 and 12. The whole text must be used up.
std::optional<DateTime> ParsePattern(std::string_view text, std::string_view pattern)
{
    Parts parts;
    Scanner scan{text};
    while (!pattern.empty()) {
        const PatternPiece piece = TakePiece(pattern);
        int* const numbers[] = {&parts.year, &parts.month, &parts.day, &parts.hour, &parts.minute, &parts.second};
        bool fits;
        if (!piece.letter)
            fits = scan.Take(piece.literal);
        else if (piece.letter == 'f')
            fits = scan.TakeFraction(parts.fraction, piece.length, piece.length);
        else
            fits = scan.TakeNumber(*numbers[kPatternLetters.find(piece.letter)], piece.length,
                                   std::max<size_t>(piece.length, 2));
        if (!fits)
            return std::nullopt;
    }
    return scan.rest.empty() ? parts.Build() : std::nullopt;
}

} // namespace

TimeSpan TimeSpan::FromDays(double days)
{
    return Span(days, kDay);
}

TimeSpan TimeSpan::FromHours(double hours)
{
    return Span(hours, kHour);
}

TimeSpan TimeSpan::FromMinutes(double minutes)
{
    return Span(minutes, kMinute);
}

TimeSpan TimeSpan::FromSeconds(double seconds)
{
    return Span(seconds, kSecond);
}

TimeSpan operator+(TimeSpan a, TimeSpan b)
{
    return {Add(a.ticks, b.ticks)};
}

TimeSpan operator-(TimeSpan a, TimeSpan b)
{
    return {Add(a.ticks, -b.ticks)};
}

DateTime::DateTime(int64_t value, Zone valueZone) : ticks(std::clamp<int64_t>(value, 0, kLastTick)), zone(valueZone) {}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Zone valueZone) : zone(valueZone)
{
    const auto inMonth = std::chrono::year(std::clamp(year, 1, 9999)) / std::clamp(month, 1, 12);
    // The last day depends on the year and month already brought into range: day 31 of February
    // becomes 29 in 2024 and 28 in 2023.
    const auto last = static_cast<int>(static_cast<unsigned>((inMonth / std::chrono::last).day()));
    ticks = DayTicks(inMonth / std::clamp(day, 1, last)) + std::clamp(hour, 0, 23) * TimeSpan::kHour +
            std::clamp(minute, 0, 59) * TimeSpan::kMinute + std::clamp(second, 0, 59) * TimeSpan::kSecond;
}

DateTime DateTime::MaxValue()
{
    return DateTime(kLastTick);
}

DateTime DateTime::UtcNow()
{
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    return DateTime(kUnixEpoch + now * 10, Zone::Utc);
}

DateTime DateTime::FromUnixMilliseconds(int64_t milliseconds)
{
    // Limits the input so that the multiplication cannot overflow; the constructor then cuts the
    // result to the calendar.
    constexpr int64_t kMost = kLastTick / 10'000;
    return DateTime(kUnixEpoch + std::clamp(milliseconds, -kMost, kMost) * 10'000, Zone::Utc);
}

int64_t DateTime::ToUnixMilliseconds() const
{
    // Below zero before 1970. Parts of a millisecond are cut towards zero.
    return (ticks - kUnixEpoch) / 10'000;
}

int DateTime::Year() const
{
    return static_cast<int>(Calendar(ticks).year());
}

int DateTime::Month() const
{
    return static_cast<int>(static_cast<unsigned>(Calendar(ticks).month()));
}

int DateTime::Day() const
{
    return static_cast<int>(static_cast<unsigned>(Calendar(ticks).day()));
}

int DateTime::DayOfWeek() const
{
    // For 1970-01-01 this is (719,162 + 1) % 7 = 4, a Thursday.
    return static_cast<int>((ticks / TimeSpan::kDay + 1) % 7); // the first day of year 1 was a Monday
}

DateTime DateTime::Date() const
{
    return DateTime(ticks - ticks % TimeSpan::kDay, zone);
}

DateTime operator+(DateTime time, TimeSpan span)
{
    return DateTime(Add(time.ticks, span.ticks), time.zone);
}

DateTime DateTime::ToLocal() const
{
    // Local ticks already hold the offset; converting again would add it twice.
    if (zone == Zone::Local)
        return *this;
    return DateTime(Add(ticks, LocalOffset(ToUnixMilliseconds() / 1000).ticks), Zone::Local);
}

std::string DateTime::ToText(std::string_view pattern) const
{
    if (pattern == "o") {
        std::string text = ToText("yyyy-MM-ddTHH:mm:ss.fffffff");
        if (zone == Zone::Utc)
            return text + "Z";
        if (zone == Zone::Unmarked)
            return text;
        // The ticks are local, but LocalOffset wants a UTC moment. The first call reads them as if
        // they were UTC to get a near offset; the second asks at the moment corrected by it.
        const time_t here = ToUnixMilliseconds() / 1000;
        const TimeSpan offset = LocalOffset(here - LocalOffset(here).ticks / TimeSpan::kSecond);
        // The sign is written apart because Hours and Minutes are both negative west of UTC: -3
        // and -30 become -03:30.
        return text + (offset.ticks < 0 ? "-" : "+") + Padded(std::abs(offset.Hours()), 2) + ":" +
               Padded(std::abs(offset.Minutes()), 2);
    }
    const year_month_day date = Calendar(ticks);
    const int64_t values[] = {static_cast<int>(date.year()),
                              static_cast<unsigned>(date.month()),
                              static_cast<unsigned>(date.day()),
                              Hour(),
                              Minute(),
                              Second()};
    std::string text;
    while (!pattern.empty()) {
        const PatternPiece piece = TakePiece(pattern);
        // Fractions are cut, not rounded: 1,234,567 ticks under fff give 123. One or two y give
        // the year within its century, so 2005 is 5 or 05.
        if (!piece.letter)
            text += piece.literal;
        else if (piece.letter == 'f')
            text += Padded(ticks % TimeSpan::kSecond, 7).substr(0, piece.length);
        else if (piece.letter == 'y' && piece.length <= 2)
            text += Padded(values[0] % 100, piece.length);
        else
            text += Padded(values[kPatternLetters.find(piece.letter)], piece.length);
    }
    return text;
}

std::optional<DateTime> DateTime::ParseExact(std::string_view text, std::initializer_list<std::string_view> patterns)
{
    // The first pattern that fits wins, so their order matters where a text fits several.
    for (const std::string_view pattern : patterns)
        if (const auto time = ParsePattern(text, pattern))
            return time;
    return std::nullopt;
}

std::optional<DateTime> DateTime::Parse(std::string_view text)
{
    Scanner scan{Trim(text)};
    Parts parts;
    // A separator in fifth place means the year leads, as in 2024-05-31. Otherwise the order is
    // month, day, year with slashes, as in 05/31/2024.
    const bool yearFirst = scan.rest.size() > 4 && (scan.rest[4] == '-' || scan.rest[4] == '/');
    const char between = yearFirst ? scan.rest[4] : '/';
    int* const order[] = {yearFirst ? &parts.year : &parts.month, yearFirst ? &parts.month : &parts.day,
                          yearFirst ? &parts.day : &parts.year};
    if (!scan.TakeNumber(*order[0], 1, 4) || !scan.Take(between) || !scan.TakeNumber(*order[1], 1, 2) ||
        !scan.Take(between) || !scan.TakeNumber(*order[2], yearFirst ? 1 : 4, yearFirst ? 2 : 4))
        return std::nullopt;
    if (scan.Take('T') || scan.Take(' ')) {
        if (!scan.TakeNumber(parts.hour, 1, 2) || !scan.Take(':') || !scan.TakeNumber(parts.minute, 2, 2))
            return std::nullopt;
        if (scan.Take(':') && !scan.TakeNumber(parts.second, 2, 2))
            return std::nullopt;
        // The limit of 20 only has to exceed 7, which makes TakeFraction swallow all further
        // digits.
        if (scan.Take('.') && !scan.TakeFraction(parts.fraction, 1, 20))
            return std::nullopt;
    }
    scan.rest = TrimStart(scan.rest);
    TimeSpan offset;
    if (!scan.Take('Z') && !scan.rest.empty()) {
        const int sign = scan.Take('-') ? -1 : 1;
        int hours = 0, minutes = 0;
        if ((sign > 0 && !scan.Take('+')) || !scan.TakeNumber(hours, 2, 2))
            return std::nullopt;
        // The minutes of an offset may follow a colon, follow directly or be absent: +09:00, +0900
        // and +09 are equal.
        if ((scan.Take(':') || !scan.rest.empty()) && !scan.TakeNumber(minutes, 2, 2))
            return std::nullopt;
        offset.ticks = sign * (hours * TimeSpan::kHour + minutes * TimeSpan::kMinute);
    }
    const auto time = parts.Build();
    if (!time || !scan.rest.empty())
        return std::nullopt;
    // A text ahead of UTC goes back by its offset: 09:00+09:00 is 00:00 UTC.
    return DateTime(time->Ticks() - offset.ticks, Zone::Utc);
}

bool DateTime::FromJsonText(std::string_view text)
{
    const auto time = Parse(text);
    if (time)
        *this = *time;
    // Empty text counts as success but leaves the value as it was; so does text that cannot be
    // read, which returns false.
    return time || text.empty();
}
