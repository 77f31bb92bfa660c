// Popup_ItemInfo: one owned piece of equipment. Here it is worn, locked, given away and upgraded.
//
// Levels belong to the slot and not to the piece: all pieces of a slot share its level, each up to its own grade's
// highest. Main weapons of the highest grade go on from there: they awaken (awakening_panel.h).
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "lobby/items/awakening_panel.h"
#include "lobby/units/level_up_effect.h"

class Popup_ItemInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_ItemInfo>& type);

    void SetUi(const ItemData::Item& newItem);
    const ItemData::Item& GetItem() const { return item; }
    void ShowExample() override;
    void HideUI() override;
    void CloseByBackKey() override;
    void OnCreated() override;

    void OnClick_Equip();
    void OnClick_Lock();
    void OnClick_Sell();
    void OnClick_Upgrade() { Upgrade(1); }
    void OnClick_Upgrade5x() { Upgrade(MaxAffordable()); }
    void OnClick_RollBack(); // gives back what the slot's levels have cost, for a fee
    void OnClick_Awaken();
    void OnClick_Reroll_9();  // the player chooses between old and new abilities
    void OnClick_Reroll_10(); // new abilities replace the old ones at once

private:
    void ShowUpgrade();
    void ShowAbilities();
    int MaxAffordable() const; // levels that gold, scrolls and the grade allow
    bool CanPayLevels(int levels) const;
    void Refresh(); // with the piece as the save has it now
    Task<> LevelUp(int levels);
    void Upgrade(int levels);
    Task<> RollBack();
    Task<> Lock(bool isLocked);
    Task<> Sell();

    ItemData::Item item;
    Ref<Image> icon, grade, scrollIcon, scrollIcon5x;
    Ref<Label> tName, tLv, tGrade, tSort, tMainOption, tSubOption;
    Ref<Label> tUpgradeCost, tScrollCost, tUpgrade5xCost, tUpgrade5xScrollCost, tUpgrade5xText, tAwaken;
    Ref<Object> oEquip, btEquip, btUnEquip, btSell, btUpgrade, btUpgrade5x, btAwaken, oMaxLv, oReroll_9, oReroll_10;
    Ref<OnOff> oLock;
    Ref<LevelUpEffect> oLvUpEf;
    std::vector<Ref<UiSimple>> listAbilities;
    std::vector<Ref<Image>> l_life; // lives that the item adds to the hero
    Ref<AwakeningPanel> awakening;
};
