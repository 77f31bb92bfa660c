// How one value is written in a template. A kind of value that templates may hold specialises ValueText:
//     template <> struct ValueText<Ease> { static bool Read(std::string_view text, Ease& value); };
// An enumeration lists its names instead:
//     template <> inline constexpr auto kEnumNames<Align> = EnumNames<Align>({{"left", Align::Left}, …});
// and may then also be written as its number.
#pragma once

#include "engine/math/color.h"
#include "engine/math/rect.h"

#include <array>
#include <charconv>
#include <concepts>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

template <class E, size_t N>
constexpr std::array<std::pair<std::string_view, E>, N> EnumNames(std::pair<std::string_view, E> (&&names)[N])
{
    return std::to_array(std::move(names));
}
template <class E>
inline constexpr std::nullptr_t kEnumNames = nullptr;

// One whose values are rows of a table is written as numbers only:
//     template <> inline constexpr auto kEnumNames<UnitType> = kNoNames<UnitType>;
template <class E>
inline constexpr std::array<std::pair<std::string_view, E>, 0> kNoNames{};

template <class E>
concept NamedEnum = !std::is_same_v<decltype(kEnumNames<E>), const std::nullptr_t>;

// As listed; "" for a value without a name.
template <class E>
constexpr std::string_view EnumName(E value)
{
    static_assert(NamedEnum<E>, "Include the header that names this enumeration's values");
    for (const auto& [name, named] : kEnumNames<E>)
        if (named == value)
            return name;
    return {};
}

template <class V>
struct ValueText;

// The parts of a text between separators, without the blanks around them. An empty text has none.
std::vector<std::string_view> SplitValue(std::string_view text, char separator);

template <class V>
requires std::is_arithmetic_v<V>
struct ValueText<V>
{
    static bool Read(std::string_view text, V& value)
    {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        return error == std::errc() && end == text.data() + text.size();
    }
};
template <>
struct ValueText<bool>
{
    static bool Read(std::string_view text, bool& value)
    {
        value = text == "true";
        return value || text == "false";
    }
};
template <>
struct ValueText<std::string>
{
    static bool Read(std::string_view text, std::string& value)
    {
        value = text;
        return true;
    }
};
template <>
struct ValueText<Vec2> // "x,y", or one number for both
{
    static bool Read(std::string_view text, Vec2& value);
};
template <>
struct ValueText<Color> // "#RRGGBB", "#RRGGBBAA" or a colour name
{
    static bool Read(std::string_view text, Color& value);
};
template <>
struct ValueText<Rect> // "left,bottom,width,height"
{
    static bool Read(std::string_view text, Rect& value);
};
template <>
struct ValueText<Insets> // "left,right,top,bottom", or one number for all
{
    static bool Read(std::string_view text, Insets& value);
};
template <class E>
requires std::is_enum_v<E>
struct ValueText<E>
{
    static bool Read(std::string_view text, E& value)
    {
        static_assert(NamedEnum<E>, "Include the header that names this enumeration's values");
        for (const auto& [name, named] : kEnumNames<E>)
            if (name == text) {
                value = named;
                return true;
            }
        std::underlying_type_t<E> number{};
        if (!ValueText<std::underlying_type_t<E>>::Read(text, number))
            return false;
        value = static_cast<E>(number);
        return true;
    }
};

template <class V>
concept ReadsText = requires(std::string_view text, V& value)
{
    {
        ValueText<V>::Read(text, value)
        } -> std::same_as<bool>;
};
template <ReadsText V>
struct ValueText<std::vector<V>> // "one; two; three"
{
    static bool Read(std::string_view text, std::vector<V>& value)
    {
        value.clear();
        for (std::string_view part : SplitValue(text, ';')) {
            V item{};
            if (!ValueText<V>::Read(part, item))
                return false;
            value.push_back(std::move(item));
        }
        return true;
    }
};
