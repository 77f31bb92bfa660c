// Who founds, joins, leads and leaves guilds. All of it keeps to two rules: a player is in one guild at most, and a
// guild has one of its members as its master, or is gone.
#include "rules/guild/guild_rules.h"
#include "service/friends/presence.h"
#include "service/guilds/guild.h"
#include "service/mail/posts.h"
#include "service/settings.h"

using namespace Shared::OVErrors;

namespace {

// Takes players from application to membership and out again. Apply stores a request, and
// AnswerApplicant turns it into a membership through Enter, which Found uses directly for the
// founder. Leave, Expel and Withdraw all end in Remove, which deletes the guild along with its
// last member. AnswerApplicant and Remove pay the ranking's prizes before the list of members
// changes, so they go to those who were there. News is raised through OnCommit, after the change
// is stored. The routes for OV turn user ids into the form these functions expect and then call
// them.
const Schema schema{"guild_membership", R"(
    CREATE TABLE IF NOT EXISTS guild_application (
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        guild TEXT NOT NULL REFERENCES guild (id) ON DELETE CASCADE,
        time TEXT NOT NULL,
        PRIMARY KEY (user, guild)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS guild_application_guild ON guild_application (guild, time);
    CREATE TABLE IF NOT EXISTS guild_left (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        day TEXT NOT NULL -- on which he may not join another
    ) WITHOUT ROWID;)",
                    "ALTER TABLE guild_application ADD COLUMN activity TEXT NOT NULL DEFAULT ''"}; // applicant's look

constexpr int kMostApplicants = 100; // on one list: the newest, or idle accounts would hide all who come later

// CheckMayJoin compares this with the beginning of account.created, so its form must stay that of
// the stored times.
std::string DayOf(DateTime time)
{
    return time.ToText("yyyy-MM-dd");
}

// Guests, accounts of today and who left a guild today may not join: they could collect gifts in one after another.
void CheckMayJoin(Call& call)
{
    // Holds for developers as well, unlike the bars below: a second membership would break the
    // primary key of guild_member.
    if (!Guilds::Of(call.database, call.userId).empty())
        throw Refusal{GuildAlreadyJoined};
    const std::string today = DayOf(call.now);
    // Rows of guild_left need no clearing: a day that has passed no longer equals today. The arrow
    // relies on the caller having an account row.
    const bool isForbidden =
        Accounts::IsGuest(call.database, call.userId) ||
        call.database.Get<std::string>("SELECT created FROM account WHERE id = ?", call.userId)->starts_with(today) ||
        call.database.Has("SELECT 1 FROM guild_left WHERE user = ? AND day = ?", call.userId, today);
    if (isForbidden && !Settings::isDeveloper)
        throw Refusal{Shared::OVErrors::GuildForbidden};
}

void Tell(Call& call, const std::string& user, const std::string& guild)
{
    // The texts are captured by value, because this runs after the function has returned.
    call.OnCommit([user, guild] { Guilds::Moved.Raise(user, guild); });
}

// Withdraws all applications of a player. The guilds' masters hear of it, except that of the guild that he has joined.
void EndApplications(Call& call, const std::string& user, const std::string& joined)
{
    // The masters are found through the applications, so this must come before these are deleted.
    // An empty `joined` equals no guild's id, and then all the masters hear of it. The guild he
    // joined learns of him through Enter.
    for (const auto& [master, guild] : call.database.All<std::string, std::string>(
             "SELECT master, id FROM guild JOIN guild_application ON guild = id WHERE user = ? AND id <> ?", user,
             joined))
        Tell(call, master, guild);
    call.database.Do("DELETE FROM guild_application WHERE user = ?", user);
}

// Checks neither places nor whether he may join; that is up to those who call it. The guild's row
// must exist already, since the new one refers to it.
void Enter(Call& call, const std::string& user, const std::string& guild, const std::string& activity = {})
{
    call.database.Do("INSERT INTO guild_member (user, guild, joined, activity) VALUES (?, ?, ?, ?)", user, guild,
                     call.now.ToJsonText(), activity);
    // Also removes the application that was just accepted. As every entry passes here, a member of
    // a guild has no open applications.
    EndApplications(call, user, guild);
    Tell(call, user, guild);
    Guilds::TellOthers(call, guild);
}

// A master must not be removed while others remain, or the guild would keep a master who isn't in
// it. Leave refuses him, FindMember doesn't find him for Expel, and Withdraw hands over first.
void Remove(Call& call, const std::string& user, const std::string& guild)
{
    Guilds::PayPrizes(call, guild); // the leaving member has earned them, too
    call.database.Do("DELETE FROM guild_member WHERE user = ?", user);
    // Deletes the guild only when no member is left, and its applications go with it by cascade.
    // Only then does the leaving player's hold on the guild's goods end with nobody to follow him.
    if (call.database.Do("DELETE FROM guild WHERE id = ? AND NOT EXISTS (SELECT 1 FROM guild_member WHERE guild = ?)",
                         guild, guild))
        Posts::HandOverGuildGoods(call.database, user, "");
    Guilds::TellOthers(call, guild); // the expelled hears it as well
    Tell(call, user, "");
}

// `inDate` names a player: it is the time when his account was made.
std::string FindMember(Call& call, const Guild& guild, const JsonValue& body)
{
    // Leaves out the caller, so a master can neither expel nor nominate himself.
    const auto member = call.database.Get<std::string>(
        "SELECT user FROM guild_member JOIN account ON id = user WHERE guild = ? AND created = ? AND user <> ?",
        guild.id, body["inDate"].ToText(), call.userId);
    if (!member)
        throw Refusal{NotGuildMember};
    return *member;
}

// ---- Calls

JsonObject Apply(Call& call, const JsonValue& body)
{
    const std::string guild = body["inDate"].ToText();
    const auto found = call.database.First<std::string, int, int>(
        "SELECT master, places, (SELECT count(*) FROM guild_member WHERE guild = id) FROM guild WHERE id = ?", guild);
    if (!found)
        throw Refusal{GuildNotFound};
    CheckMayJoin(call);
    const auto& [master, places, members] = *found;
    if (members >= places)
        throw Refusal{GuildFull};
    // A look that can't be read doesn't stop the application: it is stored as empty text.
    const std::optional<GuildMemberActivity> look = Guilds::ReadLook(call, body["activity"].ToText());
    // The primary key is player and guild together, so he may apply to several guilds but once to
    // each. A second try inserts no row, and the 0 becomes the refusal.
    if (!call.database.Do("INSERT OR IGNORE INTO guild_application (user, guild, time, activity) VALUES (?, ?, ?, ?)",
                          call.userId, guild, call.now.ToJsonText(), look ? Json::Write(*look) : ""))
        throw Refusal{GuildRequestAlreadyExists};
    Tell(call, master, guild);
    return {};
}

JsonObject GetApplicants(Call& call, const JsonValue&)
{
    JsonList rows;
    // Both dates are the time when the account was made. The game sends it back to AnswerApplicant
    // to name the player.
    for (const auto& [nickname, created] : call.database.All<std::string, std::string>(
             "SELECT nickname, created FROM guild_application JOIN account ON id = user WHERE guild = ? ORDER BY time "
             "DESC LIMIT ?",
             Guild::Led(call).id, kMostApplicants))
        rows.push_back(JsonObject{{"nickname", nickname}, {"inDate", created}, {"gamerInDate", created}});
    return {{"rows", std::move(rows)}};
}

JsonObject AnswerApplicant(Call& call, const JsonValue& body)
{
    const Guild guild = Guild::Led(call);
    const auto applicant = call.database.First<std::string, std::string>(
        "SELECT user, activity FROM guild_application JOIN account ON id = user WHERE guild = ? AND created = ?",
        guild.id, body["inDate"].ToText());
    // When he is a member by now, the guild is described as if this call had let him in, and
    // nothing is done twice.
    if (!applicant && body["approve"].ToBool() && // a repeat: the first answer was lost
        call.database.Has("SELECT 1 FROM guild_member JOIN account ON id = user WHERE guild = ? AND created = ?",
                          guild.id, body["inDate"].ToText()))
        return Guilds::Describe(call);
    if (!applicant)
        throw Refusal{GuildRequestNotFound};
    const auto& [user, activity] = *applicant;
    if (!body["approve"].ToBool()) {
        call.database.Do("DELETE FROM guild_application WHERE user = ? AND guild = ?", user, guild.id);
        return Guilds::Describe(call);
    }
    // Places may have filled since he applied. The refusal comes before anything is deleted, so he
    // stays on the list and can be let in later.
    if (guild.CountMembers(call) >= guild.places)
        throw Refusal{GuildFull};
    Guilds::PayPrizes(call, guild.id); // which the newcomer has not earned
    // He can't be in another guild by now: joining or founding one would have deleted this
    // application.
    Enter(call, user, guild.id, activity);
    return Guilds::Describe(call);
}

JsonObject Leave(Call& call, const JsonValue&)
{
    const Guild guild = Guild::Of(call);
    // A master who is alone may go, and Remove then deletes the guild.
    if (guild.master == call.userId && guild.CountMembers(call) > 1)
        throw Refusal{GuildMasterCannotLeave};
    Remove(call, call.userId, guild.id);
    // Only who leaves by himself is barred for the day; Expel writes no such row. REPLACE keeps
    // one row for each player, with his latest day.
    call.database.Do("INSERT OR REPLACE INTO guild_left (user, day) VALUES (?, ?)", call.userId, DayOf(call.now));
    return {};
}

JsonObject Expel(Call& call, const JsonValue& body)
{
    const Guild guild = Guild::Led(call);
    Remove(call, FindMember(call, guild, body), guild.id);
    return Guilds::Describe(call);
}

JsonObject Nominate(Call& call, const JsonValue& body)
{
    const Guild guild = Guild::Led(call);
    const std::string next = FindMember(call, guild, body);
    // The old master stays on as a member. HandOver sets `led` to now, so even a player who was
    // away for long isn't replaced at once when Describe reads the guild below.
    Guilds::HandOver(call, guild.id, call.userId, next);
    return Guilds::Describe(call);
}

JsonObject SetCountry(Call& call, const JsonValue& body)
{
    const Guild guild = Guild::Led(call);
    const int country = body["code"].ToInt();
    // DescribeOne sends the letters and not the number, so a code without letters is refused.
    if (GuildRules::GetCountryLetters(country).empty())
        throw Refusal{InvalidRequest};
    call.database.Do("UPDATE guild SET country = ? WHERE id = ?", country, guild.id);
    Guilds::TellOthers(call, guild.id);
    return Guilds::Describe(call);
}

const AccountCall calls[] = {
    {"guild-apply", &AnswerForGuilds<Apply>},
    {"guild-applicants", &AnswerForGuilds<GetApplicants>},
    {"guild-answer", &AnswerForGuilds<AnswerApplicant>},
    {"guild-leave", &AnswerForGuilds<Leave>},
    {"guild-expel", &AnswerForGuilds<Expel>},
    {"guild-nominate", &AnswerForGuilds<Nominate>},
    {"guild-country", &AnswerForGuilds<SetCountry>},
};

// ---- The same for OV, which names players by their ids

JsonObject NamePlayer(Call& call, const std::string& userId, bool isAccepted = false)
{
    // An unknown id becomes an empty date, which no account matches, so the call that follows
    // refuses it as it would any stranger.
    const auto created = call.database.Get<std::string>("SELECT created FROM account WHERE id = ?", userId);
    return {{"inDate", created.value_or("")}, {"approve", isAccepted}};
}

void ApplyByOV(Call& call, const std::string& guild)
{
    Apply(call, JsonObject{{"inDate", guild}});
}
const Route applyByOV{"/guild/requestjoinguild", &ApplyByOV, "guildId"};

std::vector<Shared::GuildMember> GetApplicantsByOV(Call& call)
{
    std::vector<Shared::GuildMember> applicants;
    // Same order and limit as GetApplicants. The left join keeps applicants without a presence
    // row; their time is 0, and LastLoginTime is then left unset.
    for (const auto& [user, nickname, time] : call.database.All<std::string, std::string, int64_t>(
             "SELECT id, nickname, ifnull(presence.time, 0) FROM guild_application JOIN account ON id = "
             "guild_application.user LEFT JOIN presence ON presence.user = id WHERE guild = ? ORDER BY "
             "guild_application.time DESC LIMIT ?",
             Guild::Led(call).id, kMostApplicants)) {
        Shared::GuildMember& applicant = applicants.emplace_back();
        applicant.UserId = user;
        applicant.Nickname = nickname;
        if (time != 0)
            applicant.LastLoginTime = Presence::Read(time);
    }
    return applicants;
}
const Route getApplicantsByOV{"/guild/getguildrequests", &GetApplicantsByOV};

void AnswerApplicantByOV(Call& call, const std::string& userId, bool isAccepted)
{
    AnswerApplicant(call, NamePlayer(call, userId, isAccepted));
}
const Route answerApplicantByOV{"/guild/handleguildrequest", &AnswerApplicantByOV, "userId", "accept"};

void ExpelByOV(Call& call, const std::string& userId)
{
    Expel(call, NamePlayer(call, userId));
}
const Route expelByOV{"/guild/kickguildmember", &ExpelByOV, "userId"};

void LeaveByOV(Call& call)
{
    Leave(call, {});
}
const Route leaveByOV{"/guild/leaveguild", &LeaveByOV};

} // namespace

void Guilds::TellOthers(Call& call, const std::string& guild)
{
    // Copies the caller's id along with the guild, since the call may be over when this runs.
    call.OnCommit([guild, by = call.userId] { Changed.Raise(guild, by); });
}

void Guilds::Found(Call& call, const std::string& text, int country)
{
    const std::optional<std::string> name = Accounts::ReadName(text);
    if (!name)
        throw Refusal{InvalidRequest, "name"};
    CheckMayJoin(call);
    // Gives a clear refusal where the unique index on lower(name) would make the INSERT fail.
    if (call.database.Has("SELECT 1 FROM guild WHERE lower(name) = lower(?)", *name))
        throw Refusal{GuildNameDuplicate};
    const std::string id = call.now.ToJsonText(); // calls run one after another, so each has a time of its own
    // The guild comes before its first member, because guild_member refers to it. `led` stays 0,
    // so the founder is judged by his presence.
    call.database.Do("INSERT INTO guild (id, name, master, country, places) VALUES (?, ?, ?, ?, ?)", id, *name,
                     call.userId, country, GuildRules::kGuildPlaces);
    Enter(call, call.userId, id);
}

// In the order below, `ifnull(time, 0) < ?` is 0 for members who were there lately and 1 for the
// others, so any of the former goes before all of the latter; within each group the earliest to
// join wins.
void Guilds::Withdraw(Call& call)
{
    const std::string guild = Of(call.database, call.userId);
    if (guild.empty())
        return EndApplications(call, call.userId, "");
    // The longest member of those who were there lately, or of all when nobody was.
    const auto next = call.database.Get<std::string>(
        "SELECT user FROM guild_member LEFT JOIN presence USING (user) WHERE guild = ? AND user <> ? ORDER BY "
        "ifnull(time, 0) < ?, joined LIMIT 1",
        guild, call.userId, Presence::Now(call).AddDays(-GuildRules::kAwayDays).Ticks());
    // Before Remove, while the caller still leads. Without a `next` he is the last member, and
    // Remove deletes the guild, so no guild is left pointing to the account that goes.
    if (next && call.database.Has("SELECT 1 FROM guild WHERE id = ? AND master = ?", guild, call.userId))
        HandOver(call, guild, call.userId, *next);
    Remove(call, call.userId, guild);
}
