#include "engine/storage/preferences.h"

#include "engine/device/log.h"
#include "engine/http/http.h"
#include "engine/lists.h"
#include "engine/owned.h"
#include "engine/storage/database.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"

#include <sqlite3.h>

#include <array>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <variant>

namespace fs = std::filesystem;

namespace {

using Value = std::variant<int32_t, std::string>;
using Values = std::map<std::string, Value, std::less<>>;

using Connection = Owned<sqlite3, sqlite3_close_v2>;
using Statement = Owned<sqlite3_stmt, sqlite3_finalize>;

struct File
{
    fs::path path;
    Connection database;  // none while nothing can be written
    bool isWhole = false; // it holds all that was stored, and needs only what changes
};

struct Store
{
    std::array<File, 2> files; // the same in both: the second takes over when the first is damaged or gone
    Values values;
    std::set<std::string, std::less<>> changed;
    bool cleared = false;  // before the changes
    bool isUnread = false; // there is something that can't be read now: it may be later, so nothing takes its place
};
std::optional<Store> store;
bool flushAtFrameEnd = false;

bool Execute(sqlite3* database, const char* sql)
{
    return sqlite3_exec(database, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}

Statement Prepare(sqlite3* database, const char* sql)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, sql, -1, &statement, nullptr);
    return Statement(statement);
}

std::string Text(const Statement& row, int column)
{
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row.get(), column));
    return {bytes ? bytes : "", static_cast<size_t>(sqlite3_column_bytes(row.get(), column))};
}

// Opens the file for writing, and gives the result of the last step.
int Connect(File& to)
{
    if (!IsUserFolderOurs())
        return SQLITE_READONLY;
    MakePrivate(to.path);
    sqlite3* opened = nullptr;
    int result = sqlite3_open(to.path.c_str(), &opened);
    Connection database(opened);
    sqlite3_busy_timeout(opened, 200);
    // The write-ahead log without a sync for each commit: safe when the process dies, and quick enough for any frame.
    // The index holds each value once more, by which a check finds a single damaged byte.
    if (result == SQLITE_OK &&
        !Execute(opened, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;"
                         "CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value) WITHOUT ROWID;"
                         "CREATE INDEX IF NOT EXISTS preferences_value ON preferences (value)"))
        result = sqlite3_errcode(opened);
    if (result == SQLITE_OK)
        to.database = std::move(database);
    return result;
}

// On a full disk, or in a folder that may not be changed, a player must not seem to be a new one. Otherwise than usual,
// this makes no files beside the store. What was stored before a crash may be in its log only, which is read with a
// connection that locks nothing and leaves the log as it is.
Connection OpenToRead(const fs::path& path)
{
    sqlite3* opened = nullptr;
    std::error_code missing;
    const char* way = fs::exists(path.string() + "-wal", missing) ? "?vfs=unix-none" : "?immutable=1";
    const std::string name = "file:" + Http::PercentEncode(path.string()) + way;
    sqlite3_open_v2(name.c_str(), &opened, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    Execute(opened, "PRAGMA locking_mode = EXCLUSIVE");
    return Connection(opened);
}

// All that can be read. False when something is damaged.
bool Read(sqlite3* database, Values& into)
{
    const Statement check = Prepare(database, "PRAGMA integrity_check(1)");
    const bool isWhole = check && sqlite3_step(check.get()) == SQLITE_ROW && Text(check, 0) == "ok";
    const Statement rows = Prepare(database, "SELECT key, value FROM preferences");
    int step = SQLITE_ERROR;
    while (rows && (step = sqlite3_step(rows.get())) == SQLITE_ROW) {
        if (sqlite3_column_type(rows.get(), 1) == SQLITE_INTEGER)
            into[Text(rows, 0)] = sqlite3_column_int(rows.get(), 1);
        else
            into[Text(rows, 0)] = Text(rows, 1);
    }
    return isWhole && step == SQLITE_DONE;
}

// Puts one entry as it is now, or takes it out.
bool WriteEntry(const Values& values, const std::string& key, sqlite3_stmt* put, sqlite3_stmt* remove)
{
    const auto* entry = FindValue(values, key);
    sqlite3_stmt* const statement = entry ? put : remove;
    sqlite3_bind_text64(statement, 1, key.data(), key.size(), SQLITE_STATIC, SQLITE_UTF8);
    if (entry) {
        if (const int32_t* number = std::get_if<int32_t>(entry))
            sqlite3_bind_int(statement, 2, *number);
        else {
            const auto& text = std::get<std::string>(*entry);
            sqlite3_bind_text64(statement, 2, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
        }
    }
    const bool written = sqlite3_step(statement) == SQLITE_DONE;
    sqlite3_reset(statement);
    return written;
}

template <class Keys>
bool Write(File& to, const Values& values, const Keys& changed, bool cleared)
{
    if (!to.database && Connect(to) != SQLITE_OK) // perhaps there is room by now
        return false;
    sqlite3* const database = to.database.get();
    const Statement put = Prepare(database, "INSERT OR REPLACE INTO preferences VALUES (?1, ?2)");
    const Statement remove = Prepare(database, "DELETE FROM preferences WHERE key = ?1");
    if (put && remove && Execute(database, "BEGIN IMMEDIATE") &&
        (!cleared || Execute(database, "DELETE FROM preferences")) &&
        std::ranges::all_of(changed,
                            [&](const auto& key) { return WriteEntry(values, key, put.get(), remove.get()); }) &&
        Execute(database, "COMMIT"))
        return true;
    Log::Error("{} cannot be written: {}", to.path.string(), sqlite3_errmsg(database));
    Execute(database, "ROLLBACK");
    return false;
}

bool WriteAll(File& to, const Values& values)
{
    return Write(to, values, std::views::keys(values), true);
}

// Gives all that could be read. `isSound` when that is what was stored: it is not for a file that was damaged, which is
// set aside, or is new.
Values Load(File& from, bool& isSound)
{
    std::error_code missing;
    int result = fs::is_directory(from.path, missing) ? SQLITE_NOTADB : Connect(from);
    Values values;
    const bool isWhole = result == SQLITE_OK && Read(from.database.get(), values);
    if (result == SQLITE_NOTADB || result == SQLITE_CORRUPT || (result == SQLITE_OK && !isWhole)) {
        from.database.reset();
        Database::SetAside(from.path);
        result = Connect(from);
    }
    isSound = isWhole && !values.empty();
    if (!from.database) {
        if (IsUserFolderOurs())
            Log::Error("{} cannot be written: {}", from.path.string(), sqlite3_errstr(result));
        isSound = Read(OpenToRead(from.path).get(), values) && !values.empty();
    }
    return values;
}

Store& Open()
{
    if (store)
        return *store;
    store.emplace();
    store->files[0].path = UserFolder() / "preferences.db";
    store->files[1].path = UserFolder() / "preferences.db.copy";
    std::array<Values, 2> found;
    std::array<bool, 2> isSound{};
    for (size_t i = 0; i < found.size(); ++i)
        found[i] = Load(store->files[i], isSound[i]);
    store->values = found[isSound[0] || !isSound[1] ? 0 : 1];
    if (!isSound[0] && !isSound[1]) // what is left of either
        store->values.insert(found[1].begin(), found[1].end());
    for (size_t i = 0; i < found.size(); ++i) {
        File& file = store->files[i];
        file.isWhole = (isSound[i] && found[i] == store->values) || (file.database && WriteAll(file, store->values));
    }
    store->isUnread = store->values.empty() && std::ranges::any_of(store->files, [](const File& file) {
                          std::error_code missing;
                          return !file.database && fs::file_size(file.path, missing) > 0 && !missing;
                      });
    return *store;
}

template <class T>
const T* Find(std::string_view key)
{
    const auto& values = Open().values;
    const auto* found = FindValue(values, key);
    return found ? std::get_if<T>(found) : nullptr;
}

void Put(std::string_view key, Value value)
{
    Store& into = Open();
    const auto [place, added] = into.values.try_emplace(std::string(key));
    if (!added && place->second == value)
        return;
    place->second = std::move(value);
    into.changed.emplace(key);
}

const bool addedToLoop = Loop::Add(Loop::Stage::FrameEnd, [] {
    if (std::exchange(flushAtFrameEnd, false))
        Preferences::Flush();
});

} // namespace

int32_t Preferences::GetInt(std::string_view key, int32_t fallback)
{
    const int32_t* value = Find<int32_t>(key);
    return value ? *value : fallback;
}

std::string Preferences::GetText(std::string_view key, std::string_view fallback)
{
    const std::string* value = Find<std::string>(key);
    return value ? *value : std::string(fallback);
}

bool Preferences::Has(std::string_view key)
{
    return Open().values.contains(key);
}

void Preferences::Set(std::string_view key, int32_t value)
{
    Put(key, value);
}

void Preferences::Set(std::string_view key, std::string_view value)
{
    Put(key, std::string(value));
}

void Preferences::Delete(std::string_view key)
{
    auto& values = Open().values;
    if (const auto found = values.find(key); found != values.end()) {
        values.erase(found);
        store->changed.emplace(key);
    }
}

void Preferences::DeleteAll()
{
    Open().values.clear();
    store->changed.clear();
    store->cleared = true;
}

void Preferences::DeleteAllNaming(std::string_view part)
{
    if (part.empty())
        return;
    std::erase_if(Open().values, [part](const auto& entry) {
        const bool isNamed = entry.first.find(part) != entry.first.npos;
        if (isNamed)
            store->changed.insert(entry.first);
        return isNamed;
    });
}

bool Preferences::Flush()
{
    Store& from = Open();
    if (from.changed.empty() && !from.cleared)
        return true;
    if (from.isUnread)
        return false;
    const auto isWritten = [&from](File& to) {
        return to.isWhole ? Write(to, from.values, from.changed, from.cleared)
                          : (to.isWhole = WriteAll(to, from.values));
    };
    if (std::ranges::count_if(from.files, isWritten) < std::ssize(from.files)) // also tries the second
        return false;
    from.changed.clear();
    from.cleared = false;
    return true;
}

// The synced transaction takes what was flushed before along; without a change of its own there is none. The copy needs
// no sync, as a power cut damages no file.
bool Preferences::FlushToDisk()
{
    Store& from = Open();
    File& first = from.files[0];
    const bool isChanged = !from.changed.empty() || from.cleared;
    if (!first.database && (!isChanged || Connect(first) != SQLITE_OK))
        return !isChanged;
    Execute(first.database.get(), "PRAGMA synchronous = FULL");
    const bool isWritten = isChanged ? Flush() : Execute(first.database.get(), "PRAGMA wal_checkpoint");
    Execute(first.database.get(), "PRAGMA synchronous = NORMAL");
    return isWritten;
}

void Preferences::FlushSoon()
{
    flushAtFrameEnd = true;
}

void Preferences::Close()
{
    if (store)
        Flush();
    flushAtFrameEnd = false;
    store.reset();
}
