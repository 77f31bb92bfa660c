// One log for the whole program, on standard error. Never pass secrets (tokens, keys) to it.
#pragma once

#include <fmt/core.h>

#include <functional>
#include <string>

namespace Log {

enum class Kind
{
    Info,
    Warning,
    Error
};

inline bool showsInfo = false; // else only the hook hears it

void Write(Kind kind, const std::string& text);

template <class... Args>
void Info(fmt::format_string<Args...> form, Args&&... args)
{
    Write(Kind::Info, fmt::format(form, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> form, Args&&... args)
{
    Write(Kind::Warning, fmt::format(form, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> form, Args&&... args)
{
    Write(Kind::Error, fmt::format(form, std::forward<Args>(args)...));
}

// A mistake of the program itself: an error in the log. Tests set a handler that makes them fail.
inline std::function<void(const std::string& text)> onMistake = [](const std::string& text) {
    Write(Kind::Error, text);
};
template <class... Args>
void Mistake(fmt::format_string<Args...> form, Args&&... args)
{
    onMistake(fmt::format(form, std::forward<Args>(args)...));
}

// Sees every line; what it logs itself does not come back to it.
using Hook = std::function<void(Kind kind, const std::string& text)>;
void SetHook(Hook hook);

} // namespace Log
