/*
 * Sells the guild's goods of the day and a fixed set of packs. UpdateUi stores the server's time
 * in drawn and derives the goods from it and the guild's inDate; Buy sends that same time with the
 * slot's index, so the request refers to the goods on screen. The index also ties a slot to its
 * bought mark and its required level. If the chat is connected, buying a pack or a guild
 * collection item is announced there.
 */
#include "lobby/guilds/popup_guild_shop.h"

#include "core/account/account.h"
#include "core/platform/server_clock.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/chat/chat_manager.h"

namespace {

constexpr std::array kPacks = {ShopID::GuildPack_1, ShopID::GuildPack_2, ShopID::GuildPack_3, ShopID::GuildPack_4};

bool IsBought(int idx, DateTime now)
{
    // The marks stay in the save until the first purchase of another day.
    const CostData& costs = CostData::info();
    // Each slot has one bit: a value of 5, binary 101, means that slots 0 and 2 are bought and
    // slot 1 isn't. The shift binds tighter than the &, so the slot's bit is moved to the lowest
    // place first. A timer count of 0 makes the marks of an earlier day void.
    return CostData::info().GetTimerCount(TimerType::GuildShopBuy, now) > 0 &&
           (costs.GetEtc(EtcType::GuildShopBought) >> idx & 1) != 0;
}

const AtStart popupGuildShop{[] { Types::Add<Popup_GuildShop, UiGuildShopElement, UiGuildShopPackage>(); }};

} // namespace

// ---- The day's goods

void UiGuildShopElement::Describe(TypeBuilder<UiGuildShopElement>& type)
{
    FIELDS(type, rewardElement, price, oComplete, oLock, tLockLevel);
    OPERATIONS(type, OnClick_Buy);
}

void UiGuildShopElement::SetUi(const GuildShopProduct& product, int newIdx, bool isBought, int requiredLevel,
                               std::function<void(int)> newOnClickBuy)
{
    idx = newIdx;
    onClickBuy = std::move(newOnClickBuy);
    rewardElement->SetGood(product.GetReward());
    price->SetPrice(product.GetCostType(), product.GetPrice());
    oComplete->SetActive(isBought);
    // A required level of 0 means that the slot is open.
    oLock->SetActive(requiredLevel > 0);
    tLockLevel->text = Format(Lan::Get("Str_Lv"), requiredLevel);
}

void UiGuildShopElement::OnClick_Buy()
{
    // There is no separate flag: what SetUi made visible also decides whether a click counts.
    if (!oComplete->ActiveSelf() && !oLock->ActiveSelf())
        onClickBuy(idx);
}

// ---- Packs

void UiGuildShopPackage::OnPurchase()
{
    // Redraws the card first, whether or not there is a chat to tell.
    UiShopPackage::SetUi();
    if (ChatManager* chat = ChatManager::Connected())
        chat->SendHighlightMessage(Format(Lan::Get("Str_GuildShopPackageSys"), Orvane::Account->Nickname,
                                          Lan::Get(ChartManager::GetData(Chart::Chart_Shop, shopID, "Name"))));
}

// ---- The shop

void Popup_GuildShop::Describe(TypeBuilder<Popup_GuildShop>& type)
{
    FIELDS(type, uiTimeFlow, listElements, listPackages);
}

void Popup_GuildShop::UpdateUi(const GuildInfo& guild)
{
    drawn = ServerClock::Now();
    todayProducts = GuildShop::GetGuildShopProducts(guild.inDate, drawn);
    int idx = 0;
    ShowRows(listElements, todayProducts, [&](UiGuildShopElement& cell, const GuildShopProduct& product) {
        // The level is passed on only if the guild is below it: a slot that needs 5 gets 5 in a
        // guild of level 3, and 0 in one of level 5.
        const int level = GuildShop::GetGuildShopSlotRequiredLevel(idx);
        cell.SetUi(product, idx, IsBought(idx, drawn), guild.level < level ? level : 0,
                   [this](int bought) { OnClick_Buy(bought); });
        ++idx;
    });
    ShowRows(listPackages, kPacks, [](UiGuildShopPackage& card, ShopID pack) { card.SetUi(pack, 0); });
    // At the change of day Refresh brings the new goods and starts the next countdown.
    uiTimeFlow->ShowLeft(MainUiHelper::GetNextDay(drawn) - drawn, [this] { Refresh(); });
}

void Popup_GuildShop::OnClick_Buy(int idx)
{
    const GuildShopProduct& product = todayProducts.at(static_cast<size_t>(idx));
    // The price is checked against the goods as drawn, before anything is sent.
    if (ShopHelper::CanPay(product.GetCostType(), product.GetPrice()))
        Run(Buy(idx), Alive);
}

Task<> Popup_GuildShop::Buy(int idx)
{
    // Copied before the wait, because a refresh in the meantime, as at the change of day, replaces
    // todayProducts.
    const Reward good = todayProducts.at(static_cast<size_t>(idx)).GetReward();
    const bool isDone = co_await Ask::ForRewards(API::BuyGuildShop(idx, drawn));
    // Done after a failure as well, so that the cells show the current state in either case.
    Refresh();
    // Fetched after the wait, as the connection may have come or gone during it.
    ChatManager* chat = ChatManager::Connected();
    // Other goods are bought without a message.
    if (isDone && chat && good.t == RewardType::GuildCollection)
        chat->SendSystemRefreshMessage(
            Format(Lan::Get("Str_GuildCollectionBuySys"), Orvane::Account->Nickname,
                   Lan::Get(Format("GuildGrade_{0}", GuildStatueHelper::GetGrade(good.id))),
                   Lan::Get(ChartManager::GetData(Chart::Chart_GuildStatue, good.id, "Name"))));
}
