#pragma once

#include <string>
#include <typeinfo>

std::string TypeName(const std::type_info& type); // "Sound_Manager": without namespaces
