/*
 * Fills placeholders in a text with numbers, dates and words. FormatList finds the placeholders
 * and hands each format to FormatArgument::ToText, which chooses by the kind of value held.
 * Numbers become plain decimal text, then a Decimal, whose digits FormatPattern lays into a
 * pattern; the letter formats D, F and N are short forms of such patterns. Because the work is
 * done on decimal digits, int64_t, float, double and BigInteger share one path.
 */
#include "rules/text/format.h"

#include "engine/text/strings.h"
#include "rules/text/big_integer.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

// A number as its shortest decimal text: 0.digits × 10^point, no zeros at either end. Zero has no digits.
struct Decimal
{
    bool negative = false;
    std::string digits;
    int point = 0;

    // From "-12.5e+3" and the like.
    explicit Decimal(std::string_view text)
    {
        // The flag also serves as the count of characters to skip below. "-12.5" becomes the
        // digits 125 with point 2; "1.5e-7" starts at point -7, gains one for the digit before the
        // dot and ends as 0.15 × 10^-6.
        negative = text.starts_with('-');
        const size_t exponent = text.find('e');
        if (exponent != std::string_view::npos)
            point = ParseInt(text.substr(exponent + 1)).value_or(0);
        text = text.substr(0, exponent).substr(negative);
        bool whole = true;
        for (const char c : text) {
            if (c == '.') {
                whole = false;
            } else {
                digits += c;
                point += whole;
            }
        }
        Tidy();
    }

    void Round(int decimals)
    {
        // The number of digits that stay. Below zero, even the first digit lies beyond the place
        // that decides, and the result is zero.
        const int kept = point + decimals;
        if (kept >= static_cast<int>(digits.size()))
            return;
        const bool up = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        if (up) {
            // Carries to the left through nines. 0.96 to one decimal keeps "9", which turns to
            // "0"; with no digit left to raise, a 1 goes in front and the point moves, giving 1.
            size_t i = digits.size();
            while (i > 0 && digits[i - 1] == '9')
                digits[--i] = '0';
            if (i > 0) {
                ++digits[i - 1];
            } else {
                digits.insert(0, 1, '1');
                ++point;
            }
        }
        Tidy();
    }

    // The digit of 10^place.
    char Digit(int place) const
    {
        // Place 0 is the ones and -1 the first decimal. 12.5 has point 2, so place 0 is index 1,
        // the 2. Places outside the digits read as 0.
        const int index = point - 1 - place;
        return index >= 0 && index < static_cast<int>(digits.size()) ? digits[index] : '0';
    }

    int WholeDigits() const { return std::max(point, 0); }
    int Decimals() const { return std::max(static_cast<int>(digits.size()) - point, 0); }

private:
    void Tidy()
    {
        while (digits.ends_with('0'))
            digits.pop_back();
        // Only zeros in front move the point; those at the end do not change 0.digits. 0.05
        // arrives as 005 with point 1 and leaves as 5 with point -1.
        const size_t zeros = std::min(digits.find_first_not_of('0'), digits.size());
        digits.erase(0, zeros);
        point -= static_cast<int>(zeros);
        if (digits.empty()) {
            // A number rounded to nothing loses its sign, so -0.4 without decimals is 0 and not
            // -0.
            negative = false;
            point = 0;
        }
    }
};

bool IsPlace(char c)
{
    return c == '0' || c == '#';
}

// "00:00", "#,0", "0.0#": digits go in from the right, those beyond the pattern before its first place.
std::string FormatPattern(Decimal number, std::string_view pattern)
{
    const size_t dot = std::min(pattern.find('.'), pattern.size());
    const std::string_view whole = pattern.substr(0, dot);
    const std::string_view fraction = pattern.substr(std::min(dot + 1, pattern.size()));
    // Rounding comes first because a carry can add a whole digit: 9.99 in "0.0" needs two places
    // before the dot.
    number.Round(static_cast<int>(std::ranges::count_if(fraction, IsPlace)));

    const size_t firstPlace = std::min(whole.find_first_of("0#"), whole.size());
    // A comma groups only behind the first place; commas are not written as literals in the whole
    // part.
    const bool grouped = whole.find(',', firstPlace) != std::string_view::npos;
    std::string text; // from the right
    int place = 0;
    const auto put = [&] {
        if (grouped && place > 0 && place % 3 == 0)
            text += ',';
        text += number.Digit(place++);
    };
    for (size_t i = whole.size(); i-- > 0;) {
        if (!IsPlace(whole[i])) {
            if (whole[i] != ',')
                text += whole[i];
            continue;
        }
        if (whole[i] == '0' || place < number.WholeDigits())
            put();
        // At the leftmost place all remaining digits follow, so a short pattern does not cut a
        // number: 1234 in "0" stays 1234.
        while (i == firstPlace && place < number.WholeDigits())
            put();
    }
    if (number.negative)
        text += '-';
    std::ranges::reverse(text);

    std::string decimals;
    int used = 0;
    for (const char c : fraction) {
        if (!IsPlace(c))
            decimals += c;
        else if (++used; c == '0' || used <= number.Decimals())
            decimals += number.Digit(-used);
    }
    // The dot appears only with a digit behind it: 3 in "0.##" is 3, and in "0.##%" it is 3%.
    const bool point = !decimals.empty() && decimals[0] >= '0' && decimals[0] <= '9';
    return text + (point ? "." : "") + decimals;
}

// Marks a format that is no letter with a count. Such formats, and letters other than D, F and N,
// are used as digit patterns.
constexpr int kNoCount = 100;

std::string FormatNumber(const std::string& plain, std::string_view format)
{
    if (format.empty() || plain.find_first_of("in") != std::string::npos) // inf, nan
        return plain;
    // A letter and perhaps a count: D2, F1, N0.
    const int count = format.size() == 1 ? -1 : ParseInt(format.substr(1)).value_or(kNoCount);
    const auto zeros = [count](int otherwise) { return std::string(count < 0 ? otherwise : count, '0'); };
    if (count < kNoCount) {
        switch (format[0]) {
        case 'D':
            return FormatPattern(Decimal(plain), zeros(1));
        case 'F':
            return FormatPattern(Decimal(plain), "0." + zeros(2));
        case 'N':
            return FormatPattern(Decimal(plain), "#,0." + zeros(2));
        }
    }
    return FormatPattern(Decimal(plain), format);
}

} // namespace

// Texts and big numbers are held by view and pointer, so they must outlive the argument.
std::string FormatArgument::ToText(std::string_view format) const
{
    struct Visitor
    {
        std::string_view format;
        std::string operator()(int64_t number) const { return FormatNumber(std::to_string(number), format); }
        std::string operator()(float number) const // as stats are, which were multiplied: 127.99999 is 128
        {
            return FormatNumber(ShortestText(number), format.empty() ? "0.##" : format);
        }
        std::string operator()(double number) const { return FormatNumber(ShortestText(number), format); }
        std::string operator()(std::string_view text) const { return std::string(text); }
        std::string operator()(DateTime time) const
        {
            return time.ToText(format.empty() ? "MM/dd/yyyy HH:mm:ss" : format);
        }
        std::string operator()(const BigInteger* number) const { return FormatNumber(number->ToText(), format); }
    };
    // The number is compared as it would be shown without a format, so a float of 1.001 takes the
    // first word as well.
    if (const size_t bar = format.find('|'); bar != std::string_view::npos)
        return std::string(ToText({}) == "1" ? format.substr(0, bar) : format.substr(bar + 1));
    return std::visit(Visitor{format}, value);
}

std::string FormatList(std::string_view text, std::span<const FormatArgument> arguments)
{
    std::string result;
    for (size_t open; (open = text.find('{')) != std::string_view::npos;) {
        result += text.substr(0, open);
        text.remove_prefix(open);
        const size_t close = text.find('}');
        // The first character behind the brace that is no digit. Requiring one to three digits
        // keeps the index small and makes the ParseInt below succeed.
        const size_t digits = text.find_first_not_of("0123456789", 1);
        const bool placeholder =
            close != std::string_view::npos && digits > 1 && digits < 5 && (digits == close || text[digits] == ':');
        if (!placeholder) {
            result += '{';
            // Only the brace is passed over, so a placeholder right behind it still counts: "{{0}"
            // gives a brace and the argument.
            text.remove_prefix(1);
            continue;
        }
        const auto index = static_cast<size_t>(*ParseInt(text.substr(1, digits - 1)));
        if (index < arguments.size())
            result += arguments[index].ToText(digits == close ? std::string_view()
                                                              : text.substr(digits + 1, close - digits - 1));
        text.remove_prefix(close + 1);
    }
    return result.append(text);
}
