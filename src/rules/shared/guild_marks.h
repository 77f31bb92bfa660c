// Members' games tell each other what has happened in the guild by lines of its channel that begin with a mark. What
// people type never begins with one: their games and the service see to that.
#pragma once

#include <string_view>

namespace GuildMarks {

inline constexpr std::string_view kSystem = "[SYS]";
inline constexpr std::string_view kHighlight = "[SYS2]";
inline constexpr std::string_view kChange = "[SYSR]";     // the others read the guild anew
inline constexpr std::string_view kRefresh = "[REFRESH]"; // the same, without a line that anybody sees

inline std::string_view Of(std::string_view text) // empty: somebody typed it
{
    for (const std::string_view mark : {kSystem, kHighlight, kChange, kRefresh})
        if (text.starts_with(mark))
            return mark;
    return {};
}

} // namespace GuildMarks
