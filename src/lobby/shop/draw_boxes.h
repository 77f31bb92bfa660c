// The two boxes that are drawn from, on the shop's tab of that name. Each gets better with the number of draws.
#pragma once

#include "core/shop/prices.h"
#include "engine/time/task.h"
#include "lobby/shop/page_shop.h"

// Shows one offer to draw. The boxes read `count` back when the player clicks, so the number on
// offer and the number asked for come from the same field.
class UiBoxPurchaseBtn final : public Component
{
public:
    int count = 1; // draws

    static void Describe(TypeBuilder<UiBoxPurchaseBtn>& type);

    void SetUi(ShopID shopID, RewardType costType, int newCount);
    void SetKey(RewardType costType, int64_t keys); // each opens one

private:
    Ref<Label> tCost, tCount;
    Ref<Image> costIcon;
};

// Common part of both boxes. A subclass names its key, currency, ad and request through the
// constructor and the pure virtual methods, and its click handlers go through DrawOf to Open.
class UiShopBox : public Component
{
public:
    static void Describe(TypeBuilder<UiShopBox>& type);

    virtual void UpdateUi();
    virtual void OnClick_Per() = 0;

protected:
    // One request to draw, complete with what it costs. As it stands by default it is a single
    // draw at price 0 without an ad.
    struct Draw
    {
        RewardType costType{};
        int count = 1;
        int64_t price = 0;
        bool isAd = false;
    };

    explicit UiShopBox(RewardType keys) : keyType(keys) {}

    virtual RewardType CostType() const = 0;
    virtual TimerType AdTimer() const = 0;
    virtual AdType Ad() const = 0;
    // Takes the draw by value: a coroutine keeps its own copy of a value, while a reference could
    // outlive the caller's draw once the task is suspended.
    virtual Task<ApiCallBack> Ask(Draw draw) const = 0;

    int GetLevel() const; // from 0
    int Drawn() const;
    int LeftToNextLevel() const;        // draws; 0 on the highest
    Draw DrawOf(int purchaseCnt) const; // 0: all keys at once or, without keys, a single draw
    void Open(const Draw& draw);        // if the player can pay

    ShopID shopID{};

private:
    Task<> OpenForAd();
    Task<> Send(Draw draw);

    RewardType keyType;
    Ref<UiBoxPurchaseBtn> _btn_1;
    Ref<UiShopAd> _uiShopAd;
    Ref<Label> tLv, tExp;
    Ref<Image> expGauge;
};

class UiShopBoxItem final : public UiShopBox
{
public:
    static void Describe(TypeBuilder<UiShopBoxItem>& type);

    UiShopBoxItem() : UiShopBox(RewardType::ItemKeyA) {}

    void UpdateUi() override;
    void OnClick_Open_1() { OpenBox(0); }
    void OnClick_Open_10() { OpenBox(_btn_10->count); }
    void OnClick_Open_Max() { OpenBox(_btn_max->count); }
    void OnClick_Per() override;
    void OnClick_ItemList();

private:
    void OpenBox(int purchaseCnt);
    RewardType CostType() const override;
    TimerType AdTimer() const override { return TimerType::ItemBox_AD; }
    AdType Ad() const override { return AdType::ItemBox; }
    Task<ApiCallBack> Ask(Draw draw) const override;

    Ref<UiBoxPurchaseBtn> _btn_10, _btn_max;
    Ref<Label> tCeil_Elite, tCeil_Mystery; // how soon a good one is certain
};

class UiShopBoxHeroUnit final : public UiShopBox
{
public:
    static void Describe(TypeBuilder<UiShopBoxHeroUnit>& type);

    UiShopBoxHeroUnit() : UiShopBox(RewardType::HeroUnitKeyA) {}

    void UpdateUi() override;
    // Passes 0, not 1, so that keys go first: with 12 keys this is 12 draws, without any it is
    // one.
    void OnClick_Open_1() { Open(DrawOf(0)); }
    // The number comes from `_btn_5`, whatever the handler's name says.
    void OnClick_Open_10() { Open(DrawOf(_btn_5->count)); }
    void OnClick_Open_20() { Open(DrawOf(_btn_20->count)); }
    void OnClick_Per() override;

private:
    RewardType CostType() const override { return RewardType::Dia; }
    TimerType AdTimer() const override { return TimerType::HeroUnitBox_AD; }
    AdType Ad() const override { return AdType::TowerBox; }
    Task<ApiCallBack> Ask(Draw draw) const override;

    Ref<UiBoxPurchaseBtn> _btn_5, _btn_20;
    Ref<Label> tCeil_Legend;
};

// GoSort falls back to the tab whose Sub() is Box, so this one has to be among the page's
// `listSubs`.
class UiShopSub_Box final : public UiShopSub
{
public:
    static void Describe(TypeBuilder<UiShopSub_Box>& type);

    ShopSub Sub() const override { return ShopSub::Box; }
    void UpdateUi() override;

private:
    Ref<UiShopBoxItem> uiShopBoxItem;
    Ref<UiShopBoxHeroUnit> uiShopBoxHeroUnit;
};
