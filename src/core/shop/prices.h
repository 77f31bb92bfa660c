// What things cost and what the player has: the faces of buttons that buy, and his purse.
#pragma once

#include "core/widgets/ui_button.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "engine/widgets/image.h"
#include "rules/save/counter_types.h"
#include "rules/shop/reward_type.h"
#include "rules/shop/shop_id.h"

// Base of what shows something of the save, and follows it.
class ShowsSave : public Component
{
public:
    void OnEnabled() override;

protected:
    virtual void Refresh() = 0;
};

// A price in goods, in the store's money, or "free" (templates/ui/PriceButton.xml).
class UiPrice : public ShowsSave
{
public:
    static void Describe(TypeBuilder<UiPrice>& type);

    void SetPrice(RewardType newPriceType, int64_t newPrice); // 0 is free
    void SetProduct(ShopID shopID);                           // what the shop's table says

    static Color ColorOf(RewardType priceType, int64_t price); // another one while the player has too little
    static Color ColorOf(int64_t owned, int64_t price);

private:
    void Refresh() override;

    Ref<Image> icon;
    Ref<Label> tPrice;
    RewardType priceType{};
    int64_t price = 0;
    std::string money; // of the store
};

// A label that shows the store's price of one product.
class UiInAppPrice : public Component
{
public:
    static void Describe(TypeBuilder<UiInAppPrice>& type) { FIELDS(type, shopID); }

    void OnFirstFrame() override;

private:
    ShopID shopID{};
};

// The button of what is given for an ad, some times in a period (templates/ui/AdButton.xml).
class UiShopAd : public Component
{
public:
    static void Describe(TypeBuilder<UiShopAd>& type);

    void UpdateAD(TimerType timerType, DateTime serverTime, int max);
    void SetCallBack(std::function<void()> onClickAds) { onClickAD = std::move(onClickAds); }
    void OnClick_Ads();

private:
    Ref<Label> tAdCount, tAd;
    Ref<UiTimeFlow> _uiFlow;
    bool available = false;
    std::function<void()> onClickAD;
};

// How much of a currency the player has (templates/ui/Purse.xml). The number runs to a new amount.
class UiLobbyCost : public ShowsSave
{
public:
    static void Describe(TypeBuilder<UiLobbyCost>& type);

    void SetRewardType(RewardType newType);
    RewardType GetRewardType() const { return rewardType; }
    void SetText(std::string newText);

    void OnCreated() override { SetRewardType(rewardType); }
    void OnEnabled() override;

private:
    void Refresh() override;

    Ref<Label> text;
    Ref<Image> icon;
    RewardType rewardType{};
    int64_t shown = 0;
    Tween running;
};
