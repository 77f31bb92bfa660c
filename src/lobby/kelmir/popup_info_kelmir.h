// Popup_InfoKelmir: one owned Kelmir part. Here it is put into its place, locked, given away and improved.
//
// A part has two levels: enhancements, paid in gold up to a number by its grade, bring points of extra abilities; its
// own level, raised with growth stones up to the account's, multiplies the main stat.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "rules/save/kelmir_data.h"

class Popup_InfoKelmir final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_InfoKelmir>& type);

    static bool HasFreePlace(KelmirSort sort); // in the current preset

    void SetUi(const KelmirData::Kelmir& part);
    int64_t Id() const { return kelmir.id; } // of the part
    void ShowExample() override;

    void OnClick_Equip();
    void OnClick_Lock();
    void OnClick_Sell();
    void OnClick_Upgrade();
    void OnClick_LvAccountUp();
    void OnClick_Reroll_9();  // the player chooses between old and new abilities
    void OnClick_Reroll_10(); // new abilities replace the old ones at once

private:
    void ShowAbilities();
    void ShowCosts();
    void Refresh(); // with the part as the save has it now
    void Celebrate();
    KelmirSort Sort() const;
    int LevelsLeft() const; // until the part has the account's level

    Task<> Upgrade();
    Task<> LvAccountUp(int up);
    Task<> Lock(bool isLocked);
    Task<> Sell();

    KelmirData::Kelmir kelmir;
    Ref<Image> icon, grade;
    Ref<Label> tName, tLv, tGrade, tMainOption, tSubOption, tUpgradeCost, tUpgradeLeftCount, tAccountLvUpCost;
    Ref<Object> oEquip, btn_Equip, btn_UnEquip, oUpgradeLock, oBtnAccountLvUp, oLevelLock, oReroll_9, oReroll_10,
        oLvUpEf;
    Ref<OnOff> oLock;
    std::vector<Ref<UiSimple>> listAbilities;
};
