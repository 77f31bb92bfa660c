// OV's calls for guilds, mail, ranks and notices.
#include "core/platform/server_clock.h"
#include "session/guild/guild_info.h"
#include "session/ov/ov.h"

using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

namespace {

// Both guild lists go through here. An answer that came gives a list even when it has no rows,
// while no answer leaves the first half empty, so a caller can tell "no guilds" from "no reply".
// Rows that don't parse are dropped without an error: of three rows with one unreadable, two
// guilds come back.
Task<OV::Answer<std::vector<GuildInfo>>> AskForGuilds(std::string method, JsonValue body)
{
    const auto [rows, error] = co_await OV::RemoteGuild<JsonValue>(std::move(method), std::move(body));
    OV::Answer<std::vector<GuildInfo>> answer{std::nullopt, error};
    if (rows) {
        answer.first.emplace();
        for (const JsonValue& row : rows->List())
            if (std::optional<GuildInfo> guild = GuildInfo::Parse(row, ServerClock::Now()))
                answer.first->push_back(std::move(*guild));
    }
    co_return answer;
}

} // namespace

// Look at the guild as well as the error: a row that came but could not be parsed gives no guild,
// and the error is passed on just as the call returned it.
Task<OV::Answer<GuildInfo>> OV::GetGuildInfo()
{
    const auto [row, error] = co_await RemoteGuild<JsonValue>("GetGuildInfo");
    Answer<GuildInfo> answer{std::nullopt, error};
    if (row)
        answer.first = GuildInfo::Parse(*row, ServerClock::Now());
    co_return answer;
}

Task<OV::Answer<std::string>> OV::CreateGuild(std::string guildName)
{
    const JsonObject body{{"guildName", guildName}};
    Answer<std::string> answer = co_await RemoteGuild<std::string>("CreateGuild", body);
    // The id is remembered only when the call succeeded and really brought one; otherwise the old
    // guildId stays, and the caller still gets the answer unchanged.
    if (answer.second == OVErrors::None && answer.first && !answer.first->empty())
        guildId = *answer.first;
    co_return answer;
}

Task<OVError> OV::RequestJoinGuild(std::string newGuildId)
{
    const JsonObject body{{"guildId", newGuildId}};
    const OVError error = co_await RemoteGuild("RequestJoinGuild", body);
    // Success alone may mean that the request is merely waiting, so the id is taken over only when
    // hasToldGuild is set, too.
    if (error == OVErrors::None && hasToldGuild) // the guild took him at once
        guildId = newGuildId;
    co_return error;
}

Task<OV::Answer<std::vector<Shared::GuildMember>>> OV::GetGuildRequests()
{
    return RemoteGuild<std::vector<Shared::GuildMember>>("GetGuildRequests");
}

Task<OVError> OV::HandleGuildRequest(std::string userId, bool accept)
{
    return RemoteGuild("HandleGuildRequest", JsonObject{{"userId", userId}, {"accept", accept}});
}

Task<OVError> OV::KickGuildMember(std::string userId)
{
    return RemoteGuild("KickGuildMember", JsonObject{{"userId", userId}});
}

Task<OV::Answer<std::vector<GuildInfo>>> OV::GetGuildList(std::string cursor, std::string direction)
{
    return AskForGuilds("GetGuildList", JsonObject{{"cursor", cursor}, {"direction", direction}});
}

Task<OV::Answer<std::vector<GuildInfo>>> OV::SearchGuild(std::string byId, std::string byName)
{
    // Both keys are always sent, under the service's names guildId and guildName, whichever of the
    // two the caller filled in.
    return AskForGuilds("SearchGuild", JsonObject{{"guildId", byId}, {"guildName", byName}});
}

Task<OVError> OV::LeaveGuild()
{
    const OVError error = co_await RemoteGuild("LeaveGuild");
    // The id and the guild's details go together, and only after the service agreed; a failed call
    // leaves the player's guild as it was.
    if (error == OVErrors::None) {
        guildId.clear();
        guild.reset();
    }
    co_return error;
}

Task<OV::Answer<Shared::LeaderboardResult>> OV::GetRanks(std::string leaderboardId)
{
    return RemoteUser<Shared::LeaderboardResult>("GetRanks", JsonObject{{"leaderboardId", leaderboardId}});
}

Task<OV::Answer<std::vector<Shared::Mail>>> OV::GetMails()
{
    return RemoteUser<std::vector<Shared::Mail>>("GetMails");
}

Task<OV::Answer<Shared::Mail>> OV::ReadMail(std::string mailId)
{
    return RemoteUser<Shared::Mail>("ReadMail", JsonObject{{"mailId", mailId}});
}

Task<OV::Answer<std::vector<Shared::Mail>>> OV::ReadAllMails()
{
    return RemoteUser<std::vector<Shared::Mail>>("ReadAllMails");
}

Task<OV::Answer<std::vector<Shared::Notice>>> OV::GetNotices()
{
    return RemoteUser<std::vector<Shared::Notice>>("GetNotices");
}
