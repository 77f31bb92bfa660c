// What holds for every line that a player sends, in channels and in whispers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Lines {

bool IsText(std::string_view text);               // neither blank nor too long
int32_t Portrait(int32_t heroId);                 // 0 when there is no such hero
std::string KnownLanguage(std::string_view name); // empty when there is no such language

// When it is said, by the service's clock. No two lines of a place have the same time.
int64_t TimeAfter(int64_t last);

// False: he has sent too many lately, whispers included. Else this one counts.
bool TakeTurn(const std::string& userId);

} // namespace Lines
