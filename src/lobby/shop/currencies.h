// The shop's last tab: diamonds, tickets and growth stones, and what is bought once.
#pragma once

#include "core/shop/prices.h"
#include "engine/time/task.h"
#include "engine/widgets/parts.h"
#include "lobby/shop/page_shop.h"
#include "lobby/shop/ui_shop_package.h"

class UiShopElement final : public Component // a small card that sells an amount of one currency
{
public:
    ShopID _shopID{};

    static void Describe(TypeBuilder<UiShopElement>& type);

    void SetUi(ShopID shopID, std::function<void()> newOnClicked);
    void UpdateAD(TimerType timerType, DateTime serverTime); // for a card that is given for an ad
    void ShowEtc(bool isShown) { Show(oEtc, isShown); }
    void OnClick_Purchase() { onClicked(); }
    void OnClick_Element(); // explains the currency

private:
    Ref<Label> tCount;
    Ref<Image> icon;
    Ref<UiPrice> price;
    Ref<Object> oEtc;
    Ref<UiShopAd> _uiShopAd;
    std::function<void()> onClicked;
};

// A row of such cards: the first is given for an ad, the others are sold.
class UiShopCost : public Component
{
public:
    static void Describe(TypeBuilder<UiShopCost>& type);

    void OnCreated() override;
    virtual void UpdateUi();

protected:
    struct Ad
    {
        ShopID shop{};
        TimerType timer{};
        AdType type{};
    };
    virtual Ad GetAd() const = 0;
    virtual Task<> Buy(ShopID shopID); // for diamonds

    std::vector<Ref<UiShopElement>> listElements;

private:
    Task<> GetADReward();

    Ref<UiShopElement> forAd;
};

class UiShopCost_Dia final : public UiShopCost // for real money, twice as many at the first time
{
public:
    Ad GetAd() const override { return {ShopID::Shop_Dia_AD, TimerType::AD_Dia, AdType::Dia}; }

    void UpdateUi() override;

private:
    Task<> Buy(ShopID shopID) override;
};

class UiShopCost_Ticket final : public UiShopCost
{
public:
    Ad GetAd() const override { return {ShopID::Shop_Ticket_AD, TimerType::AD_Ticket, AdType::Ticket}; }
};

class UiShopCost_Meat final : public UiShopCost
{
public:
    Ad GetAd() const override { return {ShopID::Shop_Account_LvUp, TimerType::AD_Account_LvUp, AdType::Meat}; }
};

class UiShopSub_Etc final : public UiShopSub
{
public:
    static void Describe(TypeBuilder<UiShopSub_Etc>& type);

    ShopSub Sub() const override { return ShopSub::Etc; }
    void UpdateUi() override;

private:
    Ref<UiShopDisplayPackage> _uiShopBlockAD, _uiStarterPack, _uiShopAddSpeed;
    Ref<UiShopCost_Dia> _uiShopCostDia;
    Ref<UiShopCost_Ticket> _uiShopCostTicket;
    Ref<UiShopCost_Meat> _uiShopCostMeat;
    Ref<UiShopAutoPack> _uiShopAutoPack;
    Ref<UiShopRandomSkin> _uiShopRandSkin;
    Ref<Object> specials; // the title above the last four
};

class UiShopSub_Package final : public UiShopSub // products with a daily limit
{
public:
    static void Describe(TypeBuilder<UiShopSub_Package>& type);

    ShopSub Sub() const override { return ShopSub::Pack; }
    void UpdateUi() override;

private:
    std::vector<Ref<UiShopPackage_Kelmir>> listKelmir;
    std::vector<Ref<UiShopPackage_Item>> listItem;
    std::vector<Ref<UiShopPackage_Cube>> listItemCube, listKelmirCube;
    Ref<Label> tItemPer;
    std::vector<Ref<UiTimeFlow>> tDailyPackLeftTime;
};
