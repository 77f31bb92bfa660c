// What the program is.
#pragma once

#include <string>

namespace Application {

inline const std::string kIdentifier = "game";
inline const std::string kTitle = "Kelmir"; // of the window
// The first change of prices after a release raises it: tests/rules/edition_test.cpp tells when.
inline const std::string kVersion = "1.6.8";
inline const std::string kPlatform = "Linux";

// Which build this is; set once, from the command line.
inline bool isEditor = false;
inline bool isTest = false;  // for testers
inline bool isStore = false; // as players get it

} // namespace Application
