#include "engine/storage/preferences.h"

#include "engine/device/log.h"
#include "engine/http/http.h"
#include "engine/lists.h"
#include "engine/storage/database.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"

#include <sqlite3.h>

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <variant>

namespace fs = std::filesystem;

namespace {

using Value = std::variant<int32_t, std::string>;

struct CloseDatabase
{
    void operator()(sqlite3* database) const { sqlite3_close_v2(database); }
};
struct FreeStatement
{
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Connection = std::unique_ptr<sqlite3, CloseDatabase>;
using Statement = std::unique_ptr<sqlite3_stmt, FreeStatement>;

struct Store
{
    fs::path file;
    Connection database; // none while nothing can be written
    std::map<std::string, Value, std::less<>> values;
    std::set<std::string, std::less<>> changed;
    bool cleared = false; // before the changes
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

// Opens the file for writing. Gives the result of the last step, as do the next two.
int Connect(Store& to)
{
    MakePrivate(to.file);
    sqlite3* opened = nullptr;
    int result = sqlite3_open(to.file.c_str(), &opened);
    Connection database(opened);
    sqlite3_busy_timeout(opened, 200);
    // The write-ahead log without a sync for each commit: safe when the process dies, and quick enough for any frame.
    if (result == SQLITE_OK &&
        !Execute(opened, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;"
                         "CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value) WITHOUT ROWID;"))
        result = sqlite3_errcode(opened);
    if (result == SQLITE_OK)
        to.database = std::move(database);
    return result;
}

// All of it, which also finds damage.
int Read(sqlite3* database, Store& into)
{
    const Statement rows = Prepare(database, "SELECT key, value FROM preferences");
    int step = SQLITE_ERROR;
    while (rows && (step = sqlite3_step(rows.get())) == SQLITE_ROW) {
        const auto text = [&rows](int column) {
            const auto* bytes = static_cast<const char*>(sqlite3_column_blob(rows.get(), column));
            return std::string(bytes ? bytes : "", sqlite3_column_bytes(rows.get(), column));
        };
        if (sqlite3_column_type(rows.get(), 1) == SQLITE_INTEGER)
            into.values[text(0)] = sqlite3_column_int(rows.get(), 1);
        else
            into.values[text(0)] = text(1);
    }
    return step == SQLITE_DONE ? SQLITE_OK : step;
}

int ConnectAndRead(Store& into)
{
    const int result = Connect(into);
    return result == SQLITE_OK ? Read(into.database.get(), into) : result;
}

// On a full disk, or in a folder that may not be changed, a player must not seem to be a new one. Otherwise than usual,
// this needs no files beside the store.
void ReadOnly(Store& into)
{
    sqlite3* opened = nullptr;
    const std::string name = "file:" + Http::PercentEncode(into.file.string()) + "?immutable=1";
    sqlite3_open_v2(name.c_str(), &opened, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
    const Connection database(opened);
    Read(opened, into);
}

Store& Open()
{
    if (store)
        return *store;
    const fs::path file = UserFolder() / "preferences.db";
    store.emplace(file);
    int result = ConnectAndRead(*store);
    if (result == SQLITE_NOTADB || result == SQLITE_CORRUPT) {
        store.emplace(file);
        Database::SetAside(file);
        result = ConnectAndRead(*store);
    }
    if (result != SQLITE_OK) {
        Log::Error("The preference store {} cannot be written: {}", file.string(), sqlite3_errstr(result));
        store->database.reset();
        ReadOnly(*store);
    }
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

// Puts one entry as it is now, or takes it out.
bool WriteEntry(const Store& from, const std::string& key, sqlite3_stmt* put, sqlite3_stmt* remove)
{
    const auto* entry = FindValue(from.values, key);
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

bool Write(const Store& from)
{
    sqlite3* const database = from.database.get();
    const Statement put = Prepare(database, "INSERT OR REPLACE INTO preferences VALUES (?1, ?2)");
    const Statement remove = Prepare(database, "DELETE FROM preferences WHERE key = ?1");
    if (put && remove && Execute(database, "BEGIN IMMEDIATE") &&
        (!from.cleared || Execute(database, "DELETE FROM preferences")) &&
        std::ranges::all_of(from.changed,
                            [&](const auto& key) { return WriteEntry(from, key, put.get(), remove.get()); }) &&
        Execute(database, "COMMIT"))
        return true;
    Log::Error("The preference store cannot be written: {}", sqlite3_errmsg(database));
    Execute(database, "ROLLBACK");
    return false;
}

[[maybe_unused]] const bool isAdded = [] {
    Loop::Add(Loop::Stage::FrameEnd, [] {
        if (std::exchange(flushAtFrameEnd, false))
            Preferences::Flush();
    });
    return true;
}();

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
    if ((!from.database && Connect(from) != SQLITE_OK) || !Write(from)) // perhaps there is room by now
        return false;
    from.changed.clear();
    from.cleared = false;
    return true;
}

// The synced transaction takes what was flushed before along; without a change of its own there is none.
bool Preferences::FlushToDisk()
{
    Store& from = Open();
    const bool isChanged = !from.changed.empty() || from.cleared;
    if (!from.database && (!isChanged || Connect(from) != SQLITE_OK))
        return !isChanged;
    Execute(from.database.get(), "PRAGMA synchronous = FULL");
    const bool isWritten = isChanged ? Flush() : Execute(from.database.get(), "PRAGMA wal_checkpoint");
    Execute(from.database.get(), "PRAGMA synchronous = NORMAL");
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
