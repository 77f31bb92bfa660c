#pragma once

#include <string>
#include <string_view>

// Letters that come apart from their accents, and Korean ones in pieces, become one character each.
std::string Compose(std::string_view text);
