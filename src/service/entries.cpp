/*
 * Stores unused entries as rows, at most one for a player and map, whose mere presence means that
 * the entry is paid.
 */
#include "service/entries.h"

#include "service/service.h"

namespace {

const Schema schema{"match_entries", R"(
    CREATE TABLE IF NOT EXISTS match_entry (
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        map INTEGER NOT NULL,
        PRIMARY KEY (user, map)
    ) WITHOUT ROWID)"};

} // namespace

void Entries::Keep(Database& database, const std::string& userId, int mapId)
{
    // A second entry for the same map is ignored, so one Use takes away both.
    database.Do("INSERT OR IGNORE INTO match_entry (user, map) VALUES (?, ?)", userId, mapId);
}

bool Entries::Has(Database& database, const std::string& userId, int mapId)
{
    return database.Has("SELECT 1 FROM match_entry WHERE user = ? AND map = ?", userId, mapId);
}

void Entries::Use(Database& database, const std::string& userId, int mapId)
{
    database.Do("DELETE FROM match_entry WHERE user = ? AND map = ?", userId, mapId);
}
