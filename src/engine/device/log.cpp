#include "engine/device/log.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <mutex>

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

// A fault that logs without end must not fill the disk: after the first megabyte of errors, only a kilobyte a second
// is written; the same for warnings.
class Allowance
{
public:
    bool Take(size_t bytes)
    {
        const std::lock_guard lock(mutex);
        const auto now = std::chrono::steady_clock::now();
        left = std::min(left + kEachSecond * std::chrono::duration<double>(now - last).count(), kAtOnce);
        last = now;
        if (left < static_cast<double>(bytes)) {
            ++omitted;
            return false;
        }
        left -= static_cast<double>(bytes);
        if (omitted > 0)
            Console().warn("{} lines were left out", std::exchange(omitted, 0));
        return true;
    }

private:
    static constexpr double kAtOnce = 1 << 20, kEachSecond = 1 << 10; // bytes

    std::mutex mutex;
    double left = kAtOnce;
    std::chrono::steady_clock::time_point last = std::chrono::steady_clock::now();
    int omitted = 0;
};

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
    static Allowance allowances[std::size(kLevels)];
    const auto level = static_cast<size_t>(kind);
    if ((kind != Kind::Info || showsInfo) && allowances[level].Take(text.size()))
        Console().log(kLevels[level], spdlog::string_view_t(OnOneEntry(text)));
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
