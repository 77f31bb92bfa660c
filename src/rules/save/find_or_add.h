// Lists of counters and owned goods are searched by one member; a counter is added when it is first needed.
#pragma once

#include <algorithm>
#include <functional>

// Null when there is none.
template <class List, class Key, class Member>
auto FindEntry(List& list, const Key& key, Member member)
{
    const auto entry = std::ranges::find(list, key, member);
    return entry == list.end() ? nullptr : &*entry;
}

template <class List, class Key, class Member>
auto& FindOrAdd(List& list, const Key& key, Member member)
{
    if (auto* entry = FindEntry(list, key, member))
        return *entry;
    auto& entry = list.emplace_back();
    std::invoke(member, entry) = key;
    return entry;
}
