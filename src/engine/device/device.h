// The machine that the program runs on.
#pragma once

#include <string>
#include <string_view>

namespace Device {

std::string UniqueId(); // 32 hex digits, made once and kept in the user's folder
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

// The network that leads to a server. A server on this machine counts as one on a local network.
enum class Network
{
    None,
    Carrier, // which costs the player money
    Local
};
Network NetworkTo(std::string_view address);

// Shows a page or begins a mail in the program that the player uses for it. False for anything but http, https and
// mailto addresses, without a window, and when there is no such program.
bool OpenAddress(const std::string& address);

bool HasScreenKeyboard(); // which comes up when a text is edited

void Vibrate(); // briefly: gamepads rumble, where there are any

} // namespace Device
