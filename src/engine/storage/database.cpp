/*
 * Runs SQL on one SQLite connection and keeps its prepared statements until that closes. A Cursor
 * takes its statement from this cache, has values bound, steps through the rows, and leaves the
 * statement reset for the next one. Faults go through Connection::Check, which throws; destructors
 * ignore theirs. Transaction and Hurry are plain statements on the same connection, so they govern
 * whatever else runs on it.
 */
#include "engine/storage/database.h"

#include "engine/device/log.h"
#include "engine/storage/user_folder.h"
#include "engine/time/time.h"

#include <sqlite3.h>

#include <unordered_map>

struct Database::Connection
{
    sqlite3* handle = nullptr;
    std::unordered_map<std::string_view, sqlite3_stmt*> statements; // by their texts, which are literals

    ~Connection()
    {
        // Statements go first: one left over would keep the connection open behind
        // sqlite3_close_v2.
        for (const auto& [sql, statement] : statements)
            sqlite3_finalize(statement);
        sqlite3_close_v2(handle);
    }
    void Check(int result) const
    {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
            throw DatabaseError(result, sqlite3_errmsg(handle));
    }
};

namespace {

sqlite3_stmt* Of(void* statement)
{
    return static_cast<sqlite3_stmt*>(statement);
}

} // namespace

bool DatabaseError::IsDamage() const
{
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

bool DatabaseError::IsDiskFull() const
{
    return code == SQLITE_FULL;
}

void Database::SetAside(const std::filesystem::path& file)
{
    const std::string mark = ".damaged-" + std::to_string(Time::UtcMilliseconds());
    // SQLite finds a log by its database's name, so the mark goes before the suffix: "a.db-wal"
    // becomes "a.db.damaged-5-wal", beside "a.db.damaged-5".
    for (const char* part : {"", "-wal", "-shm"}) {
        std::error_code missing;
        std::filesystem::rename(file.string() + part, file.string() + mark + part, missing);
    }
    Log::Error("{} is set aside as {}", file.string(), file.string() + mark);
}

Database::Database(const std::filesystem::path& file, Opening opening) : connection(new Connection)
{
    MakePrivate(file);
    connection->Check(sqlite3_open(file.c_str(), &connection->handle));
    sqlite3_busy_timeout(connection->handle, 2000);
    if (opening == WithLog) // in which a full sync is one write to the end of one file
        Execute("PRAGMA journal_mode = WAL");
    // Neither setting is stored in the file, so each connection makes them anew.
    Execute("PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
}

Database::~Database() = default;

void Database::Execute(const char* statements)
{
    connection->Check(sqlite3_exec(connection->handle, statements, nullptr, nullptr, nullptr));
}

int Database::Changes() const
{
    return sqlite3_changes(connection->handle);
}

// ---- One run of a statement

Database::Cursor::Cursor(Database& database, const char* sql) : connection(*database.connection)
{
    // A new entry is null and is filled through the reference; if preparing fails it stays null,
    // and the next use tries again. Cursors with the same text share one statement, so they must
    // not overlap.
    sqlite3_stmt*& prepared = connection.statements[sql];
    if (!prepared)
        connection.Check(sqlite3_prepare_v3(connection.handle, sql, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr));
    statement = prepared;
}

Database::Cursor::~Cursor()
{
    sqlite3_reset(Of(statement));
    sqlite3_clear_bindings(Of(statement));
}

void Database::Cursor::Bind(int place, int64_t value)
{
    connection.Check(sqlite3_bind_int64(Of(statement), place, value));
}

void Database::Cursor::Bind(int place, std::string_view text)
{
    const char* bytes = text.data() ? text.data() : ""; // a null pointer would be stored as NULL
    // SQLITE_STATIC makes no copy: the text must outlive the stepping.
    connection.Check(sqlite3_bind_text64(Of(statement), place, bytes, text.size(), SQLITE_STATIC, SQLITE_UTF8));
}

bool Database::Cursor::Next()
{
    const int result = sqlite3_step(Of(statement));
    connection.Check(result);
    return result == SQLITE_ROW;
}

int64_t Database::Cursor::Number(int column) const
{
    return sqlite3_column_int64(Of(statement), column);
}

std::string Database::Cursor::Text(int column) const
{
    // The length is asked after the blob, so that it fits that form; zero bytes within survive,
    // and NULL becomes an empty text.
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(Of(statement), column));
    return {bytes ? bytes : "", static_cast<size_t>(sqlite3_column_bytes(Of(statement), column))};
}

// ---- Transactions

Database::Transaction::Transaction(Database& newDatabase) : database(newDatabase)
{
    // Takes the write lock now, so that a wait for another writer comes here and not halfway
    // through.
    database.Execute("BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction()
{
    if (isOpen)
        sqlite3_exec(database.connection->handle, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::Commit()
{
    database.Execute("COMMIT");
    // Only after COMMIT has succeeded: if it throws, the destructor still rolls back.
    isOpen = false;
}

Database::Hurry::Hurry(Database& newDatabase) : database(newDatabase)
{
    database.Execute("PRAGMA synchronous = NORMAL");
}

Database::Hurry::~Hurry()
{
    // Returns to FULL whatever was set before, so an inner Hurry also ends the outer one's effect.
    sqlite3_exec(database.connection->handle, "PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
}
