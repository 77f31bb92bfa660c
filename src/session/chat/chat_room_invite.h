// Codes of rooms for two, 4 or 6 digits. An invitation is an ordinary line: wherever a code stands in one, it can be
// tapped.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ChatRoomInvite_Game {

struct Links
{
    std::string text; // rich text, safe to show
    bool hasLinks;    // their ids are "room:" and the code
};
Links FormatLinks(std::string_view text);

std::optional<std::string> TryNormalizeCode(std::string_view value);
std::string BuildMessage(std::string_view nickname, std::string_view code); // empty without a proper code

} // namespace ChatRoomInvite_Game
