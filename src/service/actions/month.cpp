#include "service/actions/month.h"

#include "service/mail/posts.h"

#include <utility>

namespace {

const Schema schema{"months", R"(
    CREATE TABLE IF NOT EXISTS month_left ( -- by a clock that went back, until the next one begins
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        month INTEGER NOT NULL
    ) WITHOUT ROWID)"};

std::vector<std::pair<const char*, Monthly::End>>& Ends()
{
    static std::vector<std::pair<const char*, Monthly::End>> ends;
    return ends;
}

} // namespace

Monthly::Monthly(const char* title, End end)
{
    Ends().emplace_back(title, end);
}

void Monthly::Check(Call& call, ServerData& save)
{
    const int now = call.now.Year() * 100 + call.now.Month();
    const int last = std::exchange(save.QuestData.month, now);
    if (last == 0 || last == now)
        return;
    Database& database = call.database;
    if (last > now) { // the clock went back: perhaps it was right before, perhaps it is now
        database.Do("INSERT OR REPLACE INTO month_left (user, month) VALUES (?, ?)", call.userId, last);
        return;
    }
    if (database.Get<int>("DELETE FROM month_left WHERE user = ? RETURNING month", call.userId) == now)
        return; // the player has begun this month before
    for (const auto& [title, end] : Ends())
        if (const std::vector<Reward> owed = Reward::Combine(end(save, call.now)); !owed.empty())
            Posts::SendGifts(call.database, call.userId, title, owed);
}
