#include "service/storage.h"

#include "engine/device/log.h"
#include "engine/storage/database.h"
#include "engine/storage/user_folder.h"
#include "engine/time/async.h"

#include <fcntl.h>
#include <unistd.h>

#include <chrono>

namespace fs = std::filesystem;

namespace {

fs::path CopyOf(const fs::path& file)
{
    return file.string() + ".copy";
}

bool HasContent(const fs::path& file)
{
    std::error_code missing;
    return fs::file_size(file, missing) > 0 && !missing;
}

bool IsSound(const fs::path& file)
{
    if (!HasContent(file)) // which would do for a new one
        return false;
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

void Sync(const fs::path& path)
{
    const int opened = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isSynced = opened >= 0 && fsync(opened) == 0;
    const int fault = errno;
    close(opened);
    if (!isSynced)
        throw std::system_error(fault, std::generic_category(), path.string());
}

// At no moment, not even in a power cut, is there half a file.
void PutInPlace(const fs::path& fresh, const fs::path& file)
{
    Sync(fresh);
    fs::rename(fresh, file);
    Sync(file.parent_path());
}

int64_t SavedBytes(const fs::path& file)
{
    return std::get<0>(*Database(file).First<int64_t>("SELECT ifnull(sum(length(data)), 0) FROM save"));
}

// Takes the place of the last copy. Where that one has far more in it, something was lost that nobody has noticed yet:
// then it is kept as well.
void Replace(const fs::path& copy, const fs::path& fresh)
{
    if (IsSound(copy) && SavedBytes(fresh) < SavedBytes(copy) / 2)
        Database::SetAside(copy);
    PutInPlace(fresh, copy);
}

} // namespace

std::string Storage::Mend(const fs::path& file)
{
    const fs::path copy = CopyOf(file);
    const bool isNew = !HasContent(file) && !fs::exists(copy);
    if (isNew || IsSound(file))
        return {};
    Database::SetAside(file);
    if (!IsSound(copy))
        return "none";
    const fs::path fresh = file.string() + ".new";
    fs::copy_file(copy, fresh, fs::copy_options::overwrite_existing);
    PutInPlace(fresh, file);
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
            MakePrivate(fresh);
            Database(from).Do("VACUUM INTO ?", fresh.string());
            Replace(to, fresh);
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
