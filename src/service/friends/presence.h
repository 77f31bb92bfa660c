// When each player was last there, as other players see it.
//
//     SELECT …, presence.time FROM guild_member LEFT JOIN presence USING (user)
//
// The column holds ticks in UTC, as last logins travel, and is at most a minute old: a player is "there" while he
// calls, however long ago he signed in.
#pragma once

#include "service/service.h"

namespace Presence {

void Note(Call& call);          // the caller is there now
DateTime Now(const Call& call); // to compare with

inline DateTime Read(int64_t time) // the column; without a call yet, the empty date
{
    return DateTime(time, DateTime::Zone::Utc);
}

} // namespace Presence
