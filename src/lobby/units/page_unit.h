// Page_Unit: the player's mercenaries: the deck that he takes into battle, what can be made of it there, and his whole
// collection. The deck is a part of his equipment preset on this device; the next battle start sends it.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "lobby/frame/lobby_page.h"
#include "rules/save/unit_data.h"
#include "rules/units/unit_types.h"

// A unit of the collection.
class UiUnitElement final : public Component
{
public:
    UnitType t{};

    static void Describe(TypeBuilder<UiUnitElement>& type);

    void SetUi(UnitType newType, std::function<void(UnitType)> clicked);
    void SetData(const UnitData::Unit* data, bool isInDeck); // null: not owned
    bool IsTicker() const { return oNew->ActiveSelf(); }

    void OnClick_Unit();

private:
    Ref<Image> icon, grade, barExp;
    Ref<Label> tLv, tExp;
    Ref<Object> oEquip, oLock, oNew, oLvUp;
    std::function<void(UnitType)> onClickUnit;
};

// Asks for the place of a unit in the deck, and closes with the choice.
class Popup_EquipUnit final : public UIPopUp
{
public:
    void OnEnabled() override;
};

class Page_Unit final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Unit>& type);

    static void CheckTicker();
    // For tutorials, which point at these.
    UiUnitElement* GetTickerActiveElement() const; // the first new unit, or null
    UiSimple* GetEquipedElement(int idx) const { return l_equipedUnits.at(static_cast<size_t>(idx)).Get(); }

    void OnCreated() override;
    void ShowPage(int newSort, float scrollPosition) override;
    void UpdateUi() override;
    void HidePage() override;

    void OnClick_Unit(UnitType t);
    void OnClick_Equipped(UnitType t); // in the deck; None is an empty place
    void OnClick_Equip(UnitType t);    // asks for its place in the deck
    void OnClick_Synergy();

private:
    void UpdateDeck();
    void ShowMerges(const std::vector<UnitType>& reach);
    void ShowSynergies(const std::vector<UnitType>& reach);
    void UpdateMergeUnits(); // puts each unit into its section
    void Choose(bool isChoosing);
    void ShowArrows();

    Ref<UiUnitElement> uiElement;
    std::vector<Ref<UiUnitElement>> listElements;
    std::vector<Ref<Object>> sections; // of the listed grades
    Ref<Object> trMergeUnits, oMergeUnits;
    std::vector<Ref<UiSimple>> l_equipedUnits, l_synergies, l_mergeUnits;
    Ref<Object> merges; // what the deck can make
    Ref<Object> deck;   // lies above the prompt while a place is chosen
    bool isChoosing = false;
    UnitType now{}; // the unit that waits for a place
};
