// Two names that look alike must not be two: the service keeps each as it is seen, and so does the game of who has it.
#pragma once

#include <string>
#include <string_view>

std::string AsSeen(std::string_view text); // without characters that show nothing, and with plain blanks
