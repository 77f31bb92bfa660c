/*
 * Decides whether the player may leave or disband his guild, asks him, and sends the same
 * LeaveGuild call for both; only the texts differ.
 */
#include "lobby/guilds/guild_leaving.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "lobby/guilds/guild_role.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"

namespace {

// The screens of the guild close by themselves when it is gone.
Task<> Go(const char* done)
{
    const ApiCallBack left = co_await Waiting(API::LeaveGuild());
    if (!API::TellFailure(left))
        Toast(done);
}

void Ask(const char* question, const char* done)
{
    // done is kept as a bare pointer until the answer, so pass string literals.
    Popup_Common::Ask(Lan::Get(question), [done] { Go(done); });
}

bool HasCompany()
{
    // The player himself is counted, so company starts at 2; without a cached guild there is none.
    return GuildCache::Get() && GuildCache::Get()->memberCount > 1;
}

} // namespace

void GuildLeaving::Leave()
{
    if (!GuildRole::IsMaster())
        Ask("Str_GuildLeaveConfirm", "Str_GuildLeaveSuccess");
    else if (HasCompany())
        Toast("Str_GuildMasterMustDelegate");
    else
        Disband(); // the guild ends with its last member
}

void GuildLeaving::Disband()
{
    if (HasCompany())
        Toast("Str_GuildDeleteHasMembers");
    else
        Ask("Str_GuildDeleteConfirm", "Str_GuildDeleteSuccess");
}
