#include "service/storage.h"

#include "engine/device/log.h"
#include "engine/storage/database.h"
#include "engine/storage/user_folder.h"
#include "engine/time/async.h"
#include "service/saves.h"

#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <fstream>

namespace fs = std::filesystem;

namespace {

fs::path CopyOf(const fs::path& file)
{
    return file.string() + ".copy";
}

fs::path BegunOf(const fs::path& copy) // a copy that is being made, or that the end of the service has cut short
{
    return copy.string() + ".new";
}

uintmax_t SizeOf(const fs::path& file)
{
    std::error_code missing;
    const uintmax_t size = fs::file_size(file, missing);
    return missing ? 0 : size;
}

bool HasContent(const fs::path& file)
{
    return SizeOf(file) > 0;
}

// Each value by which somebody is found stands in an index, too, so this finds a single damaged byte of it.
constexpr const char* kFullCheck = "PRAGMA integrity_check(1)";
constexpr const char* kRowsCheck = "PRAGMA quick_check(1)"; // leaves out whether the indices fit

bool IsSound(const fs::path& file, const char* check = kFullCheck)
{
    if (!HasContent(file)) // SQLite takes an empty file for a sound new one
        return false;
    try {
        Database database(file, Database::AsItIs);
        return *database.Get<std::string>(check) == "ok";
    } catch (const DatabaseError& fault) {
        if (fault.IsDamage())
            return false;
        throw;
    }
}

void Remove(const fs::path& file) // and what an attempt before may have left beside it
{
    for (const char* part : {"", "-journal", "-wal", "-shm"})
        fs::remove_all(file.string() + part);
}

void CopyRows(const fs::path& from, const fs::path& to)
{
    Remove(to);
    MakePrivate(to);
    Database(from).Do("VACUUM INTO ?", to.string());
}

// Where only an index is damaged, the rows alone make a sound file, and nothing is lost. False when rows are damaged.
bool Rebuild(const fs::path& file, const fs::path& fresh)
{
    if (!IsSound(file, kRowsCheck))
        return false;
    try {
        CopyRows(file, fresh);
        Database(fresh).Execute("REINDEX"); // an index is copied with its damage
        return IsSound(fresh) && !Database(fresh).Get<std::string>("PRAGMA foreign_key_check");
    } catch (const DatabaseError& fault) {
        if (fault.IsDiskFull() || IsDiskFull()) // it may work later
            throw;
        return false;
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
    return *Database(file, Database::AsItIs).Get<int64_t>("SELECT ifnull(sum(length(data)), 0) FROM save");
}

// Puts the fresh copy in place of the last one. Where the last one has far more in it, something was lost that nobody
// has noticed yet: then it is kept as well.
void Replace(const fs::path& copy, const fs::path& fresh)
{
    if (fs::is_directory(copy) || (IsSound(copy) && SavedBytes(fresh) < SavedBytes(copy) / 2))
        Database::SetAside(copy);
    PutInPlace(fresh, copy);
}

// What players have paid for since the copy was made, as far as the damaged file can still tell.
void TakePaid(const fs::path& damaged, const fs::path& fresh)
try {
    Database database(fresh);
    database.Do("ATTACH ? AS damaged", damaged.string());
    database.Execute("CREATE TEMP VIEW paid AS SELECT paid_save.* FROM damaged.paid_save JOIN main.save USING (user) "
                     "WHERE json_valid(paid_save.data)");
    // The goods first, and each purchase only where its goods are: one that is forgotten is at worst granted once more.
    database.Do("INSERT OR REPLACE INTO save (user, data) SELECT user, paid.data FROM paid JOIN save USING (user) "
                "WHERE json_valid(save.data) AND paid.data ->> '$.updateCount' >= save.data ->> '$.updateCount'");
    database.Do("INSERT OR IGNORE INTO purchase (id, user, answer) "
                "SELECT id, user, answer FROM damaged.purchase JOIN paid USING (user)");
    // The file may be damaged again before it has another copy.
    database.Do("INSERT OR REPLACE INTO paid_save (user, day, data) SELECT user, day, data FROM paid");
} catch (const DatabaseError& fault) {
    Log::Error("Not all that was paid for since the last copy is kept: {}", fault.what());
}

// Who puts the copy back by its name may leave the log of the file before it, which would spoil it as it is opened.
// A file that has a log says so in its head.
void RemoveForeignLog(const fs::path& file)
{
    constexpr int kJournal = 18, kWithoutLog = 1;
    if (std::ifstream(file, std::ios::binary).seekg(kJournal).get() == kWithoutLog)
        for (const char* part : {"-wal", "-shm"})
            fs::remove(file.string() + part);
}

// Gives whether it could: a damaged file is none to copy.
bool MakeCopy(const fs::path& file, const fs::path& copy)
{
    const fs::path fresh = BegunOf(copy);
    Remove(fresh);
    // Afterwards a start that mends the file must find room for another, or nobody could play. Players need some, too.
    const uintmax_t size = SizeOf(file), replaced = SizeOf(copy);
    if (fs::space(file.parent_path()).available + replaced < 2 * size + size / 8)
        throw std::runtime_error("the disk has no room for it");
    if (!IsSound(file))
        return false;
    try {
        CopyRows(file, fresh);
        {
            Database made(fresh, Database::AsItIs); // without a log, by which RemoveForeignLog knows it
            Storage::MendSaves(made, file);
        }
        Replace(copy, fresh);
    } catch (...) {
        Remove(fresh);
        throw;
    }
    return true;
}

} // namespace

std::string Storage::Mend(const fs::path& file)
{
    const fs::path copy = CopyOf(file), fresh = file.string() + ".new";
    const bool isMended = !fs::exists(file) && IsSound(fresh); // by a start that was cut short before its last step
    if (!isMended && !fs::exists(copy) && !HasContent(file))   // a first start; on a full disk it leaves an empty file
        return {};
    RemoveForeignLog(file);
    if (IsSound(file))
        return {};
    Remove(BegunOf(copy)); // its room is needed
    std::string day;
    bool isThere = isMended || Rebuild(file, fresh);
    if (!isThere && HasContent(copy)) {
        day = DayOf(copy);
        Remove(fresh);
        fs::copy_file(copy, fresh);
        isThere = IsSound(fresh);
        if (isThere && HasContent(file))
            TakePaid(file, fresh);
    }
    if (isThere)
        Sync(fresh); // takes the longest, and without the file a start that is cut short would know less
    Database::SetAside(file);
    if (!isThere) {
        Remove(fresh);
        if (HasContent(copy)) // damaged, too, and would pass for today's
            Database::SetAside(copy);
        return "none";
    }
    PutInPlace(fresh, file);
    return day;
}

std::string Storage::MendSaves(Database& database, const fs::path& file)
{
    const fs::path copy = CopyOf(file);
    return Saves::Mend(database, copy, HasContent(copy) ? DayOf(copy) : "");
}

void Storage::EndDamaged(std::string_view fault)
{
    Log::Error("The service ends, and mends its file when it starts again: {}", fault);
    isDamaged = true;
    Loop::Quit();
}

void Storage::KeepCopy(const fs::path& file)
{
    constexpr std::chrono::hours kDay(24);
    static bool isCopying = false;
    const fs::path copy = CopyOf(file);
    std::error_code missing;
    const auto last = fs::last_write_time(copy, missing);
    // A copy dated in the future was made while the clock was ahead.
    if (isCopying || (!missing && std::chrono::abs(fs::file_time_type::clock::now() - last) < kDay))
        return;
    isCopying = true;
    const auto make = [](fs::path from, fs::path to) -> Task<> {
        const auto write = [from, to] { return MakeCopy(from, to); }; // its own connections hold up nobody
        try {
            const bool isSound = co_await Background(write);
            if (!isSound) // the copy would get older with each day
                EndDamaged(from.string());
        } catch (const std::exception& failure) {
            Log::Error("The daily copy of {} failed: {}", from.string(), failure.what());
        }
        isCopying = false;
    };
    make(file, copy);
}
