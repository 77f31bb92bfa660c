// What a build charges by: its version, whose code has some of the prices, and a digest of the shipped tables that have
// the others. The game's and its service's are compared before anything is paid, as builds of one version may differ,
// too.
#pragma once

#include <string>
#include <string_view>

namespace Edition {

std::string Own(); // "1.6.8:" and the digest

// Whether a player of this game is shown what this service charges. An older game is left to the service's settings.
bool IsServed(std::string_view game, std::string_view service);

} // namespace Edition
