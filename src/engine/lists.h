// Questions to lists. `member` is the field or function of each entry whose value is compared.
//
//     if (Contains(heroes, type, &Hero::t)) …
//     if (const Rank* rank = FindEntry(ranks, type, &Rank::t)) …
#pragma once

#include <algorithm>
#include <functional>

template <class List, class Value, class Member = std::identity>
bool Contains(const List& list, const Value& value, Member member = {})
{
    return std::ranges::find(list, value, member) != std::ranges::end(list);
}

// Null when no entry fits.
template <class List, class Condition>
auto* FindIf(List& list, Condition fits)
{
    const auto entry = std::ranges::find_if(list, fits);
    return entry == std::ranges::end(list) ? nullptr : &*entry;
}

template <class List, class Value, class Member>
auto* FindEntry(List& list, const Value& value, Member member)
{
    const auto entry = std::ranges::find(list, value, member);
    return entry == std::ranges::end(list) ? nullptr : &*entry;
}

// What a map holds under a key.
template <class Map, class Key>
auto* FindValue(Map& map, const Key& key)
{
    const auto entry = map.find(key);
    return entry == map.end() ? nullptr : &entry->second;
}

// Counters are added when they are first needed.
template <class List, class Value, class Member>
auto& FindOrAdd(List& list, const Value& value, Member member)
{
    if (auto* entry = FindEntry(list, value, member))
        return *entry;
    auto& entry = list.emplace_back();
    std::invoke(member, entry) = value;
    return entry;
}

template <class List, class Value>
void AddOnce(List& list, const Value& value)
{
    if (!Contains(list, value))
        list.push_back(value);
}
