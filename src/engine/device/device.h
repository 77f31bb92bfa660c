// The machine that the program runs on.
#pragma once

#include <string>
#include <string_view>

namespace Device {

std::string Model();
std::string SystemText(); // the operating system with its version

// Of the screen; 0 and empty without one.
float DotsPerInch();
std::string GraphicsInterface();
std::string VideoDriver();

// The language chosen on the device: as a culture name such as "ko-KR", and as the number that games store for it,
// from 0 for Afrikaans to 43 for an unknown one.
std::string Culture();
int LanguageNumber();
int LanguageNumber(std::string_view culture);

void Vibrate(); // briefly: gamepads rumble, where there are any

} // namespace Device
