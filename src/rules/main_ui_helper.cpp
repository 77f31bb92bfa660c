/*
 * Turns times and numbers into texts, parses lists of numbers, and makes random draws and weighted
 * picks. The texts for remaining time go through SpanText, which chooses one of three by the
 * length of the span. GetRandom, and Pick through it, look at the shared pointer `seeded`, which a
 * SeededDraw sets while it lives and then puts back. Is_Lotto and the Shuffle without a generator
 * go straight to Random.
 */
#include "rules/main_ui_helper.h"

#include "engine/random/random.h"
#include "engine/text/strings.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

namespace {

SeededRandom* seeded; // null: the game's own source

// Texts of a span, chosen by its whole length: over a day, over an hour, else.
struct SpanTexts
{
    std::string_view days, hours, minutes;
};

// {0}, {1} and {2} are the largest three components that the chosen text is about.
template <class Text>
std::string SpanText(TimeSpan span, const SpanTexts& texts, Text text)
{
    span = std::max(span, TimeSpan()); // a time that has passed leaves nothing
    if (span.ticks > TimeSpan::kDay)
        return Format(text(texts.days), span.Days(), span.Hours(), span.Minutes());
    if (span.ticks > TimeSpan::kHour)
        return Format(text(texts.hours), span.Hours(), span.Minutes(), span.Seconds());
    // Only two values are passed here, so a text for minutes may use {0} and {1} but not {2}.
    return Format(text(texts.minutes), span.Minutes(), span.Seconds());
}

std::string LanSpan(TimeSpan span, const SpanTexts& keys)
{
    return SpanText(span, keys, [](std::string_view key) { return Lan::Get(key); });
}

std::string PlainSpan(TimeSpan span, const SpanTexts& formats)
{
    return SpanText(span, formats, [](std::string_view format) { return format; });
}

template <class T, class Parse>
std::vector<T> ConvertAll(std::span<const std::string> texts, Parse parse)
{
    std::vector<T> numbers;
    for (const std::string& text : texts) {
        const auto number = parse(text);
        if (!number)
            throw std::invalid_argument("\"" + text + "\" is not a number");
        numbers.push_back(*number);
    }
    return numbers;
}

template <class T>
int Pick(std::span<const T> weights)
{
    // Weights 10, 0, 30 give rolls from 0 to 39. A roll of 9 picks index 0; a roll of 10 passes
    // over it, and over the empty weight that adds nothing, to index 2.
    const T roll = MainUiHelper::GetRandom(T(0), std::accumulate(weights.begin(), weights.end(), T(0)));
    T sum = 0;
    int last = 0; // the highest float roll equals the sum of all and belongs to the last weight
    for (size_t i = 0; i < weights.size(); ++i) {
        sum += weights[i];
        if (sum > roll)
            return static_cast<int>(i);
        if (weights[i] > 0)
            last = static_cast<int>(i);
    }
    return last;
}

std::vector<int> Numbers(int count)
{
    std::vector<int> numbers(std::max(count, 0));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

std::vector<int> First(std::vector<int> list, int count)
{
    // A negative count gives an empty list, and one beyond the size gives the whole list; resize
    // alone would pad it with zeros.
    list.resize(std::clamp<size_t>(std::max(count, 0), 0, list.size()));
    return list;
}

} // namespace

std::string MainUiHelper::DateTimeToString(DateTime time)
{
    return time.ToText("MM/dd/yyyy HH:mm:ss");
}

DateTime MainUiHelper::StringToDateTime(std::string_view text)
{
    // Dates are written with the space, but the form without it is read as well.
    return DateTime::ParseExact(text, {"MM/dd/yyyy HH:mm:ss", "MM/dd/yyyyHH:mm:ss"}).value_or(DateTime());
}

std::string MainUiHelper::GetTimeString(double seconds)
{
    const TimeSpan span = std::max(TimeSpan::FromSeconds(seconds), TimeSpan());
    // Hours are those within the day, so 86,490 seconds, a day and a minute and a half, reads
    // 01:30.
    if (span.Hours() == 0)
        return Format("{0:D2}:{1:D2}", span.Minutes(), span.Seconds());
    return Format("{0:D2}:{1:D2}:{2:D2}", span.Hours(), span.Minutes(), span.Seconds());
}

std::string MainUiHelper::GetLvString(int lv, float size)
{
    return lv == 0 ? "" : Format(Lan::Get("Str_Lv2"), lv, size);
}

std::string MainUiHelper::GetLeftDate(TimeSpan left)
{
    return LanSpan(left, {"Str_LeftTime_DHM", "Str_LeftTime_HMS", "Str_LeftTime_MS"});
}

std::string MainUiHelper::GetLeftDateShort(TimeSpan left)
{
    return LanSpan(left, {"Str_Day", "Str_Hour", "Str_Minutes"});
}

std::string MainUiHelper::GetLastLogin(TimeSpan ago)
{
    return LanSpan(ago, {"Str_LastDateDH", "Str_LastDateH", "Str_LastDateM"});
}

std::string MainUiHelper::GetLeftDate2(TimeSpan left)
{
    return PlainSpan(left, {"{0:D2} : {1:D2} : {2:D2}", "{0:D2} : {1:D2} : {2:D2}", "{0:D2} : {1:D2}"});
}

std::string MainUiHelper::GetLeftDate3(TimeSpan left)
{
    return PlainSpan(left, {"{0:D2}:{1:D2}:{2:D2}", "{0:D2}:{1:D2}:{2:D2}", "{0:D2}:{1:D2}"});
}

DateTime MainUiHelper::GetNextDay(DateTime time)
{
    return time.Date().AddDays(1);
}

DateTime MainUiHelper::GetNextWeek(DateTime time)
{
    // Days count from Sunday as 0, and the result is the coming Monday at midnight. Wednesday, 3,
    // adds 4 + 1 days; Monday adds 7, never 0. Without the remainder Sunday would add 8 instead of
    // 1.
    return time.Date().AddDays((7 - time.DayOfWeek()) % 7 + 1);
}

DateTime MainUiHelper::GetSundayNight(DateTime time)
{
    return GetNextWeek(time).AddSeconds(-1);
}

DateTime MainUiHelper::GetEndOfMonthMidnight(DateTime time)
{
    return DateTime(time.Year(), time.Month(), 31, 0, 0, 0, time.GetZone()).AddDays(1);
}

int MainUiHelper::ToMilliseconds(float seconds)
{
    // The bounds are the largest floats that fit into an int. The int maximum itself would round
    // up to 2147483648 as a float, and casting that is undefined.
    return static_cast<int>(std::clamp(seconds * 1000.0f, -2147483520.0f, 2147483520.0f));
}

// Rounded down: a player who has 1,999 must not read "2.0K" beside a price of 2,000.
std::string MainUiHelper::SimplifyNumber(int64_t n)
{
    // Negative numbers also leave here, written out in full.
    if (n <= 999)
        return std::to_string(n);
    constexpr std::string_view kUnits = "KMBT";
    size_t unit = 0;
    // Counting in whole tenths cuts off instead of rounding: 1,999 becomes 19 and reads 1.9K.
    // 1,500,000 becomes 15,000 tenths of K, then 15 of M, and reads 1.5M. After T the number just
    // grows.
    int64_t tenths = n / 100;
    for (; tenths >= 10'000 && unit + 1 < kUnits.size(); ++unit)
        tenths /= 1000;
    return Format("{0}.{1}{2}", tenths / 10, tenths % 10, kUnits.substr(unit, 1));
}

std::string MainUiHelper::FormatLargeNumber(double n)
{
    // Written as a negation so that NaN, which fails every comparison, takes this way too and does
    // not reach the search for a unit.
    if (!(n >= 100000))
        return FormatNumberWithCommas(n);
    constexpr std::string_view kUnits[] = {"", "K", "M", "B", "T", "Qa", "Qi", "Sx", "Sp", "Oc", "No", "Dc"};
    constexpr double kCutoffs[] = {1, 1e3, 1e6, 1e9, 1e12, 1e15, 1e18, 1e21, 1e24, 1e27, 1e30, 1e33};
    // The unit is the one before the first cutoff above n: for 123,456 that cutoff is 1e6, so K is
    // used and the text is 123.46K. Anything from 1e33 on stays with the last unit.
    const auto unit = std::ranges::upper_bound(kCutoffs, n) - std::begin(kCutoffs) - 1;
    return Format("{0:F2}{1}", n / kCutoffs[unit], kUnits[unit]);
}

std::string MainUiHelper::GetFighterNumber(float n)
{
    constexpr float kWhole = 100; // from here on without a decimal
    return Format(n < kWhole ? "{0:0.#}" : "{0:N0}", n);
}

std::vector<int> MainUiHelper::DistributeProjectiles(int total, int count)
{
    // A total or count of 0 or less gives an empty list, so the loop never divides by zero. The
    // remainder goes to the first shares: 3 over 5 is 1, 1, 1, 0, 0.
    std::vector<int> shares(total > 0 ? std::max(count, 0) : 0);
    for (size_t i = 0; i < shares.size(); ++i)
        shares[i] = total / count + (static_cast<int>(i) < total % count);
    return shares;
}

std::vector<int> MainUiHelper::ConvertLStringToLInt(std::span<const std::string> texts)
{
    return ConvertAll<int>(texts, ParseInt);
}

std::vector<float> MainUiHelper::ConvertLStringToLFloat(std::span<const std::string> texts)
{
    return ConvertAll<float>(texts, ParseFloat);
}

int MainUiHelper::GetRandom(int min, int max)
{
    return seeded ? seeded->Next(min, max) : Random::Int(min, max);
}

float MainUiHelper::GetRandom(float min, float max)
{
    return seeded ? static_cast<float>(min + seeded->Sample() * (max - min)) : Random::Float(min, max);
}

bool MainUiHelper::Is_Lotto(int percentage)
{
    // The roll runs from 0 to 99, so 100 always wins. Below 1 nothing is drawn.
    return percentage >= 1 && Random::Int(0, 100) < percentage;
}

bool MainUiHelper::Is_Lotto(float percentage)
{
    return percentage > std::numeric_limits<float>::denorm_min() &&
           percentage * 1000 > static_cast<float>(Random::Int(0, 100000));
}

int MainUiHelper::Pick_Among_Possibility(std::span<const int> weights)
{
    return Pick(weights);
}

int MainUiHelper::Pick_Among_Possibility(std::span<const float> weights)
{
    return Pick(weights);
}

std::vector<int> MainUiHelper::PickRand(int all, int cnt)
{
    std::vector<int> numbers = Numbers(all);
    // The whole list is shuffled before it is cut, so the number of draws depends on `all` and not
    // on `cnt`.
    return First(Shuffle(numbers), cnt);
}

std::vector<int> MainUiHelper::PickRand(int all, int cnt, SeededRandom& rng)
{
    return First(Shuffle(Numbers(all), rng), cnt);
}

std::vector<int> MainUiHelper::Shuffle(std::vector<int>& list)
{
    std::vector<int> shuffled;
    while (!list.empty()) {
        const int value = list[Random::Int(0, static_cast<int>(list.size()))];
        shuffled.push_back(value);
        // Taking each value out is what ends the loop. With duplicates the first equal one goes,
        // which makes no difference to the result.
        list.erase(std::ranges::find(list, value));
    }
    return shuffled;
}

std::vector<int> MainUiHelper::Shuffle(const std::vector<int>& list, SeededRandom& rng)
{
    std::vector<int> shuffled = list;
    // Takes one draw less than there are elements, and its order is fixed by the generator; a
    // change here changes every seeded list.
    for (int n = static_cast<int>(shuffled.size()); n > 1; --n)
        std::swap(shuffled[rng.Next(n)], shuffled[n - 1]);
    return shuffled;
}

std::string MainUiHelper::ConvertDigitToColor(std::string_view text, std::string_view color)
{
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    std::string result;
    for (size_t i = 0; i < text.size();) {
        size_t end = i + 1;
        // A tag is copied whole, so in "<size=20>5" only the 5 is coloured. A '<' that no '>'
        // follows is an ordinary character.
        if (text[i] == '<' && text.find('>', i) != std::string_view::npos) {
            end = text.find('>', i) + 1;
        } else if (isDigit(text[i])) {
            while (end < text.size() && isDigit(text[end]))
                ++end;
            // Digits right after '#' stay plain, as in a colour code or a number such as #12.
            if (i == 0 || text[i - 1] != '#') {
                result += Format("<color={0}>{1}</color>", color, text.substr(i, end - i));
                i = end;
                continue;
            }
        }
        result += text.substr(i, end - i);
        i = end;
    }
    return result;
}

SeededDraw::SeededDraw(int seed) : generator(seed), previous(seeded)
{
    // The pointer leads into this object, so a copy or a move would leave it aimed at the wrong
    // generator.
    seeded = &generator;
}

SeededDraw::~SeededDraw()
{
    // Putting back the earlier generator lets scopes nest, provided that they end in the reverse
    // order of their beginning.
    seeded = previous;
}
