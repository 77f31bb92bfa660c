#include "service/storage.h"

#include "engine/device/log.h"
#include "engine/storage/database.h"
#include "engine/time/async.h"

#include <chrono>

namespace fs = std::filesystem;

namespace {

fs::path CopyOf(const fs::path& file)
{
    return file.string() + ".copy";
}

bool IsSound(const fs::path& file)
{
    try {
        Database database(file);
        return std::get<0>(*database.First<std::string>("PRAGMA quick_check(1)")) == "ok";
    } catch (const DatabaseError& fault) {
        if (fault.IsDamage())
            return false;
        throw;
    }
}

std::string DayOf(const fs::path& file)
{
    const auto time = std::chrono::file_clock::to_sys(fs::last_write_time(file));
    const std::time_t seconds =
        std::chrono::system_clock::to_time_t(std::chrono::time_point_cast<std::chrono::seconds>(time));
    std::tm day{};
    localtime_r(&seconds, &day);
    char text[16];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d", &day)};
}

} // namespace

std::string Storage::Mend(const fs::path& file)
{
    if (!fs::exists(file) || IsSound(file))
        return {};
    Database::SetAside(file);
    const fs::path copy = CopyOf(file);
    if (!fs::exists(copy) || !IsSound(copy))
        return "none";
    fs::copy_file(copy, file);
    return DayOf(copy);
}

void Storage::KeepCopy(const fs::path& file)
{
    constexpr std::chrono::hours kDay(24);
    static bool isCopying = false;
    const fs::path copy = CopyOf(file);
    std::error_code missing;
    const auto last = fs::last_write_time(copy, missing);
    if (isCopying || (!missing && fs::file_time_type::clock::now() - last < kDay))
        return;
    isCopying = true;
    const auto make = [](fs::path from, fs::path to) -> Task<> {
        const auto write = [from, to] { // with a connection of its own, which holds up nobody
            const fs::path fresh = to.string() + ".new";
            fs::remove(fresh);
            Database(from).Do("VACUUM INTO ?", fresh.string());
            fs::rename(fresh, to);
        };
        try {
            co_await Background(write);
        } catch (const std::exception& failure) {
            Log::Error("The daily copy of {} failed: {}", from.string(), failure.what());
        }
        isCopying = false;
    };
    make(file, copy);
}
