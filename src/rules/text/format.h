// Format("{0} / {1:N0}", a, b): the formats stand in data, so nothing here throws. A missing argument is empty, braces
// that hold no placeholder stay, arguments are not searched for placeholders. Always point and comma, whatever the
// device's language; rounding takes the shortest decimal text of a number, halves away from zero.
//
//   D2      at least two digits                      F0 … F9  fixed decimals
//   N0      1,234,567                                0  00  0.0  0.#  #,0  digit patterns
//   00:00   digits filled in from the right: 90 is 00:90, 100 is 01:00
//   day|days  no number but the word that goes with it: the first with 1
//   o, yyyy-MM-dd …  dates, as DateTime::ToText
#pragma once

#include "rules/text/date_time.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

class BigInteger;

class FormatArgument
{
public:
    template <std::integral T>
    FormatArgument(T number) : value(static_cast<int64_t>(number))
    {
    }
    FormatArgument(bool truth) : value(std::string_view(truth ? "True" : "False")) {}
    FormatArgument(float number) : value(number) {}
    FormatArgument(double number) : value(number) {}
    FormatArgument(const char* text) : value(std::string_view(text)) {}
    FormatArgument(std::string_view text) : value(text) {}
    FormatArgument(const std::string& text) : value(std::string_view(text)) {}
    FormatArgument(DateTime time) : value(time) {}
    FormatArgument(const BigInteger& number) : value(&number) {}

    std::string ToText(std::string_view format) const;

private:
    std::variant<int64_t, float, double, std::string_view, DateTime, const BigInteger*> value;
};

std::string FormatList(std::string_view text, std::span<const FormatArgument> arguments);

template <class... T>
std::string Format(std::string_view text, const T&... arguments)
{
    return FormatList(text, std::array<FormatArgument, sizeof...(T)>{FormatArgument(arguments)...});
}
