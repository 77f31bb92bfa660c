// Ids of what was claimed already: a list that forgets its oldest entries. An empty id is never claimed.
#pragma once

#include "engine/lists.h"

#include <string>
#include <string_view>
#include <vector>

inline bool HasClaimed(const std::vector<std::string>& ids, std::string_view id)
{
    return !id.empty() && Contains(ids, id);
}

// False when there was nothing to note.
inline bool Claim(std::vector<std::string>& ids, std::string_view id, size_t most)
{
    if (id.empty() || HasClaimed(ids, id))
        return false;
    ids.emplace_back(id);
    if (ids.size() > most)
        ids.erase(ids.begin(), ids.end() - static_cast<ptrdiff_t>(most));
    return true;
}
