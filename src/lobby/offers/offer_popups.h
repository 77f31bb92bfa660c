// Popups that sell what isn't always for sale, and the gifts for a first purchase.
#pragma once

#include "core/shop/shop_popups.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "lobby/shop/ui_shop_package.h"

struct ApiCallBack;

// All offers that run for some hours.
class Popup_HotDeal final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_HotDeal>& type);

    void OnShown() override { UpdateUi(); }
    void OnEnabled() override;
    void ShowExample() override;

private:
    void UpdateUi(); // closes the popup when no offer is left
    UiShopPackage* FreeCard(ShopID shopID);

    Ref<RectTransform> panel;
    Ref<Object> trPackage;
    std::vector<Ref<UiShopPackage>> listPackages; // reused at the next showing
};

// One product, as it is offered for the first time.
class Popup_NewPackage final : public ProductPopup
{
public:
    static void Describe(TypeBuilder<Popup_NewPackage>& type);

    void SetUi(ShopID newShopID, int etc) override;
    void OnEnabled() override;
    void OnHidden() override;
    void ShowExample() override { SetUi(ShopID::Hero_Legend_First, 101); }

private:
    void InAppCallBack(const ApiCallBack& answer);
    void FlyToButton() const; // where the offer can be found from now on

    Ref<Object> trPack;
    Ref<Object> uiShopPackage;
    ShopID shopID{};
};

// Thanks for a first purchase: a gift on each of three days.
class Popup_FirstBuy final : public UIPopUp
{
public:
    static constexpr int kGifts = 3;

    static void Describe(TypeBuilder<Popup_FirstBuy>& type);
    static void CheckTicker(DateTime serverTime);

    void OnCreated() override;
    void OnShown() override { UpdateUi(); }
    void OnClick_Reward(int idx);
    void OnClick_ToShop();

private:
    void UpdateUi();
    Task<> Claim();

    Ref<RectTransform> panel, rows;
    std::vector<Ref<UiRewardElement>> listElements;
    std::vector<Ref<Object>> listGetBtns;
    std::vector<Ref<Label>> l_tDay;
    Ref<UiTimeFlow> uiTimeFlow;
    Ref<Object> oBtnShop;
};

// Fills with the monsters that fall in battles; its diamonds are sold when it is full.
class Popup_PiggyBank final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_PiggyBank>& type);
    static void CheckTicker(DateTime serverTime);

    void OnShown() override { SetUi(); }
    void OnFrame() override;
    void OnClick_Purchase();

private:
    void SetUi();
    void ShowNext(); // closes after the last one
    void ShowLeftTime();
    Task<> Buy();

    int stage = 0; // the one shown; the save's moves on when a sale ends
    Ref<Image> gauge, icon;
    Ref<Label> tCurrent, tDia, tPrice, tLeftTime;
    Ref<Object> oInComplete, oEf;
    ShopID shopID{};
};
