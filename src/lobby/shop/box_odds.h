// The chances of the key boxes, level by level.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "rules/shop/shop_id.h"

// Holds the box and the level on show and steps through the levels. SetUi is the one way to change
// them: it sets shopID, lv and maxLv before it calls ShowOdds, so the popups can rely on them
// there. The buttons go through SetUi too, which redraws the rows.
class BoxOddsPopup : public UIPopUp
{
public:
    static void Describe(TypeBuilder<BoxOddsPopup>& type);

    void SetUi(ShopID newShopID, int newLv); // the level from 0
    void OnClick_Next() { SetUi(shopID, (lv + 1) % maxLv); }
    // Adding maxLv first keeps the number from going below zero: with 10 levels, level 0 goes to
    // (0 + 10 - 1) % 10 = 9.
    void OnClick_Prev() { SetUi(shopID, (lv + maxLv - 1) % maxLv); }

protected:
    virtual void ShowOdds() = 0;

    ShopID shopID{};
    int lv = 0;

private:
    Ref<Label> tLv;
    int maxLv = 1;
};

class Popup_BoxItemPer final : public BoxOddsPopup // by grade
{
public:
    static void Describe(TypeBuilder<Popup_BoxItemPer>& type);
    void ShowExample() override { SetUi(ShopID::Box_Item, 4); }

private:
    void ShowOdds() override;

    std::vector<Ref<Label>> listElements;
};

class Popup_BoxHeroUnitPer final : public BoxOddsPopup // of each mercenary and hero
{
public:
    static void Describe(TypeBuilder<Popup_BoxHeroUnitPer>& type);
    void ShowExample() override { SetUi(ShopID::Box_HeroUnit, 4); }

private:
    void ShowOdds() override;

    std::vector<Ref<UiSimple>> listSimples;
};
