/*
 * Keeps one row for each player with the UTC time of his last noted call; Note skips the write,
 * and the newcomers' part with it, when the row is less than a minute old.
 */
#include "service/friends/presence.h"

#include "service/account/newcomers.h"

namespace {

const Schema schema{"presence", R"(
    CREATE TABLE IF NOT EXISTS presence (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        time INTEGER NOT NULL
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS presence_time ON presence (time);)"};

} // namespace

void Presence::Note(Call& call)
{
    const int64_t now = Now(call).Ticks();
    const auto last = call.database.Get<int64_t>("SELECT time FROM presence WHERE user = ?", call.userId);
    // The absolute value matters when the clock was set back: otherwise a row from the future
    // would block writing until time caught up.
    if (last && std::abs(now - *last) < TimeSpan::kMinute)
        return;
    call.database.Do("INSERT OR REPLACE INTO presence (user, time) VALUES (?, ?)", call.userId, now);
    Newcomers::See(call.database, call.userId);
}

DateTime Presence::Now(const Call& call)
{
    return ServerZone::ToUtc(call.now);
}
