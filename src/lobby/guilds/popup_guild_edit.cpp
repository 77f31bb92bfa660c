/*
 * Shows one sort of the guild's collection at a time as cards, owned entries first, and lets the
 * master pay for draws out of the guild's totalGoods3. The popup keeps no copy of the guild:
 * UpdateUi gets it as an argument, and the clicks look it up in GuildCache. The number of the
 * current tab is cast straight to GuildCollectionSort, so it decides which entries are listed. A
 * draw is checked first, then runs as a task and ends in a popup with the rewards.
 */
#include "lobby/guilds/popup_guild_edit.h"

#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_reward_info.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/guilds/guild_role.h"
#include "lobby/guilds/page_guild.h"
#include "lobby/guilds/popup_guild_statue_info.h"
#include "lobby/shop/popup_item_list.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"

const AtStart popupGuildEdit{[] { Types::Add<Popup_GuildEdit>(); }};

namespace {

// Null for an entry that the guild doesn't own.
const GuildCollectionItem* FindOwned(int entry)
{
    const GuildInfo* guild = GuildCache::Get();
    if (!guild || !guild->statueData)
        return nullptr;
    // The lists are kept by sort, so the sort has to be found from the entry before the entry can
    // be looked up.
    const auto& items = guild->statueData->GetList(GuildStatueHelper::GetSortByParserID(entry));
    const auto* item = FindEntry(items, entry, &GuildCollectionItem::t);
    // An item may be in the list with l at 0; it then counts as not owned, like one that is
    // absent.
    return item && item->l > 0 ? item : nullptr;
}

Reward AsReward(int entry)
{
    // One piece of the entry, in the form that the reward popups take.
    return {.t = RewardType::GuildCollection, .id = entry, .c = 1};
}

} // namespace

void Popup_GuildEdit::Describe(TypeBuilder<Popup_GuildEdit>& type)
{
    FIELDS(type, tabs, cards, tGuildRuneCount, tCostX1, tCostX5);
    OPERATIONS(type, OnClick_Purchase, OnClick_Per);
}

void Popup_GuildEdit::OnCreated()
{
    // The number of the tab is ignored here because UpdateUi reads it from tabs itself.
    tabs->Selected.Add(this, [this](int) { Refresh(); });
    tCostX1->text = Format("{0:N0}", GuildStatueHelper::GACHA_COST_X1);
    tCostX5->text = Format("{0:N0}", GuildStatueHelper::GACHA_COST_X5);
}

void Popup_GuildEdit::OnShown()
{
    GuildPopup::OnShown();
    // Opens at the sort that FindNewGuildCollection reports, or at Statue if it reports none.
    tabs->Select(static_cast<int>(Page_Guild::FindNewGuildCollection().value_or(GuildCollectionSort::Statue)));
}

void Popup_GuildEdit::UpdateUi(const GuildInfo& guild)
{
    const auto sort = static_cast<GuildCollectionSort>(tabs->Current());
    std::vector<int> ids = GuildStatueHelper::GetParserIDs(sort);
    // FindOwned serves as the predicate, null being false. The partition is stable to keep the
    // order within both halves: 1, 2, 3, 4 with 2 and 4 owned becomes 2, 4, 1, 3.
    std::ranges::stable_partition(ids, FindOwned);
    const int equipped = guild.statueData ? guild.statueData->GetEquipped(sort) : -1;
    ShowRows(cards, ids, [this, equipped](UiGuildStatueCard& card, int entry) {
        card.SetUi(entry, FindOwned(entry), entry == equipped, [this](int clicked) { OnClick_Card(clicked); });
    });
    tGuildRuneCount->text = Format("{0:N0}", guild.totalGoods3);
    tCostX1->color = UiPrice::ColorOf(guild.totalGoods3, GuildStatueHelper::GACHA_COST_X1);
    tCostX5->color = UiPrice::ColorOf(guild.totalGoods3, GuildStatueHelper::GACHA_COST_X5);
}

void Popup_GuildEdit::OnClick_Card(int entry)
{
    // Ownership is looked up anew at the click, as the guild may have changed since the cards were
    // drawn.
    const GuildCollectionItem* item = FindOwned(entry);
    if (!item) {
        PopUpManager::ShowPopUp<Popup_RewardInfo>()->SetReward(AsReward(entry));
        return;
    }
    // The entry is marked as seen before Refresh and CheckTicker, so that both work from the new
    // state.
    LocalSaving::GetBrandNew().SeeGuildCollection(entry);
    Refresh();
    Page_Guild::CheckTicker(ServerClock::Now());
    Popup_GuildStatueInfo::Open(entry);
}

// ---- Draws

void Popup_GuildEdit::OnClick_Purchase(int count)
{
    // Any count but 1 is charged as X5.
    const int cost = count == 1 ? GuildStatueHelper::GACHA_COST_X1 : GuildStatueHelper::GACHA_COST_X5;
    if (!GuildRole::IsMaster())
        Toast("Str_GuildNotMaster");
    else if (GuildCache::Get()->totalGoods3 < cost)
        Toast("Str_NotEnough", Lan::Get("Str_GuildRune"));
    else
        Run(Draw(count), Alive);
}

Task<> Popup_GuildEdit::Draw(int count)
{
    const std::optional<API::GuildCollectionDraw> drawn = co_await Waiting(API::GachaGuildStatue(count));
    // Without a result there is nothing to show, so no reward popup opens.
    if (!drawn)
        co_return;
    std::vector<Reward> rewards;
    // An entry drawn twice gives two rewards of one piece, not one reward of two.
    for (const auto& [sort, entry] : *drawn)
        rewards.push_back(AsReward(entry));
    ShopHelper::ShowRewardPopup(std::move(rewards));
}

void Popup_GuildEdit::OnClick_Per()
{
    PopUpManager::ShowPopUp<Popup_ItemList>()->ShowGuildGacha();
}
