/*
 * Closes a player's month when the clock has moved on, and mails him what he is still owed.
 * Monthly objects enter their end functions in one shared list as they are constructed, and Check
 * calls them when the month in the save is older than the current one. KeepTables stores a chart's
 * rows when they have changed, and TablesOf reads them back, so that an old month is settled by
 * its own tables. TablesOf remembers what it has read, so KeepTables has to run before it.
 */
#include "service/actions/month.h"

#include "engine/device/log.h"
#include "rules/shared/published_tables.h"
#include "service/mail/posts.h"

#include <map>
#include <utility>

namespace {

const Schema schema{"months", R"(
    CREATE TABLE IF NOT EXISTS month_left ( -- by a clock that went back, until the next one begins
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        month INTEGER NOT NULL
    ) WITHOUT ROWID)",
                    R"(
    CREATE TABLE month_chart (
        name TEXT NOT NULL,
        since INTEGER NOT NULL, -- the month in which it changed; 0: the first that is known
        rows TEXT NOT NULL,     -- as they are published
        PRIMARY KEY (name, since)
    ))"};

// A chart that an end function depends on must be listed here, or its rows are not kept by month.
constexpr Chart kCharts[] = {Chart::Chart_Pass, Chart::Chart_Bingo, Chart::Chart_Board, Chart::Chart_Shop};

// Such numbers can be compared but not subtracted: 202612 is less than 202701, yet the difference
// is 89.
int MonthOf(DateTime time) // as 202610
{
    return time.Year() * 100 + time.Month();
}

// The Monthly objects are globals in several files, constructed in no fixed order between them. A
// static inside a function exists from its first use, whichever comes first.
std::vector<std::pair<const char*, Monthly::End>>& Ends()
{
    static std::vector<std::pair<const char*, Monthly::End>> ends;
    return ends;
}

std::vector<ChartTable> ReadTables(Database& database, int month)
{
    std::vector<ChartTable> tables;
    // With MAX, SQLite takes the other columns from the row that has the maximum. Given rows since
    // 0 and 202610, month 202609 gets the first and 202611 the second.
    for (const auto& [name, rows, since] : database.All<std::string, std::string, int>(
             "SELECT name, rows, MAX(since) FROM month_chart WHERE since <= ? GROUP BY name", month))
        try {
            tables.push_back(ReadPublishedTable(name, rows));
        } catch (const std::exception& failure) {
            Log::Warning("{} since {} cannot be read, so the newest counts: {}", name, since, failure.what());
        }
    return tables;
}

} // namespace

// The title is kept as a pointer, so it must outlive the program's use of it, as a literal does.
Monthly::Monthly(const char* title, End end)
{
    Ends().emplace_back(title, end);
}

void Monthly::KeepTables(Database& database)
{
    const int now = MonthOf(ServerNow());
    for (const Chart chart : kCharts) {
        const std::string name = ChartName(chart);
        JsonList list;
        for (const ChartRow& row : ChartManager::GetChart(chart))
            list.push_back(row.ToJson());
        const std::string rows = Json::Write(list);
        const auto known = database.Get<std::string>(
            "SELECT rows FROM month_chart WHERE name = ? AND since <= ? ORDER BY since DESC", name, now);
        // The first rows known get 0 and so count for earlier months too. A later change gets the
        // current month, and a second one in that month replaces it.
        if (known != rows)
            database.Do("INSERT OR REPLACE INTO month_chart VALUES (?, ?, ?)", name, known ? now : 0, rows);
    }
}

ChartManager::Instead Monthly::TablesOf(Database& database, int month)
{
    static std::map<int, std::vector<ChartTable>> known;
    if (!known.contains(month))
        known[month] = ReadTables(database, month);
    return ChartManager::Instead(known[month]);
}

void Monthly::Check(Call& call, ServerData& save)
{
    const int now = MonthOf(call.now);
    // The new month is stored at once, so a second call in the same month stops at the next check.
    // 0 is a save without a month yet: nothing to end.
    const int last = std::exchange(save.QuestData.month, now);
    if (last == 0 || last == now)
        return;
    Database& database = call.database;
    if (last > now) { // the clock went back: perhaps it was right before, perhaps it is now
        database.Do("INSERT OR REPLACE INTO month_left (user, month) VALUES (?, ?)", call.userId, last);
        return;
    }
    // The row goes whether it matches or not. Left 202611 for 202610: coming back to 202611 ends
    // nothing, while going on to 202612 ends 202610.
    if (database.Get<int>("DELETE FROM month_left WHERE user = ? RETURNING month", call.userId) == now)
        return; // the player has begun this month before
    save.QuestData.lastMonth = last;
    {
        // Nothing reads `then`; it holds the old tables in place while the ends run. The block
        // closes before save.Check, which needs the current ones.
        const auto then = TablesOf(database, last);
        for (const auto& [title, end] : Ends())
            if (const std::vector<Reward> owed = Reward::Combine(end(save)); !owed.empty())
                Posts::SendGifts(database, call.userId, title, owed);
    }
    save.Check(call.now); // begins them anew
}
