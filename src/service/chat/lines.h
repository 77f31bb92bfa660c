// What holds for every line that a player sends, in channels and in whispers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct HubCall;

namespace Lines {

bool IsText(std::string_view text);               // neither blank nor too long
int32_t Portrait(int32_t heroId);                 // 0 when there is no such hero
std::string KnownLanguage(std::string_view name); // empty when there is no such language

// The time for a new line, by the service's clock: later than `last`, that of the line before it.
int64_t TimeAfter(int64_t last);

// Counts one more line of the caller, whispers included. False when he has sent too many lately. Accounts cost nothing,
// so those of one address that have won no stage count as one player; not on this computer, where a proxy may be.
bool TakeTurn(HubCall& call);

} // namespace Lines
