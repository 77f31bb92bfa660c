// Popup_MixNew: the recipes of the strong units: what they are made of, what of it the player holds, and the button
// that merges. What can be made, or nearly, comes first.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "hud/unit_preview.h"
#include "rules/units/unit_types.h"

class UiMixElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiMixElement>& type);

    void SetUi(UnitType newUnitType);
    void UpdateUi();
    void HideMixBtn();           // and the whole row when the player lacks the unit
    int GetPossessCount() const; // the higher, the further up the row stands
    // Why it is locked, "" when it isn't; shown unless the row above has `said` so.
    std::string ShowReason(std::string_view said);

    void OnClick_Mix();

private:
    UnitType unitType{};
    std::vector<Ref<UiSimple>> listNeeds;
    Ref<UiSimple> mixUnit;
    std::vector<Ref<UiSimple>> listSynergy;
    Ref<Object> oMixBtn, oLock, oReason;
    Ref<Label> tLockReason;
};

// Shows one recipe at a time, chosen from the legends that the player owns.
class Popup_Mix final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Mix>& type);

    void OnShown() override;

    void OnClick_Mix();

private:
    void Choose(UnitType type);

    Ref<UnitPreview> mixUnit;
    Ref<Label> tName, tExplain, tHp, tAtt, tAspd, tSpeed;
    Ref<Object> oMixLock;
    std::vector<Ref<UiSimple>> listLists, listNeeds;
    UnitType chosen{}; // kept for the next time
};

class Popup_MixNew final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_MixNew>& type);

    void HideMixBtn(); // of all rows, until the popup is shown again

    void OnShown() override;
    void OnCreated() override;

private:
    Ref<UiMixElement> uiMixElement;
    std::vector<Ref<UiMixElement>> listMixElements;
};
