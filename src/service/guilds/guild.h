// The caller's own guild, for the files of this folder.
#pragma once

#include "rules/guild/guild_statue_data.h"
#include "rules/shared/account_reply.h"
#include "rules/shared/guilds.h"
#include "service/guilds/guilds.h"

struct Guild
{
    std::string id;
    std::string master; // his user id
    int places = 0;
    int64_t exp = 0, runes = 0;
    int64_t points = 0; // of quests, this week
    GuildStatueData collection;

    // The caller's guild, after its week was ended or an absent master replaced when that was due. Refuses a caller
    // without a guild.
    static Guild Of(Call& call);
    static Guild Led(Call& call); // refuses also a caller who doesn't lead it
    // For a game that asks what its contributions made of the guild: a player who has left is told to stop asking.
    static Guild Asked(Call& call);

    int Level() const;
    int CountMembers(Call& call) const;
};

namespace Guilds {

// What members bring, counted for the guild and for the one who brings it.
struct Goods
{
    int64_t exp = 0, runes = 0, questPoints = 0, dungeonPoints = 0;
};
void Bring(Call& call, const Guild& guild, const Goods& goods);
void HandOver(Call& call, const std::string& guild, const std::string& from, const std::string& to); // the leadership
void Store(Call& call, const Guild& guild);                                  // its collection and runes
std::vector<Reward> Collect(Call& call, Guild& guild, const Reward& reward); // pieces or boxes; returns the pieces

// The bridge checks a claim and signs a proof of it, for the game action that follows. The signature covers all that
// the claim is about, so the proof holds for nothing else. The action looks whether the claim is still open, and closes
// it: so it is paid once, and a lost proof is simply asked for again.
std::string Prove(Call& call, const Guild& guild, std::string_view claim, const std::string& what);
bool IsProven(Call& call, const Guild& guild, std::string_view claim, const std::string& what,
              const std::string& proof);

JsonObject Describe(Call& call); // the caller's guild and its members, as the game keeps them

// How the caller looks, from what his game says: what he doesn't own is left out. None when it can't be read.
std::optional<GuildMemberActivity> ReadLook(Call& call, const std::string& activity);

// Ends the last week when a new one has begun. Whatever reads the week's numbers calls it first.
void BeginWeek(Call& call);
void PayPrizes(Call& call, const std::string& guild);

void Found(Call& call, const std::string& name, int country); // by the caller, who has paid

} // namespace Guilds

// A call of the account service for guilds; a refusal becomes the status that the game knows.
template <JsonObject (*run)(Call&, const JsonValue&)>
Shared::AccountReply AnswerForGuilds(Call& call, const JsonValue& body);

// ---------------------------------------------------------------------------------------------------------------------

#include "service/account/accounts.h"

template <JsonObject (*run)(Call&, const JsonValue&)>
Shared::AccountReply AnswerForGuilds(Call& call, const JsonValue& body)
try {
    return {.json = run(call, body)};
} catch (const Refusal& refusal) {
    const std::string name = refusal.code.ToString();
    throw AccountFailure(Shared::GuildStatus(name), name, refusal.detail);
}
