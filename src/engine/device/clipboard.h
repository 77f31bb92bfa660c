/*
 * Lets texts pass to and from other programs while a window is open.
 */
#pragma once

#include <string>

namespace Clipboard {

std::string Get();
void Set(const std::string& text);

} // namespace Clipboard
