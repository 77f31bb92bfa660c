// Names in the code, for logs and support codes.
#pragma once

#include <source_location>
#include <string>
#include <typeinfo>

std::string TypeName(const std::type_info& type);           // "Sound_Manager": without namespaces
std::string CallerName(const std::source_location& caller); // "lobby.Start": of the file and the function
