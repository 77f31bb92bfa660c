// Popup_GuildShop: the day's goods, the same for all members, and packs that bring a gift to each of them.
#pragma once

#include "core/shop/prices.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "lobby/guilds/guild_popup.h"
#include "lobby/shop/ui_shop_package.h"
#include "rules/guild/guild_shop.h"

class UiGuildShopElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildShopElement>& type);

    // `requiredLevel` of the guild, 0 once it has it.
    void SetUi(const GuildShopProduct& product, int newIdx, bool isBought, int requiredLevel,
               std::function<void(int idx)> newOnClickBuy);
    void OnClick_Buy();

private:
    Ref<UiRewardElement> rewardElement;
    Ref<UiPrice> price;
    Ref<Object> oComplete, oLock;
    Ref<Label> tLockLevel;
    int idx = 0;
    std::function<void(int)> onClickBuy;
};

class UiGuildShopPackage final : public UiShopPackage_Cube
{
public:
    void OnPurchase() override;
};

class Popup_GuildShop final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildShop>& type);

private:
    void UpdateUi(const GuildInfo& guild) override;
    void OnClick_Buy(int idx);
    Task<> Buy(int idx);

    Ref<UiTimeFlow> uiTimeFlow;
    std::vector<Ref<UiGuildShopElement>> listElements;
    std::vector<Ref<UiGuildShopPackage>> listPackages;
    std::vector<GuildShopProduct> todayProducts;
    DateTime drawn; // the time for which todayProducts were drawn
};
