#include "service/account/newcomers.h"

#include "engine/time/time.h"
#include "service/account/accounts.h"
#include "service/hubs/hub.h"
#include "service/settings.h"

#include <list>

namespace {

const Schema schema{"newcomers", R"(
    CREATE TABLE newcomer ( -- who may still be forgotten
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        seen INTEGER NOT NULL
    ) WITHOUT ROWID;
    CREATE INDEX newcomer_seen ON newcomer (seen);)",
                    [](Database& database) {
                        if (database.Has("SELECT 1 FROM newcomer")) // else the other tables may not be there yet
                            database.Execute("DELETE FROM newcomer WHERE user IN "
                                             "(SELECT user FROM last_battle UNION SELECT user FROM purchase)");
                    }};

int64_t Now() // the real time: the service's own clock may be set to another day
{
    return DateTime::UtcNow().Ticks();
}

// When the computer's clock is changed, the stored times move with it, or players would seem to be away for longer.
void FollowClock(Database& database)
{
    const auto getStart = [] { return Now() - static_cast<int64_t>(Time::RealNow() * TimeSpan::kSecond); };
    static int64_t start = getStart(); // when this program started, by that clock
    const int64_t moved = getStart() - start;
    if (std::abs(moved) < TimeSpan::kMinute)
        return;
    database.Do("UPDATE newcomer SET seen = seen + ?", moved);
    start += moved;
}

void Forget(Database& database)
{
    FollowClock(database);
    constexpr int64_t kRemembered = 7 * TimeSpan::kDay;
    constexpr int kNewest = 1000; // stay however long they are away
    constexpr int kAtOnce = 20;   // more would keep other calls waiting
    const auto away =
        database.All<std::string>("SELECT user FROM newcomer WHERE seen < ? ORDER BY seen DESC LIMIT ? OFFSET ?",
                                  Now() - kRemembered, kAtOnce, kNewest);
    if (away.empty())
        return;
    const HttpRequest none;
    std::list<Call> gone;
    Database::Transaction transaction(database);
    for (const auto& [userId] : away)
        Accounts::Delete(gone.emplace_back(database, none, ServerNow(), userId));
    transaction.Commit();
    for (const Call& his : gone)
        his.Committed();
}
const Subscription forgetting = Hubs::EachSecond(&Forget);

} // namespace

bool Newcomers::MayCome(const Call& call)
{
    static double minute = 0;
    static std::map<uint32_t, int> come; // by address, in this minute
    const double now = std::floor(Time::RealNow() / 60);
    if (std::exchange(minute, now) != now)
        come.clear();
    return ++come[call.request.address] <= Settings::Load().newAccounts;
}

void Newcomers::Note(Database& database, const std::string& userId)
{
    database.Do("INSERT INTO newcomer (user, seen) VALUES (?, ?)", userId, Now());
}

void Newcomers::See(Database& database, const std::string& userId)
{
    database.Do("UPDATE newcomer SET seen = ? WHERE user = ?", Now(), userId);
}

void Newcomers::Keep(Database& database, const std::string& userId)
{
    database.Do("DELETE FROM newcomer WHERE user = ?", userId);
}
