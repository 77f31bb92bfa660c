// What members' games tell the guild in its channel: "Anna made a donation. (+300)". Anybody could type that, so the
// service remembers for a minute what a member has done, and only the line that fits it stays a line of the system.
#pragma once

#include "rules/text/system_language.h"
#include "service/service.h"

namespace GuildNotices {

using Text = std::function<std::string(const std::string& nickname, SystemLanguage)>;

void Expect(const std::string& userId, Text text);
void Expect(Call& call, Text text); // from the caller, once all that he did is on the disk

// The line as the members may see it: without its mark, unless it is true.
std::string Check(const std::string& userId, const std::string& nickname, const std::string& line);

} // namespace GuildNotices
