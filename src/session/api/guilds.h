// Guilds: finding, joining, leading and leaving them, and their ranking. Members and applicants are named by their
// `inDate`s, the guild by its own.
//
// The player's guild stands in GuildCache. Each call that changes the guild updates the cache before it returns, and a
// refusal loads it anew, as what the player saw was old: callers never adjust its numbers. GuildChanged is raised when
// he is in another guild, in none, or has another master; GuildInfoUpdated for all else.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/shared/guilds.h"
#include "session/api/api.h"
#include "session/guild/guild_cache.h"

#include <optional>
#include <string>
#include <vector>

namespace API {

// ---- The player's own guild

// Loads the guild, after sending contributions that still waited. A failed call leaves the cache as it is; only the
// answer "in no guild" empties it, and is told to a player who thought that he was in one. Returns the new cache.
Task<GuildInfo*> RefreshGuildCache();

// On failure `etc` is the status: 403 for a guest, a new account or a player who left a guild today, 409 for a name
// that is taken, 412 for one that isn't allowed.
Task<ApiCallBack> CreateGuild(std::string guildName);
Task<ApiCallBack>
JoinGuild(std::string guildInDate); // an application. 403, 404, 409 has applied, 412 is a member, 429 full
Task<ApiCallBack> LeaveGuild();     // the last member takes the guild with him

// ---- Others. None when it can't be read, or isn't there.

struct GuildPage
{
    std::vector<GuildInfo> guilds;
    std::string firstKey; // of the next page; empty after the last
};
Task<std::optional<GuildPage>> GetGuildList(std::string firstKey = {});
Task<std::optional<GuildInfo>> GetGuildInfo(std::string guildInDate);
Task<std::optional<GuildInfo>> GetGuildInfoByName(std::string guildName);
Task<std::optional<std::vector<GuildInfo>>> SearchGuilds(std::string start); // of their names
Task<std::optional<std::vector<GuildMemberInfo>>> GetGuildMemberList(std::string guildInDate);

// ---- Leading

Task<std::optional<std::vector<GuildMemberInfo>>> GetApplyList();
Task<ApiCallBack> ApproveApply(bool approve, std::string inDate); // of the application
Task<ApiCallBack> KickMember(std::string gamerIndate);
Task<ApiCallBack> TransferGuildMaster(std::string gamerIndate);
Task<ApiCallBack> UpdateCountryCode(int code); // GuildRules::GetCountryCodeFromLanguage

// ---- Rankings: Guild by all contributions, GuildDungeon by this week's points

using GuildRankEntry = Shared::GuildRankEntry;

// At most 50, and after them the player's own guild when it isn't among them. None when the board can't be read.
Task<std::optional<std::vector<GuildRankEntry>>> GetGuildRank(RankType ranking, int start, int limit);

} // namespace API
