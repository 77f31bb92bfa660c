// Ability_Union: heroes who help from afar. Each open slot takes one of those who are strong enough; he gives a bonus
// of his own in every battle. The choice belongs to the equipment preset.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "rules/units/unit_types.h"

// A hero as the union sees him.
class UiUnionCandidateElement : public Component
{
public:
    static void Describe(TypeBuilder<UiUnionCandidateElement>& type);

    void SetUi(UnitType hero, std::function<void()> action);
    UnitType Hero() const { return cardUnit; }

    void OnClick_Hero();
    void OnClick_Info();

protected:
    UnitType cardUnit{};
    std::function<void()> onClicked;
    Ref<Image> heroIcon, unionGrade;
    Ref<Object> oLock, oEquip;
    Ref<Label> tPowerLv;
};

class UiUnionEquippedElement final : public UiUnionCandidateElement
{
public:
    static void Describe(TypeBuilder<UiUnionEquippedElement>& type);

    void SetSlot(int idx, UnitType hero); // None: empty

    void OnClick_Plus();

private:
    int equipIdx = 0;
    Ref<Object> oHero, oPlus, oClosed;
    Ref<Label> tCondition, tName, tExplanation;
};

class Ability_Union final : public Component
{
public:
    static void Describe(TypeBuilder<Ability_Union>& type);

    void Show(); // and counts as seen

    void OnEnabled() override;

    void OnClick_Tip();

private:
    void SetUi();

    std::vector<Ref<UiUnionEquippedElement>> slots;
    Ref<Label> tGlobalDmgPer;
};

// Chooses the hero for a slot.
class Popup_Union final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Union>& type);

    void SetUi(int newIdx);
    void OnCreated() override { listElements = {uiElement}; }
    void ShowExample() override { SetUi(0); }

private:
    void Choose(UnitType hero);

    int equipIdx = 0;
    Ref<UiUnionCandidateElement> uiElement;
    std::vector<Ref<UiUnionCandidateElement>> listElements;
};

// What a hero gives at each grade.
class Popup_UnionHeroInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_UnionHeroInfo>& type);

    void SetUi(UnitType hero);
    void ShowExample() override;

    void OnClick_ShowOtherGrade();

private:
    void ShowGrade(int newGrade);

    UnitType cardUnit{};
    int g_origin = 0, g = 0; // his own, and the one on show
    Ref<Image> heroIcon, unionGrade;
    Ref<Label> tName, tExplanation;
};
