// Two names that look alike must not be two: the service keeps each as it is seen, and so does the game of who has it.
#pragma once

#include <string>
#include <string_view>

// Without characters that show nothing, with single plain blanks, and with accents on their letters. Empty when it is
// longer than any name.
std::string AsSeen(std::string_view text);

bool IsBlank(std::string_view text); // nobody would see anything of it
