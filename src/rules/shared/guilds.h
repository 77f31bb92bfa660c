// Guilds as they travel. Each call to the account service has a name and a small body:
//
//     guild                                  the caller's: {"guild", "members"}; 404 when he has none
//     guild-info {inDate} or {name}          {"guild"}
//     guild-list {firstKey}                  {"rows", "firstKey"}: a page of guilds, and where the next begins
//     guild-search {name}                    {"rows"}: those whose names begin so
//     guild-members {inDate}, guild-applicants                {"rows"}
//     guild-apply {inDate, activity}, guild-leave             for everybody; with how he looks, as members see it
//     guild-answer {approve, inDate}                          for those who lead
//     guild-expel {inDate}, guild-nominate {inDate}, guild-country {code}                     for the master
//     guild-rank {board, count, offset}, guild-own-rank {board}                               {"rows"}
//
// Changes to the caller's guild answer as "guild" does.
#pragma once

#include "engine/json/record.h"
#include "rules/shared/errors.h"

#include <string>
#include <unordered_map>

// How a member looks in the guild's hall, as he last reported it.
struct GuildMemberActivity
{
    int lan = 0, hero = 0;
    int att = 0; // daily checks so far
    int lv = 0;
    int mw = 0, sw = 0; // weapons
    int sk = 0;         // the hero's skin
    RECORD(lan, hero, att, lv, mw, sw, sk);
};

namespace Shared {

// Why a guild call failed, by the name of its error. The game has a text for each status.
inline int GuildStatus(const std::string& error)
{
    using namespace OVErrors;
    static const std::unordered_map<OVError, int> statuses{
        {GuildForbidden, 403}, // guests, accounts of today, players who left a guild today
        {NotGuildMaster, 403},     {NotGuildMember, 404},
        {GuildNotFound, 404},      {GuildRequestNotFound, 404},
        {GuildNameDuplicate, 409}, {GuildRequestAlreadyExists, 409},
        {GuildAlreadyJoined, 412}, {GuildMasterCannotLeave, 412},
        {InvalidRequest, 412}, // a name that can't be
        {GuildFull, 429},
    };
    const auto found = statuses.find(OVError(error));
    return found == statuses.end() ? 400 : found->second;
}

struct GuildRankEntry
{
    std::string rank, guildName, score, guildInDate;
    RECORD(rank, guildName, score, guildInDate);
};

} // namespace Shared
