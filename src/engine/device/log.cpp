#include "engine/device/log.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace {

Log::Hook hook;
thread_local bool inHook = false;

spdlog::logger& Console()
{
    static const auto logger = [] {
        auto console =
            std::make_shared<spdlog::logger>("game", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        console->set_pattern("%H:%M:%S.%e %^%l%$ %v");
        return console;
    }();
    return *logger;
}

} // namespace

void Log::SetHook(Hook newHook)
{
    hook = std::move(newHook);
}

// Texts of strangers get into lines: a line break in one must not look like a line of its own.
static std::string OnOneEntry(std::string_view text)
{
    std::string entry;
    for (const char c : text)
        if (c == '\n')
            entry += "\n    ";
        else
            entry += static_cast<unsigned char>(c) < ' ' && c != '\t' ? '?' : c;
    return entry;
}

void Log::Write(Kind kind, const std::string& text)
{
    constexpr spdlog::level::level_enum kLevels[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    if (kind != Kind::Info || showsInfo)
        Console().log(kLevels[static_cast<int>(kind)], spdlog::string_view_t(OnOneEntry(text)));
    if (!hook || inHook)
        return;
    inHook = true;
    try {
        hook(kind, text);
    } catch (const std::exception& failure) {
        Console().error("The log hook failed: {}", failure.what());
    }
    inHook = false;
}
