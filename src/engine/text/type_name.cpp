/*
 * Shortens the compiler's names of types and functions by cutting off scopes, return types and
 * parameters.
 */
#include "engine/text/type_name.h"

#include "engine/owned.h"

#include <cxxabi.h>

#include <cstdlib>
#include <filesystem>

std::string TypeName(const std::type_info& type)
{
    int status = 0;
    const Owned<char, std::free> full(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status));
    const std::string name = full ? full.get() : type.name();
    // Scopes inside template arguments don't count: "game::Box<ui::Text>" gives "Box<ui::Text>",
    // not "Text>".
    const size_t scope = name.substr(0, name.find('<')).rfind("::");
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

std::string CallerName(const std::source_location& caller)
{
    std::string name = caller.function_name(); // "Task<> Lobby::Start(int)"
    // Without a bracket find gives npos, and the name keeps its length.
    name.resize(std::min(name.find('('), name.size()));
    name.erase(0, name.find_last_of(" :") + 1);
    return std::filesystem::path(caller.file_name()).stem().string() + "." + name;
}
