// Packages that are sold during an event, and gifts for what the player has counted up.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/prices.h"
#include "lobby/quests/ui_score_reward_element.h"
#include "lobby/shop/ui_shop_package.h"
#include "rules/quests/event_gifts.h"
#include "rules/quests/quest_helper.h"
#include "rules/shop/shop_rules.h"
#include "session/api/api.h"

// A package that can be bought a few times, or one that is given for an ad, with its AdButton.
class UiEventShopElement final : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiEventShopElement>& type);

    void SetUi(ShopID newShopID, int newEtc) override;
    void SetAD(ShopID newShopID, TimerType timerType, std::function<void()> watch);
    void OnClick_Purchase() override;
    bool IsComplete() const override { return oComplete && oComplete->ActiveSelf(); }

private:
    Ref<Object> oComplete;
    Ref<UiShopAd> uiShopAd;
    Ref<Label> tLeftCnt, tValue;
    Ref<Image> bg_value;
};

// A row of gifts, each for a count that the player has reached.
class UiEventGifts final : public Component
{
public:
    using Gifts = std::array<EventGift, 4>;
    struct Counter // of the save
    {
        const Gifts& gifts;
        EtcType firstClaimed; // the first gift's mark in the save; the others follow
        int64_t count;

        bool IsClaimed(size_t gift) const;
        bool IsGetAble(size_t gift) const { return count >= gifts.at(gift).need && !IsClaimed(gift); }
        bool IsAnyGetAble() const;
    };

    static void Describe(TypeBuilder<UiEventGifts>& type) { FIELDS(type, listRewardElements); }

    void SetUi(const Counter& counter, std::function<void(int gift)> claim);

private:
    std::vector<Ref<UiScoreRewardElement>> listRewardElements;
};

class EventShop : public UIPopUp
{
public:
    static void Describe(TypeBuilder<EventShop>& type);

    void OnShown() override { UpdateUi(); }
    void OnEnabled() override;
    void OnDisabled() override { days.Stop(); }

protected:
    struct Constants
    {
        ShopRules::PackageType packages;
        ShopID forAd;
        TimerType timer;
        DateTime end;
    };
    virtual Constants Own() const = 0;
    virtual void UpdateUi();
    Task<> Claim(Task<ApiCallBack> action);

private:
    Task<> GetADReward();

    Ref<UiEventShopElement> uiElement_AD;
    std::vector<Ref<UiEventShopElement>> listElements;
    Ref<Label> tLeftTime;
    Subscription days;
};

class Popup_EventShop final : public EventShop
{
    Constants Own() const override;
};

class Popup_EventShop2 final : public EventShop // all about robots
{
public:
    static void Describe(TypeBuilder<Popup_EventShop2>& type);
    static void CheckTicker(DateTime serverTime);

private:
    Constants Own() const override;
    void UpdateUi() override;

    Ref<UiEventGifts> gifts;
};

class Popup_EventApology final : public UIPopUp // for the apples that were found in battles
{
public:
    static void Describe(TypeBuilder<Popup_EventApology>& type);
    static void CheckTicker(DateTime serverTime);

    void OnShown() override { UpdateUi(); }

private:
    void UpdateUi();
    void OnClick_GetReward(int gift);
    Task<> Claim(int gift, std::vector<Reward> chosen);

    Ref<UiEventGifts> gifts;
    Ref<Label> tCount, tLeftTime;
};
