// The tables, and what others see of a guild.
#include "rules/guild/guild_rules.h"
#include "rules/main_ui_helper.h"
#include "rules/text/as_seen.h"
#include "service/friends/presence.h"
#include "service/guilds/guild.h"
#include "service/mail/posts.h"

using Shared::OVErrors::GuildNotFound;
using Shared::OVErrors::NotGuildMaster;
using Shared::OVErrors::NotGuildMember;

namespace {

// Keeps guilds and their members in two tables and turns their rows into Guild values and the JSON
// that the game reads. The caller's own guild is reached through Guild::Of, which ends a finished
// week, reads the row and replaces an absent master before anyone checks who leads. Calls about
// other guilds need only an id and go through DescribeOne. Bring, Store and HandOver write, and
// then call TellOthers so that the members' games hear of it. The routes for OV run the same
// functions and pick their part out of the JSON.
const Schema schema{"guilds",
                    R"(
    CREATE TABLE IF NOT EXISTS guild (
        id TEXT PRIMARY KEY, -- when it was founded
        name TEXT NOT NULL,
        master TEXT NOT NULL REFERENCES account (id),
        country INTEGER NOT NULL,
        places INTEGER NOT NULL,
        exp INTEGER NOT NULL DEFAULT 0,
        runes INTEGER NOT NULL DEFAULT 0,
        collection TEXT NOT NULL DEFAULT '',
        points INTEGER NOT NULL DEFAULT 0, -- of this week: of quests,
        dungeon INTEGER NOT NULL DEFAULT 0 -- and of the dungeon
    ) WITHOUT ROWID;
    CREATE UNIQUE INDEX IF NOT EXISTS guild_name ON guild (lower(name));
    CREATE INDEX IF NOT EXISTS guild_exp ON guild (exp DESC, id);
    CREATE INDEX IF NOT EXISTS guild_dungeon ON guild (dungeon DESC, id);
    CREATE TABLE IF NOT EXISTS guild_member (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        guild TEXT NOT NULL REFERENCES guild (id) ON DELETE CASCADE,
        joined TEXT NOT NULL,
        goods1 INTEGER NOT NULL DEFAULT 0, -- all that he brought: experience,
        goods2 INTEGER NOT NULL DEFAULT 0, -- dungeon points
        goods3 INTEGER NOT NULL DEFAULT 0, -- and runes
        checks INTEGER NOT NULL DEFAULT 0, -- days on which he checked in
        activity TEXT NOT NULL DEFAULT ''  -- how he looks
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS guild_member_guild ON guild_member (guild, joined);)",
                    "CREATE INDEX guild_master ON guild (master)",
                    [](Database& database) {
                        // The index guild_name allows a name once, whatever its case. A mended
                        // name that meets one already taken is skipped by OR IGNORE, so that guild
                        // keeps its old name and the migration goes on.
                        Accounts::MendNames(database, "SELECT id, name FROM guild",
                                            "UPDATE OR IGNORE guild SET name = ? WHERE id = ?");
                    },
                    R"(
    ALTER TABLE guild ADD COLUMN reached INTEGER NOT NULL DEFAULT 0; -- when it got its last points of the dungeon
    DROP INDEX guild_dungeon;
    CREATE INDEX guild_dungeon ON guild (dungeon DESC, reached, id);)",
                    // since when its master leads it; later by the days on which nobody could come
                    "ALTER TABLE guild ADD COLUMN led INTEGER NOT NULL DEFAULT 0"};

constexpr int kGoodsKinds = 10; // the game founds guilds with so many

// In ticks, like guild.led and presence.time, so SQL can compare them directly. A time exactly on
// the limit still counts as there.
int64_t AwaySince(Call& call) // members not seen since then are away
{
    return Presence::Now(call).AddDays(-GuildRules::kAwayDays).Ticks();
}

// A master who was away too long is replaced by the longest member of those who were there lately. Returns the master.
std::string ReplaceAbsent(Call& call, const std::string& guild, const std::string& master)
{
    // Founding leaves led at 0, so a founder is judged by his presence alone until ExcuseMasters
    // moves led on.
    const bool isThere =
        call.database.Has("SELECT 1 FROM presence WHERE user = ? AND time >= ?", master, AwaySince(call)) ||
        call.database.Has("SELECT 1 FROM guild WHERE id = ? AND led >= ?", guild, AwaySince(call));
    if (isThere) // or he was made master so lately that he may not know it
        return master;
    // The inner join drops members without a presence row. The old master can't come out of it,
    // since the first check has just found his time too old.
    const auto next = call.database.Get<std::string>("SELECT user FROM guild_member JOIN presence USING (user) WHERE "
                                                     "guild = ? AND time >= ? ORDER BY joined LIMIT 1",
                                                     guild, AwaySince(call));
    // When nobody was there lately the absent master stays, so the guild is never left without
    // one. The next call looks again.
    if (!next)
        return master;
    Guilds::HandOver(call, guild, master, *next);
    return *next;
}

// Empty text is the column's default, for a guild whose collection was never stored. It isn't JSON
// and must not reach the parser.
GuildStatueData ReadCollection(const std::string& text)
{
    return text.empty() ? GuildStatueData() : Json::Parse<GuildStatueData>(text).value();
}

// What the game knows of a guild that isn't its own.
JsonObject DescribeOne(Call& call, const std::string& id)
{
    // The count of members comes with the row, so a list costs one query for each guild. An empty
    // id, which GetInfo passes on for an unknown name, finds no row and ends in GuildNotFound.
    const auto found = call.database.First<std::string, std::string, std::string, int, int, int64_t, int64_t,
                                           std::string, int64_t, int>(
        "SELECT name, nickname, created, guild.country, places, exp, runes, collection, points, (SELECT count(*) FROM "
        "guild_member WHERE guild = guild.id) FROM guild JOIN account ON account.id = master WHERE guild.id = ?",
        id);
    if (!found)
        throw Refusal{GuildNotFound};
    const auto& [name, master, masterInDate, country, places, exp, runes, collection, points, members] = *found;
    // The level is worked out from the experience each time and not stored, so the two can't drift
    // apart. An empty collection goes out as a written default, so "gs" holds JSON in either case.
    return {{"guildName", name},
            {"inDate", id},
            {"memberCount", members},
            {"masterNickname", master},
            {"masterInDate", masterInDate},
            {"_countryCode", GuildRules::GetCountryLetters(country)},
            {"goodsCount", kGoodsKinds},
            {"viceMasterList", JsonList()},
            {"_immediateRegistration", false},
            {"level", GuildRules::GetProgress(exp).level},
            {"maxMemberCount", places},
            {"gqp", points},
            {"gqd", MainUiHelper::DateTimeToString(call.now)},
            {"totalGoods1Amount", exp},
            {"totalGoods3Amount", runes},
            {"gs", collection.empty() ? Json::Write(GuildStatueData()) : collection}};
}

JsonList DescribeMembers(Call& call, const std::string& guild)
{
    JsonList rows;
    // The left join keeps members without a presence row: their time becomes 0 and their last
    // login an empty text. `user <> master` is 0 for the master and 1 for the others, so he comes
    // first and the rest follow by the time they joined. An unknown guild gives an empty list, no
    // refusal.
    for (const auto& [nickname, joined, created, isMaster, time, goods1, goods2, goods3] :
         call.database.All<std::string, std::string, std::string, bool, int64_t, int64_t, int64_t, int64_t>(
             "SELECT nickname, joined, created, user = master, ifnull(time, 0), goods1, goods2, goods3 FROM "
             "guild_member "
             "JOIN guild ON guild.id = guild JOIN account ON account.id = user LEFT JOIN presence USING (user) "
             "WHERE guild = ? ORDER BY user <> master, joined",
             guild))
        rows.push_back(JsonObject{{"nickname", nickname},
                                  {"inDate", joined},
                                  {"gamerInDate", created},
                                  {"position", isMaster ? "master" : "member"},
                                  {"lastLogin", time == 0 ? "" : Presence::Read(time).ToJsonText()},
                                  {"totalGoods1Amount", goods1},
                                  {"totalGoods2Amount", goods2},
                                  {"totalGoods3Amount", goods3}});
    return rows;
}

// ---- Calls

JsonObject GetOwn(Call& call, const JsonValue&)
{
    return Guilds::Describe(call);
}

// An id goes before a name. A name is looked up without regard to case, and the unique index on
// lower(name) means that one guild at most can match.
JsonObject GetInfo(Call& call, const JsonValue& body)
{
    Guilds::BeginWeek(call);
    std::string id = body["inDate"].ToText();
    if (id.empty())
        id = call.database
                 .Get<std::string>("SELECT id FROM guild WHERE lower(name) = lower(?)", AsSeen(body["name"].ToText()))
                 .value_or("");
    return {{"guild", DescribeOne(call, id)}};
}

// Pages go on from the last id seen and not from a count, so guilds founded or deleted between two
// calls shift nothing. An empty firstKey is less than every id and gives the first page.
JsonObject GetList(Call& call, const JsonValue& body)
{
    constexpr size_t kPage = 50;
    Guilds::BeginWeek(call);
    JsonList rows;
    std::string last;
    for (const auto& [id] : call.database.All<std::string>("SELECT id FROM guild WHERE id > ? ORDER BY id LIMIT ?",
                                                           body["firstKey"].ToText(), kPage)) {
        rows.push_back(DescribeOne(call, id));
        last = id;
    }
    // A short page is the last one. With exactly 50 guilds the first page is full and still
    // returns a key; the second is then empty and returns null.
    const bool isLast = rows.size() < kPage;
    return {{"rows", std::move(rows)}, {"firstKey", isLast ? JsonValue() : JsonValue(last)}};
}

// Finds guilds by the beginning of their names, which the index makes quick however many there are.
JsonObject FindByStart(Call& call, const JsonValue& body)
{
    constexpr int kMost = 50;
    constexpr const char* kLast = "\U0010FFFF"; // after every other letter
    Guilds::BeginWeek(call);
    const std::string name = body["name"].ToText();
    JsonList rows;
    // For "ab" the range runs from "ab" to just below "ab" followed by the last letter: "abc" is
    // in it, "ac" is not. An empty name would match every guild, so it finds none.
    if (!name.empty())
        for (const auto& [id] : call.database.All<std::string>(
                 "SELECT id FROM guild WHERE lower(name) >= lower(?1) AND lower(name) < lower(?1) || ?2 ORDER BY "
                 "lower(name) LIMIT ?3",
                 name, kLast, kMost))
            rows.push_back(DescribeOne(call, id));
    return {{"rows", std::move(rows)}};
}

// Needs no BeginWeek, because the members' numbers are totals that no week resets.
JsonObject GetMembers(Call& call, const JsonValue& body)
{
    return {{"rows", DescribeMembers(call, body["inDate"].ToText())}};
}

const AccountCall calls[] = {
    {"guild", &AnswerForGuilds<GetOwn>},
    {"guild-info", &AnswerForGuilds<GetInfo>},
    {"guild-list", &AnswerForGuilds<GetList>},
    {"guild-search", &AnswerForGuilds<FindByStart>},
    {"guild-members", &AnswerForGuilds<GetMembers>},
};

// ---- The same for OV

const Route getOwnByOV{"/guild/getguildinfo", Route::Key, [](Call& call) {
                           Shared::RemoteResponse<JsonValue> reply;
                           reply.Guild = Shared::GuildData{.Point = static_cast<int>(Guild::Of(call).points)};
                           reply.Result = JsonValue(Guilds::Describe(call))["guild"];
                           return Json::Write(reply);
                       }};

// The key for the next page isn't sent along: the caller takes it from the "inDate" of the last
// row, which is the same value.
JsonValue GetListByOV(Call& call, const std::string& cursor) // the last guild of the page before
{
    return JsonValue(GetList(call, JsonObject{{"firstKey", cursor}}))["rows"];
}
const Route getListByOV{"/guild/getguildlist", &GetListByOV, "cursor"};

// The list holds exactly one guild. When none is found GetInfo refuses, so the caller gets
// GuildNotFound and not an empty list.
JsonValue SearchByOV(Call& call, const std::string& id, const std::string& name)
{
    return JsonList{JsonValue(GetInfo(call, JsonObject{{"inDate", id}, {"name", name}}))["guild"]};
}
const Route searchByOV{"/guild/searchguild", &SearchByOV, "guildId", "guildName"};

} // namespace

// Only reads: unlike Guild::Of it neither ends the week nor replaces a master, so it can be used
// where there is a Database but no Call.
std::string Guilds::Of(Database& database, std::string_view userId)
{
    return database.Get<std::string>("SELECT guild FROM guild_member WHERE user = ?", userId).value_or("");
}

GuildStatueData Guilds::GetCollection(Database& database, std::string_view userId)
{
    const auto guild = database.Get<std::string>("SELECT collection FROM guild WHERE id = ?", Of(database, userId));
    return ReadCollection(guild.value_or(""));
}

JsonObject Guilds::Describe(Call& call)
{
    // Comes first, because it may end the week or change the master. DescribeOne and
    // DescribeMembers read the rows afterwards and so show the new state.
    const std::string id = Guild::Of(call).id;
    std::map<std::string, GuildMemberActivity> looks;
    for (const auto& [nickname, activity, checks] :
         call.database.All<std::string, std::string, int>("SELECT nickname, activity, checks FROM guild_member JOIN "
                                                          "account ON id = user WHERE guild = ? AND activity "
                                                          "<> ''",
                                                          id)) {
        // The days of checking in are counted in their own column, which overrides whatever the
        // stored look says of them. Members without a look are missing from the map.
        GuildMemberActivity& look = looks[nickname] = Json::Parse<GuildMemberActivity>(activity).value();
        look.att = checks;
    }
    JsonObject guild = DescribeOne(call, id);
    guild.push_back({"act", Json::Write(looks)});
    guild.push_back(
        {"applicantCount", *call.database.Get<int>("SELECT count(*) FROM guild_application WHERE guild = ?", id)});
    return {{"guild", std::move(guild)}, {"members", DescribeMembers(call, id)}};
}

// ---- The caller's own

Guild Guild::Of(Call& call)
{
    // Before the row is read, or the points would still be those of last week.
    Guilds::BeginWeek(call);
    const auto found = call.database.First<std::string, std::string, int, int64_t, int64_t, int64_t, std::string>(
        "SELECT id, master, places, exp, runes, points, collection FROM guild JOIN guild_member ON guild = id "
        "WHERE user = ?",
        call.userId);
    if (!found)
        throw Refusal{NotGuildMember};
    const auto& [id, master, places, exp, runes, points, collection] = *found;
    // The master is the one after a replacement, so Led judges the caller by the new state within
    // the same call.
    return {.id = id,
            .master = ReplaceAbsent(call, id, master),
            .places = places,
            .exp = exp,
            .runes = runes,
            .points = points,
            .collection = ReadCollection(collection)};
}

// Of would refuse with NotGuildMember, so membership is looked up before it to give the other
// answer.
Guild Guild::Asked(Call& call)
{
    if (Guilds::Of(call.database, call.userId).empty())
        throw Refusal{Shared::OVErrors::ProofAlreadyUsed};
    return Of(call);
}

Guild Guild::Led(Call& call)
{
    Guild guild = Of(call);
    if (guild.master != call.userId)
        throw Refusal{NotGuildMaster};
    return guild;
}

int Guild::Level() const
{
    return GuildRules::GetProgress(exp).level;
}

int Guild::CountMembers(Call& call) const
{
    // count(*) returns a row even when it counts nothing, so there is always a value to take.
    return *call.database.Get<int>("SELECT count(*) FROM guild_member WHERE guild = ?", id);
}

void Guilds::ExcuseMasters(Database& database)
{
    const int64_t now = ServerZone::ToUtc(ServerNow()).Ticks();
    const int64_t last = database.Get<int64_t>("SELECT time FROM presence ORDER BY time DESC LIMIT 1").value_or(now);
    // Counts the whole days between the last call and now. Last call on day 10, start on day 14:
    // 14 - 10 - 1 = 3, for days 11 to 13. On the same or the next day it is -1 or 0 and nothing
    // changes, as when no presence is known and `last` is `now`.
    const int64_t missed = now / TimeSpan::kDay - last / TimeSpan::kDay - 1;
    // Moves on the later of led and the master's last presence by the missed days. With 3 missed
    // days, a master last seen on day 9 counts as leading since day 12. min keeps the result from
    // passing now.
    if (missed > 0)
        database.Do("UPDATE guild SET led = min(?, ? + max(led, "
                    "ifnull((SELECT time FROM presence WHERE user = master), 0)))",
                    now, missed * TimeSpan::kDay);
}

// Doesn't check that `to` belongs to the guild: whoever calls it must have made sure. The new
// `led` gives him the full time before he can count as absent himself.
void Guilds::HandOver(Call& call, const std::string& guild, const std::string& from, const std::string& to)
{
    call.database.Do("UPDATE guild SET master = ?, led = ? WHERE id = ?", to, Presence::Now(call).Ticks(), guild);
    Posts::HandOverGuildGoods(call.database, from, to);
    TellOthers(call, guild);
}

// Writes the runes as they stand in `guild`, where Bring adds to the row. A Guild read before
// Bring and stored after it would therefore undo the runes just brought.
void Guilds::Store(Call& call, const Guild& guild)
{
    call.database.Do("UPDATE guild SET runes = ?, collection = ? WHERE id = ?", guild.runes,
                     Json::Write(guild.collection), guild.id);
    TellOthers(call, guild.id); // what stands on display counts in the members' battles
}

void Guilds::Bring(Call& call, const Guild& guild, const Goods& goods)
{
    // Adds within the row and leaves `guild` as it was read. `reached` moves only when dungeon
    // points come in; the index guild_dungeon puts the earlier first among guilds with equal
    // points.
    call.database.Do(
        "UPDATE guild SET exp = exp + ?1, runes = runes + ?2, points = points + ?3, dungeon = dungeon + ?4, "
        "reached = iif(?4 > 0, ?5, reached) WHERE id = ?6",
        goods.exp, goods.runes, goods.questPoints, goods.dungeonPoints, call.now.Ticks(), guild.id);
    // Quest points count for the guild alone and have no column here. The row belongs to the
    // caller, and his totals go with it when he leaves.
    call.database.Do("UPDATE guild_member SET goods1 = goods1 + ?, goods2 = goods2 + ?, goods3 = goods3 + ? "
                     "WHERE user = ?",
                     goods.exp, goods.dungeonPoints, goods.runes, call.userId);
    TellOthers(call, guild.id);
}
