// The daily shop: nine products drawn by the service each day; two more draws for an ad. The last slots are unlocked by
// a purchase.
#pragma once

#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "lobby/shop/page_shop.h"
#include "rules/save/cost_data.h"

class UiDailyShopElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiDailyShopElement>& type);

    void SetUi(const CostData::DailyShop::Product& product, int newIdx, std::function<void(int)> newOnClickBuy);
    void OnClick_Buy();
    void OnClick_AD();
    void OnClick_UnLock();

private:
    Ref<UiRewardElement> _uiRewardElement;
    Ref<Label> tPrice, tInAppPrice;
    Ref<Image> priceIcon;
    Ref<Object> oPrice, oAD, oLock, oComplete, oBtnUnLock;
    int idx = 0;
    std::function<void(int)> onClickBuy;
};

class UiShopSub_DailyShop final : public UiShopSub
{
public:
    static void Describe(TypeBuilder<UiShopSub_DailyShop>& type);

    ShopSub Sub() const override { return ShopSub::DailyShop; }
    void UpdateUi() override;
    void OnClick_Reset();

private:
    void Buy(int idx);
    Task<> Watch(AdType ad, std::function<void()> earned);
    Task<> ResetDailyShop(bool ads);

    std::vector<Ref<UiDailyShopElement>> listElements;
    Ref<UiTimeFlow> _uiTimeFlow; // to the next day's products
    Ref<Label> tAdCount;
    bool isAsking = false;
};
