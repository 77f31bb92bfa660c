// What the program is.
#pragma once

#include <string>

namespace Application {

inline const std::string kIdentifier = "game";
inline const std::string kTitle = "Kelmir"; // of the window
inline const std::string kVersion = "1.6.7";
inline const std::string kPlatform = "Linux";

// Which build this is; set once, from the command line.
inline bool isEditor = false;
inline bool isTest = false;  // for testers
inline bool isStore = false; // as players get it

} // namespace Application
