// What the player may do in his guild. The service decides again.
#pragma once

#include "core/account/account.h"
#include "engine/lists.h"
#include "session/guild/guild_cache.h"

namespace GuildRole {

inline bool IsMaster()
{
    const GuildInfo* guild = GuildCache::Get();
    return guild && Orvane::Account && guild->masterInDate == Orvane::Account->Indate;
}

inline bool IsMasterOrVice()
{
    const GuildInfo* guild = GuildCache::Get();
    return IsMaster() || (guild && Orvane::Account && Contains(guild->viceMasterList, Orvane::Account->Indate));
}

} // namespace GuildRole
