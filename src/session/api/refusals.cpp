// Why the service says no, in the player's words.
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/lists.h"
#include "session/api/api.h"
#include "session/guild/guild_cache.h"
#include "session/local_service.h"

namespace {

using namespace Shared::OVErrors;

// Error names and the texts shown for them. A key may carry a detail after a colon to get a text
// of its own; without one, the entry of the bare name serves.
const std::unordered_map<Shared::OVError, const char*> reasons{
    {Shared::OVError("InvalidRequest:PlayMap.NoStart"), "Str_BattleNotCounted"},
    {InvalidRequest, "Str_Refused"},
    {MailAlreadyRead, "Str_Refused"},
    {MailExpired, "Str_Refused"},
    {MailNotFound, "Str_Refused"},
    {UpdateCountMismatch, "Str_PlayedElsewhere"},
    {NotEnoughCost, "Str_RefusedCost"},
    {NotEnoughItem, "Str_RefusedCost"},
    {NicknameDuplicate, "Str_GuildNameDuplicate"},
    {UserDataTooLarge, "Str_UserDataTooLarge"},
    {ChartsChanged, "Str_PricesChanged"},
    {DailyShopDayOver, "Str_GuildShopNewDay"},
    {GuildForbidden, "Str_GuildJoinForbidden"},
    {GuildFull, "Str_GuildMemberFull"},
    {GuildMasterCannotLeave, "Str_GuildMasterMustDelegate"},
    {GuildNotFound, "Str_GuildNotFound"},
    {GuildRequestNotFound, "Str_GuildRequestGone"},
    {GuildShopDayOver, "Str_GuildShopNewDay"},
    {NotGuildMaster, "Str_GuildNotMaster"},
};

const char* FindReason(std::string_view name)
{
    const auto* reason = FindValue(reasons, Shared::OVError(std::string(name)));
    return reason ? *reason : nullptr;
}

} // namespace

// Returns whether there was a failure, and has then told the player of it in one way: by the title
// scene, a toast or the network message. Success is judged by `success` alone, so an action that
// succeeded with an error name beside it shows nothing here.
bool API::TellFailure(const ApiCallBack& done)
{
    if (done.success)
        return false;
    const std::string_view name = done.errorName;
    if (IsUpdateCountMismatch(name) && !LocalService::mended.empty()) {
        SceneManager::ChangeScene_Sync(eSceneType::Title); // which tells what has become of his save
        return true;
    }
    // The full name is tried first, then the part before the colon.
    // "InvalidRequest:PlayMap.NoStart" gives "Str_BattleNotCounted", while "InvalidRequest" with
    // an unlisted detail gives "Str_Refused". A name found in neither way ends in the network
    // message.
    const char* reason = FindReason(name);
    if (name == Shared::OVErrors::NotGuildMember) // the cache has been loaded anew since
        reason = GuildCache::Get() ? "Str_GuildMemberGone" : "Str_GuildMemberNoMore";
    else if (!reason)
        reason = FindReason(name.substr(0, name.find(':'))); // without the detail
    if (reason)
        Toast(reason);
    else
        ShopHelper::NetworkError();
    return true;
}
