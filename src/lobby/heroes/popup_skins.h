// The heroes' skins. Owning one gives a stat, wearing it two more; which one a hero wears stands in the equipment
// preset of this device.
#pragma once

#include "core/shop/shop_popups.h"
#include "core/widgets/ui_parts.h"
#include "rules/units/unit_types.h"

class Popup_SkinList final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_SkinList>& type);

    void SetUi(UnitType heroType); // this hero's skins come first

    void OnShown() override; // for the hero of the preset

private:
    void OnClick_Skin(int skinID);

    std::vector<Ref<UiSimple>> listElements;
    Ref<Object> oEmpty, oSelected, oOthers, trSelected, trOthers;
};

class Popup_SkinInfo final : public RewardPopup
{
public:
    static void Describe(TypeBuilder<Popup_SkinInfo>& type);

    void SetUi(int newSkinID);
    void SetReward(const Reward& skin) override; // without the button to wear it
    void SetBtnEquip(bool isEquip) { oBtnEquip->SetActive(isEquip); }
    void ShowExample() override;

    void OnClick_Equip();

private:
    Ref<Image> skinImage, heroIcon;
    Ref<Label> tAbility_1, tAbility_2, tAbility_3, tEquip;
    Ref<Object> oBtnEquip;
    int skinID = 0;
    UnitType heroType{};
};
