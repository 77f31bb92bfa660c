// The guild shop: each member may buy each of the day's goods once.
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_shop.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "service/account/cloud_functions.h"
#include "service/actions/action.h"
#include "service/guilds/guild.h"
#include "service/guilds/notices.h"

namespace {

void CheckMayBuy(const Guild& guild, int slot)
{
    if (guild.Level() < GuildShop::GetGuildShopSlotRequiredLevel(slot))
        throw Refusal{Shared::OVErrors::InvalidRequest};
}

// The text that a proof stands for: day and slot, such as "2030-01-05" and "2" on two lines.
// ClaimGood and Buy must build it alike.
std::string What(DateTime now, int slot)
{
    return now.ToText("yyyy-MM-dd") + "\n" + std::to_string(slot);
}

// `day` is that of the goods which the member saw: a moment after midnight others stand in the same slots.
std::string ClaimGood(Call& call, const JsonValue& parameters)
{
    const Guild guild = Guild::Of(call);
    const int slot = parameters["idx"].ToInt();
    CheckMayBuy(guild, slot);
    if (parameters["day"].ToText() != call.now.ToText("yyyy-MM-dd"))
        throw Refusal{Shared::OVErrors::GuildShopDayOver};
    return Guilds::Prove(call, guild, "Shop", What(call.now, slot));
}
const BridgeAction claimGood{"BuyGuildShop", &ClaimGood};

void Buy(Player& player, int slot, const std::string& proof)
{
    const Guild guild = Guild::Of(player.call);
    // Checked again, as the guild is loaded anew here and may differ from the one at the time of
    // the proof.
    CheckMayBuy(guild, slot);
    CostData& goods = player.save.CostData;
    const bool isFirst = goods.GetTimerCount(TimerType::GuildShopBuy, player.now) == 0;
    // The bits of an earlier period stay in the save; until the timer has counted a purchase in
    // this one, they are read as 0.
    const int bought = isFirst ? 0 : goods.GetEtc(EtcType::GuildShopBought);
    const std::vector<GuildShopProduct> products = GuildShop::GetGuildShopProducts(guild.id, player.now);
    // One bit for each slot: 5 means that slots 0 and 2 are bought, so slot 1 passes and makes it
    // 7. The day in the proven text is today's, so yesterday's proof no longer fits.
    player.Require(slot < std::ssize(products) && !(bought & 1 << slot) &&
                   Guilds::IsProven(player.call, guild, "Shop", What(player.now, slot), proof));
    const GuildShopProduct& product = products[static_cast<size_t>(slot)];
    player.Charge(product.GetCostType(), product.GetPrice());
    goods.DoTimer(TimerType::GuildShopBuy, player.now, 1);
    goods.SetEtc(EtcType::GuildShopBought, bought | 1 << slot);
    player.Grant(product.GetReward());
    if (product.GetReward().t == RewardType::GuildCollection)
        GuildNotices::Expect(player.call, [piece = product.GetReward().id](auto& name, auto language) {
            const std::string grade = Format("GuildGrade_{0}", GuildStatueHelper::GetGrade(piece));
            return Format(Lan::Get("Str_GuildCollectionBuySys", language), name, Lan::Get(grade, language),
                          Lan::Get(ChartManager::GetData(Chart::Chart_GuildStatue, piece, "Name"), language));
        });
    player.Count(Act::BuyInGuildShop);
}
const Action buy{"buyguildshop", &Buy, "idx", "proof"};

} // namespace
