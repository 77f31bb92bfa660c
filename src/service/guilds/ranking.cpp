// Guilds compete for all that their members ever brought, and each week for points of the dungeon. Nothing runs by the
// clock: the first who looks after Sunday ends the week for all, and notes which guilds are owed a prize. Their members
// get their posts when one of them looks into the mailbox, or before anybody joins or leaves. A paid prize stays noted,
// with the place 0, so that it isn't paid again when a clock goes back and the same week ends twice.
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_types.h"
#include "rules/shared/boards.h"
#include "service/guilds/guild.h"
#include "service/mail/posts.h"

using Shared::BoardRequest;
using Shared::GuildRankEntry;

namespace {

const Schema schema{"guild_weeks", R"(
    CREATE TABLE IF NOT EXISTS guild_week (id INTEGER PRIMARY KEY CHECK (id = 1), sunday TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS guild_prize (
        guild TEXT NOT NULL REFERENCES guild (id) ON DELETE CASCADE,
        sunday TEXT NOT NULL,
        place INTEGER NOT NULL,
        PRIMARY KEY (guild, sunday)
    ) WITHOUT ROWID;)"};

// A ranking of guilds, with the queries for a page of it and for a single guild with its place.
struct Order
{
    RankType ranking;
    const char* page;
    const char* own;
};
constexpr Order kOrders[] = {
    {RankType::Guild, "SELECT name, exp, id FROM guild ORDER BY exp DESC, id LIMIT ? OFFSET ?",
     "SELECT name, exp, id, (SELECT count(*) FROM guild AS b WHERE b.exp > guild.exp) + (SELECT count(*) FROM guild AS "
     "b "
     "WHERE b.exp = guild.exp AND b.id < guild.id) FROM guild WHERE id = ?"},
    {RankType::GuildDungeon,
     "SELECT name, dungeon, id FROM guild WHERE dungeon > 0 ORDER BY dungeon DESC, reached, id LIMIT ? OFFSET ?",
     "SELECT name, dungeon, id, (SELECT count(*) FROM guild AS b WHERE b.dungeon > guild.dungeon) + (SELECT count(*) "
     "FROM guild AS b WHERE b.dungeon = guild.dungeon AND (b.reached, b.id) < (guild.reached, guild.id)) FROM guild "
     "WHERE id = ? AND dungeon > 0"},
};

const Order& FindOrder(const JsonValue& board)
{
    for (const Order& order : kOrders)
        if (ChartManager::GetData(Chart::Chart_Rank, order.ranking, "Tier_1") == board.Text())
            return order;
    throw Refusal{Shared::OVErrors::LeaderboardNotFound};
}

JsonObject Entry(const std::string& name, const std::string& score, const std::string& id, int above)
{
    return {{"rank", std::to_string(above + 1)}, {"guildName", name}, {"score", score}, {"guildInDate", id}};
}

JsonObject GetPage(Call& call, const JsonValue& body)
{
    constexpr int kLongestPage = 50, kFarthest = 10'000;
    Guilds::BeginWeek(call);
    const int offset = std::clamp(body["offset"].ToInt(), 0, kFarthest);
    JsonList rows;
    for (const auto& [name, score, id] : call.database.All<std::string, std::string, std::string>(
             FindOrder(body["board"]).page, std::clamp(body["count"].ToInt(), 1, kLongestPage), offset))
        rows.push_back(Entry(name, score, id, offset + static_cast<int>(rows.size())));
    return {{"rows", std::move(rows)}};
}

JsonObject GetOwnEntry(Call& call, const JsonValue& body)
{
    Guilds::BeginWeek(call);
    JsonList rows;
    for (const auto& [name, score, id, above] : call.database.All<std::string, std::string, std::string, int>(
             FindOrder(body["board"]).own, Guilds::Of(call.database, call.userId)))
        rows.push_back(Entry(name, score, id, above));
    return {{"rows", std::move(rows)}};
}

const AccountCall calls[] = {
    {"guild-rank", &AnswerForGuilds<GetPage>},
    {"guild-own-rank", &AnswerForGuilds<GetOwnEntry>},
};

// Rows of the contents rewards for the dungeon's ranking.
template <class Use>
void ForEachPrize(Use use)
{
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
        if (row.Int("Etc1") == static_cast<int>(RankType::GuildDungeon))
            use(row);
}

} // namespace

void Guilds::BeginWeek(Call& call)
{
    Database& database = call.database;
    const std::string sunday = MainUiHelper::GetSundayNight(call.now).ToText("yyyy-MM-dd");
    const auto running = database.Get<std::string>("SELECT sunday FROM guild_week");
    if (running && *running == sunday)
        return;
    if (running && *running < sunday) { // else the clock was ahead, and the week goes on
        int prizes = 0;
        ForEachPrize([&prizes](const ChartRow& row) { prizes = std::max(prizes, row.Int("Max")); });
        database.Do("DELETE FROM guild_prize WHERE place = 0 AND sunday < ?", *running);
        database.Do(
            "INSERT OR IGNORE INTO guild_prize SELECT id, ?, row_number() OVER (ORDER BY dungeon DESC, reached, id) "
            "FROM guild WHERE dungeon > 0 ORDER BY dungeon DESC, reached, id LIMIT ?",
            *running, prizes);
        database.Do("UPDATE guild SET points = 0, dungeon = 0 WHERE points > 0 OR dungeon > 0");
    }
    database.Do("INSERT OR REPLACE INTO guild_week VALUES (1, ?)", sunday);
}

void Guilds::PayPrizes(Call& call, const std::string& guild)
{
    BeginWeek(call);
    const auto places = call.database.All<int>("SELECT place FROM guild_prize WHERE guild = ? AND place > 0", guild);
    if (places.empty())
        return;
    const auto members = call.database.All<std::string, bool>(
        "SELECT user, user = master FROM guild_member JOIN guild ON id = guild WHERE guild = ?", guild);
    for (const auto& [place] : places)
        ForEachPrize([&, at = place](const ChartRow& row) {
            if (at >= row.Int("Min") && at <= row.Int("Max"))
                for (const auto& [user, isMaster] : members)
                    Posts::SendRankReward(call.database, user, RankType::GuildDungeon, at, row.id, isMaster);
        });
    call.database.Do("UPDATE guild_prize SET place = 0 WHERE guild = ?", guild);
}

void Guilds::PayPrizes(Call& call)
{
    if (const std::string guild = Of(call.database, call.userId); !guild.empty())
        PayPrizes(call, guild);
}
