// The lobby asks for the player's guild when it begins: battles get its buffs, and his mail and badges know of it.
#include "core/platform/server_clock.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "rules/save/server_data.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"

namespace {

Task<> LoadGuild()
{
    const GuildInfo* guild = co_await API::RefreshGuildCache();
    if (!ServerData::HasCurrent()) // the player has left the lobby, and another save is being loaded
        co_return;
    if (guild)
        API::UpdateMyGuildActivity(); // the others see him as he is now
    Lobby::CheckTickers.Raise(ServerClock::Now());
}

// Nothing that is shown waits for the answer.
Task<> Begin()
{
    if (Unlocks::IsOpen(PageType::Guild))
        LoadGuild();
    co_return;
}

const AtStart entry{[] { Lobby::AddEntryStep(Lobby::Entry::Guild, Begin); }};

} // namespace
