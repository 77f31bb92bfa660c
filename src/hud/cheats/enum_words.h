// EnumWords: the names of an enumeration as the code writes them, for what developers type and read. The compiler
// spells them out, so no list has to be kept beside the large enumerations of the tables. `Thousands` are the blocks of
// numbers to look through: EnumWords<StatType, 0, 42> knows 0 to 999 and 42000 to 42999.
#pragma once

#include "engine/lists.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

template <class E, int... Thousands>
class EnumWords
{
public:
    using Names = std::map<E, std::string>; // in the order of their numbers

    static const Names& All()
    {
        static const Names names = [] {
            Names all;
            (Add<Thousands * kBlock>(all, std::make_integer_sequence<int, kBlock>()), ...);
            return all;
        }();
        return names;
    }
    static std::string Name(E value) // its number when it has none
    {
        const auto* found = FindValue(All(), value);
        return found ? *found : std::to_string(static_cast<int>(value));
    }
    static std::optional<E> Find(std::string_view name, bool matchCase = false)
    {
        const auto isSame = [matchCase](char a, char b) {
            return matchCase
                       ? a == b
                       : std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
        };
        for (const auto& [value, known] : All())
            if (std::ranges::equal(name, known, isSame))
                return value;
        return {};
    }
    // A name, or any number.
    static std::optional<E> Read(std::string_view text, bool matchCase = false)
    {
        int number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error == std::errc() && end == text.data() + text.size())
            return static_cast<E>(number);
        return Find(text, matchCase);
    }

private:
    static constexpr int kBlock = 1000;

    template <E... Values>
    static std::string_view Spell()
    {
        return __PRETTY_FUNCTION__; // "… [with E ...Values = {StatType::None, (StatType)1, …}; …"
    }
    template <int First, int... Offsets>
    static void Add(Names& names, std::integer_sequence<int, Offsets...>)
    {
        std::string_view text = Spell<static_cast<E>(First + Offsets)...>();
        text.remove_prefix(text.find("Values = ") + std::string_view("Values = {").size());
        for (int value = First; value < First + kBlock; ++value) {
            const std::string_view word = text.substr(0, text.find_first_of(",}>"));
            if (!word.starts_with('('))
                names.emplace(static_cast<E>(value), word.substr(word.rfind(':') + 1));
            text.remove_prefix(std::min(text.size(), word.size() + std::string_view(", ").size()));
        }
    }
};
