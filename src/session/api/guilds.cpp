/*
 * Finds, joins, leads and ranks guilds through the backend and keeps GuildCache in step with the
 * answers. Calls that return the player's own guild go through AskForOwn, which numbers them and
 * drops reads that come too late; TakeOwn turns their answer into the cached guild, and Change
 * adds a reload after a refusal. Calls about other guilds only return what they read and leave the
 * cache alone. Founding a guild is a game action, so CreateGuild marks older reads as outdated by
 * itself.
 */
#include "session/api/guilds.h"

#include "core/account/account.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/markup.h"
#include "session/api/guild_actions.h"
#include "session/api/leaderboards.h"
#include "session/api/shop_actions.h"
#include "session/backend/backend.h"
#include "session/cloud/cloud_manager.h"
#include "session/guild/pending_proofs.h"

#include <algorithm>

namespace {

// The first is what CreateGuild reports to a player who is in a guild already; the second, in
// answer to a read of the own guild, means that he is in none.
constexpr int kForbidden = 403, kNotFound = 404;
constexpr int kLongestRankPage = 50;

// Leaves out rows that can't be read.
template <class T, class... More>
std::vector<T> ReadRows(const JsonValue& rows, const More&... more)
{
    std::vector<T> list;
    for (const JsonValue& row : rows.List())
        if (std::optional<T> read = T::Parse(row, more...))
            list.push_back(std::move(*read));
    return list;
}

// Empty when nobody is signed in. Comparing it before and after a wait shows whether the player is
// still the same.
std::string Me()
{
    return Orvane::Account ? Orvane::Account->Indate : "";
}

// Replaces the cached guild as a whole. Names and last logins are filled in before Set, so whoever
// reacts to the new guild finds them there. A guild that can't be parsed empties the cache.
void TakeOwn(const JsonValue& answer)
{
    std::optional<GuildInfo> guild = GuildInfo::Parse(answer["guild"], ServerClock::Now());
    if (guild)
        for (const GuildMemberInfo& member : ReadRows<GuildMemberInfo>(answer["members"])) {
            guild->memberNicknames.insert(member.nickname);
            if (!member.lastLogin.empty())
                guild->memberLastLogins[member.nickname] = member.lastLogin;
            // The player is recognised by gamerIndate, but what is kept is the other id, the
            // inDate of his entry among the members.
            if (member.gamerIndate == Me())
                guild->myMemberInDate = member.inDate;
        }
    GuildCache::Set(std::move(guild));
}

// etc carries the status code, which Change and the callers of the API read.
ApiCallBack ToCallBack(const Backend::Reply& reply)
{
    ApiCallBack done;
    done.success = reply.IsSuccess();
    done.errorName = reply.errorCode;
    done.etc = reply.statusCode;
    return done;
}

// Answers may come in another order than they were asked for: what was read before a change or a newer answer is old.
int asked = 0, outdated = 0; // calls so far, and the last one whose answer counts no more

// A call whose answer is the player's guild as it is now.
Task<ApiCallBack> AskForOwn(std::string call, JsonValue body)
{
    const std::string caller = Me();
    // This one call only reads; every other call that comes through here changes something.
    const bool isRead = call == "guild";
    const int own = ++asked;
    const Backend::Reply reply = co_await Backend::Call(std::move(call), std::move(body));
    // If read 1 is followed by change 2 and the change is answered first, outdated becomes 2 and
    // the late answer to read 1 is dropped, as 1 <= 2. Answers to changes are never dropped for
    // their age.
    const bool isOld = isRead && own <= outdated;
    if (caller == Me() && !isOld) { // else another player has signed in meanwhile
        if (reply.IsSuccess()) {
            // A read outdates itself and those before it, so a later read still counts. A change
            // outdates all calls sent so far, even reads sent after it, as they may have been
            // served before it took effect.
            outdated = isRead ? own : asked;
            // Must be read before TakeOwn, which replaces the guild that it tells about.
            const bool wasOutside = GuildCache::IsOutside();
            TakeOwn(reply.json);
            if (const GuildInfo* guild = GuildCache::Get(); guild && wasOutside) // its master has let him in
                Toast("Str_GuildMemberNow", EscapeMarkup(guild->guildName));
        } else if (isRead && reply.statusCode == kNotFound) {
            // Only this status on a read empties the cache. The message is decided before Set,
            // because it depends on whether a guild was still cached.
            outdated = own;
            // The marks on its collection tell that he was in one when he was last here.
            if (GuildCache::Get() || LocalSaving::GetBrandNew().guildCollectionInited)
                Toast("Str_GuildMemberNoMore");
            GuildCache::Set(std::nullopt);
        }
    }
    co_return ToCallBack(reply);
}

Task<> LoadOwn()
{
    co_await AskForOwn("guild", JsonObject());
}

Task<ApiCallBack> Change(std::string call, JsonObject body)
{
    ApiCallBack done = co_await AskForOwn(std::move(call), std::move(body));
    // Without an answer there is no sign that the cache is old, so no reload follows. Otherwise
    // the reload is awaited, but the caller still gets the result of the change itself.
    if (!done.success && done.etc != Backend::kNoAnswer)
        co_await LoadOwn(); // what the player saw was old
    co_return done;
}

// None when the call fails and also when the guild in the answer can't be parsed.
Task<std::optional<GuildInfo>> Find(JsonObject body)
{
    const Backend::Reply reply = co_await Backend::Call("guild-info", std::move(body));
    co_return reply.IsSuccess() ? GuildInfo::Parse(reply.json["guild"], ServerClock::Now()) : std::nullopt;
}

Task<std::optional<std::vector<GuildMemberInfo>>> GetMembers(std::string call, JsonObject body)
{
    const Backend::Reply reply = co_await Backend::Call(std::move(call), std::move(body));
    co_return reply.IsSuccess() ? std::optional(ReadRows<GuildMemberInfo>(reply.json["rows"])) : std::nullopt;
}

Task<std::optional<std::vector<API::GuildRankEntry>>> GetRankRows(std::string call, Shared::BoardRequest request)
{
    // Unlike ReadRows this parses the list in one piece, so it doesn't leave out single rows.
    const Backend::Reply reply = co_await Backend::Call(std::move(call), API::ToJson(request));
    co_return reply.IsSuccess() ? Json::Parse<std::vector<API::GuildRankEntry>>(Json::Write(reply.json["rows"]))
                                : std::nullopt;
}

} // namespace

// ---- The player's own guild

Task<GuildInfo*> API::RefreshGuildCache()
{
    CloudManager::RefreshChatProfile_Game();
    // Must come before LoadOwn, or the guild would be loaded without the contributions that were
    // still waiting.
    co_await DrainPendingBackndProofs();
    co_await LoadOwn();
    co_return GuildCache::Get();
}

Task<ApiCallBack> API::CreateGuild(std::string guildName)
{
    RunToEnd();
    const JsonObject body{{"name", guildName}};
    ApiCallBack done = co_await TryRunOrvaneGameAction("createguildgame", body);
    if (done.success) {
        // Reads that are still under way were sent before the guild was founded. Without this line
        // a late "in no guild" would empty the cache again.
        outdated = asked;
        TakeOwn(Json::Parse<JsonValue>(done.result).value_or(JsonValue()));
        UpdateMyGuildActivity(); // those who join send it with their application
    } else {                     // a member of another guild must not hear that the name is wrong
        done.etc =
            done.errorName == Shared::OVErrors::GuildAlreadyJoined ? kForbidden : Shared::GuildStatus(done.errorName);
        RefreshGuildCache();
    }
    co_return done;
}

Task<ApiCallBack> API::JoinGuild(std::string guildInDate)
{
    // An application doesn't put the player into the guild, so this doesn't go through Change,
    // which would take the answer for his own guild.
    const JsonObject body{{"inDate", guildInDate}, {"activity", Json::Write(GetMyGuildActivity())}};
    const Backend::Reply reply = co_await Backend::Call("guild-apply", body);
    if (reply.errorCode == Shared::OVErrors::GuildAlreadyJoined) // a master has let him in, and he has not heard of it
        RefreshGuildCache();
    co_return ToCallBack(reply);
}

Task<ApiCallBack> API::LeaveGuild()
{
    RunToEnd();
    // When the answer holds no guild, TakeOwn empties the cache.
    const ApiCallBack done = co_await Change("guild-leave", {});
    if (done.success)
        co_await DoTimer(TimerType::GuildLeaveCooldown); // tells the game when he may join again
    co_return done;
}

// ---- Others

Task<std::optional<API::GuildPage>> API::GetGuildList(std::string firstKey)
{
    const JsonObject body{{"firstKey", firstKey}};
    const Backend::Reply reply = co_await Backend::Call("guild-list", body);
    if (!reply.IsSuccess())
        co_return std::nullopt;
    co_return GuildPage{ReadRows<GuildInfo>(reply.json["rows"], ServerClock::Now()), reply.json["firstKey"].ToText()};
}

Task<std::optional<GuildInfo>> API::GetGuildInfo(std::string guildInDate)
{
    return Find({{"inDate", guildInDate}});
}

Task<std::optional<GuildInfo>> API::GetGuildInfoByName(std::string guildName)
{
    return Find({{"name", guildName}});
}

Task<std::optional<std::vector<GuildInfo>>> API::SearchGuilds(std::string start)
{
    const JsonObject body{{"name", start}};
    const Backend::Reply reply = co_await Backend::Call("guild-search", body);
    co_return reply.IsSuccess() ? std::optional(ReadRows<GuildInfo>(reply.json["rows"], ServerClock::Now()))
                                : std::nullopt;
}

Task<std::optional<std::vector<GuildMemberInfo>>> API::GetGuildMemberList(std::string guildInDate)
{
    return GetMembers("guild-members", {{"inDate", guildInDate}});
}

// ---- Leading

Task<std::optional<std::vector<GuildMemberInfo>>> API::GetApplyList()
{
    return GetMembers("guild-applicants", {});
}

Task<ApiCallBack> API::ApproveApply(bool approve, std::string inDate)
{
    return Change("guild-answer", {{"approve", approve}, {"inDate", inDate}});
}

Task<ApiCallBack> API::KickMember(std::string gamerIndate)
{
    // Sent under the name inDate, but the value is the player's gamerIndate, not the inDate of his
    // entry among the members. TransferGuildMaster does the same.
    return Change("guild-expel", {{"inDate", gamerIndate}});
}

Task<ApiCallBack> API::TransferGuildMaster(std::string gamerIndate)
{
    return Change("guild-nominate", {{"inDate", gamerIndate}});
}

Task<ApiCallBack> API::UpdateCountryCode(int code)
{
    return Change("guild-country", {{"code", code}});
}

// ---- Rankings

Task<std::optional<std::vector<API::GuildRankEntry>>> API::GetGuildRank(RankType ranking, int start, int limit)
{
    // Guild boards are always looked up in the Challenger tier. A limit of 80 is cut to 50, one of
    // 20 stays.
    const Shared::BoardRequest request{.board = GetTableName(ranking, RankTier::Challenger),
                                       .count = std::min(limit, kLongestRankPage),
                                       .offset = start};
    // A ranking without a table name ends here, before any call.
    if (request.board.empty())
        co_return std::nullopt;
    std::optional<std::vector<GuildRankEntry>> entries = co_await GetRankRows("guild-rank", request);
    const GuildInfo* guild = GuildCache::Get();
    // Without a cached guild nobody can tell whether it is on the page, so the own rank is asked
    // for then too.
    if (!entries || (guild && Contains(*entries, guild->inDate, &GuildRankEntry::guildInDate)))
        co_return entries;
    const std::optional<std::vector<GuildRankEntry>> own = co_await GetRankRows("guild-own-rank", request);
    // If the own rank can't be read, the page is still returned without it.
    if (own)
        entries->insert(entries->end(), own->begin(), own->end());
    co_return entries;
}
