// Two names that look alike must not count as different. So service and game keep names in the form that AsSeen gives.
#pragma once

#include <string>
#include <string_view>

// Without characters that show nothing, with single plain blanks, and with accents on their letters. Empty when it is
// longer than any name.
std::string AsSeen(std::string_view text);

bool IsBlank(std::string_view text); // nobody would see anything of it
