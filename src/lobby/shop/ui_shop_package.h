// UiShopPackage: the card of a product for real money (templates/lobby/ShopCard.xml). Cards stand on the shop's tabs
// with their product in the layout, or are made for an offer from the template that the shop's table names.
#pragma once

#include "core/shop/prices.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "engine/widgets/parts.h"
#include "rules/maps/map_types.h"

class UiShopPackage : public Component
{
public:
    ShopID shopID{};

    static void Describe(TypeBuilder<UiShopPackage>& type);

    ShopID StandsFor() const { return shopID; }
    virtual bool IsAbleToPurchase() const { return true; }
    virtual void OnClick_Purchase() { Buy(); }
    virtual void OnPurchase() {} // after a successful purchase
    virtual void SetUi(ShopID newShopID, int newEtc);
    virtual void SetPrice();
    virtual void SetName();
    virtual bool IsComplete() const { return false; } // sold out

    void SetUi() { SetUi(shopID, 0); } // shows the product that the layout has set
    void SetEtc(bool isShown) { Show(oEtc, isShown); }
    int GetPackType() const { return Column("Pack_Type"); }

protected:
    int Column(const char* name) const; // of the product's row
    const std::vector<Reward>& Rewards() const { return listRewards; }

    int etc = 0; // the unit, hero or map that the product is for
    Ref<Label> tName;

private:
    Task<> Buy();
    void ShowOfferTime();

    std::vector<Reward> listRewards;
    Ref<UiPrice> price;
    Ref<UiTimeFlow> uiTimeFlow; // of an offer for some hours
    Ref<Image> edge;
    Ref<Label> tExplain; // what the product does beside its goods
    Ref<Object> oEtc;
    std::vector<Ref<UiRewardElement>> _listElements;
};

// A product with a daily limit.
class UiShopPackage_Cube : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiShopPackage_Cube>& type);

    bool IsAbleToPurchase() const override { return !IsComplete(); }
    bool IsComplete() const override { return GetLeft() < 1; }
    void SetUi(ShopID newShopID, int newEtc) override;

private:
    int GetLeft() const; // how many more can be bought today

    Ref<Label> tLeftCnt;
    Ref<Object> oComplete, oBuyCount;
};

// Boxes, whose chances can be looked up.
class UiShopPackage_Kelmir : public UiShopPackage_Cube
{
public:
    static void Describe(TypeBuilder<UiShopPackage_Kelmir>& type);

    void OnPurchase() override;
    virtual void OnClick_Per();
};

class UiShopPackage_Item final : public UiShopPackage_Kelmir
{
public:
    void OnClick_Per() override;
};

// ---- Sold once, then gone from the shop

class UiShopDisplayPackage final : public UiShopPackage // gone even while it waits in the mailbox
{
public:
    void OnFirstFrame() override { UiShopPackage::SetUi(); }
    void OnEnabled() override;
    void OnPurchase() override;
};

// ---- Sold again when it has run out

class UiShopAutoPack final : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiShopAutoPack>& type);

    bool IsAbleToPurchase() const override { return !oActivated->ActiveSelf(); }
    void OnFirstFrame() override { UiShopPackage::SetUi(); }
    void UpdateUi(DateTime serverTime);

private:
    Ref<Label> tDurationLeft;
    Ref<UiTimeFlow> countdown;
    Ref<Object> oActivated;
};

class UiShopRandomSkin final : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiShopRandomSkin>& type);

    static std::vector<int> GetAvailableRandomSkins();

    bool IsAbleToPurchase() const override { return !oActivated->ActiveSelf(); }
    void OnFirstFrame() override { UiShopPackage::SetUi(); }
    void UpdateUi();
    void OnClick_List(); // what may come

private:
    Ref<Object> oActivated; // shown when no skin is left
};

// ---- Offers

class UiShopPack_Hero : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiShopPack_Hero>& type);

    void SetUi(ShopID newShopID, int newEtc) override;
    void SetName() override;
    void OnPurchase() override { object->SetActive(false); }

protected:
    virtual SpriteRef GetIcon() const;

private:
    Ref<Image> icon;
};

class UiShopPack_NewHero final : public UiShopPack_Hero // its card stays, marked as bought
{
public:
    void OnPurchase() override { SetEtc(true); }
};

class UiShopPack_Unit final : public UiShopPack_Hero
{
public:
protected:
    SpriteRef GetIcon() const override;
};

class UiShopPack_Map final : public UiShopPackage
{
public:
    static void Describe(TypeBuilder<UiShopPack_Map>& type);

    static std::string_view GetBgName(MapType map); // "" for modes without a picture

    void SetUi(ShopID newShopID, int newEtc) override;
    void SetName() override;

private:
    MapType GetMap() const;

    Ref<Object> trMask; // the pictures, each named after its mode's
};
