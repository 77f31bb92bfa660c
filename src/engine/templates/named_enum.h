// An enumeration whose values data and messages call by the names that the code has for them:
//     NAMED_ENUM(MapType, None, Tuto, Normal, Arena = 10, Rank_Infinity);
// is `enum class MapType : int32_t { None, … }` with its kEnumNames. Numbers are written as digits.
#pragma once

#include "engine/templates/value.h"

#include <stdexcept>

#define NAMED_ENUM(Type, ...)                                                                                          \
    enum class Type : int32_t                                                                                          \
    {                                                                                                                  \
        __VA_ARGS__                                                                                                    \
    };                                                                                                                 \
    template <>                                                                                                        \
    inline constexpr auto kEnumNames<Type> = ReadEnum<Type, CountEnum(#__VA_ARGS__)>(#__VA_ARGS__)

// Plain loops: every file that knows the enumeration runs them while it is compiled.
constexpr size_t CountEnum(const char* list)
{
    size_t count = 1;
    for (; *list; ++list)
        count += *list == ',';
    return count;
}

template <class E, size_t N>
constexpr auto ReadEnum(const char* list) // "None, Tuto, Arena = 10", as the preprocessor writes it
{
    std::array<std::pair<std::string_view, E>, N> names;
    int value = 0;
    for (auto& [name, named] : names) {
        const char* const begin = list;
        while (*list && *list != ',' && *list != ' ')
            ++list;
        name = {begin, static_cast<size_t>(list - begin)};
        if (*list == ' ')
            for (value = 0, list += 3; *list && *list != ','; ++list)
                value = *list >= '0' && *list <= '9' ? value * 10 + *list - '0' : throw std::invalid_argument(begin);
        named = static_cast<E>(value++);
        if (*list)
            list += 2;
    }
    return names;
}
