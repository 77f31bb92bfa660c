// Guilds. There are none yet, so nobody is in one.
#include "service/guilds/guilds.h"

#include "service/account/accounts.h"
#include "service/account/cloud_functions.h"

namespace {

Shared::AccountReply OwnGuild(Call&, const JsonValue&)
{
    throw AccountFailure(404, "NotFoundException", "no guild");
}
const AccountCall ownGuild{"guild", &OwnGuild};

std::string ActInGuild(Call&, const JsonValue&)
{
    throw Refusal{Shared::OVErrors::NotGuildMember};
}
const BridgeAction actions[] = {
    {"SyncGuildLevel", &ActInGuild},
    {"ExpandGuildMember", &ActInGuild},
    {"UpdateGuildActivity", &ActInGuild},
    {"ApplyGuildContribution", &ActInGuild},
    {"ApplyGuildCollectionRewards", &ActInGuild},
    {"ClaimGuildBox", &ActInGuild},
    {"ClaimGuildQuestScoreReward", &ActInGuild},
    {"BuyGuildShop", &ActInGuild},
    {"SetGuildCollectionEquip", &ActInGuild},
    {"LvUpGuildCollection", &ActInGuild},
    {"GachaGuildCollection", &ActInGuild},
};

} // namespace

std::string Guilds::Of(Database&, std::string_view)
{
    return {};
}
