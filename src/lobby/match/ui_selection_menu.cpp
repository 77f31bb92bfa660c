/*
 * Shows the offers of each phase on cards and turns a tap into one choice. SetUi fills the cards
 * from the local player's record and keeps the callback for that phase. A tap goes from the card
 * to OnSelected, which notes the index, locks every card and starts their animations; the callback
 * gets the phase and index only once a card reports AnimationEnd. The cards are reused from phase
 * to phase, and opening one unlocks it.
 */
#include "lobby/match/ui_selection_menu.h"

#include "core/assets/atlas_loader.h"
#include "engine/templates/type_builder.h"
#include "rules/items/item_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"
#include "session/match/match_making.h"

const AtStart uiSelectionMenu{[] { Types::Add<UiPvPSelect, UiSelectionMenu>(); }};

namespace {

std::string Explain(ItemType item)
{
    // Items with an explanation of their own show it; the others fall back to name and attack.
    const std::string special = ItemHelper::GetExplain(item, ItemGrade::Normal, 0);
    if (!special.empty())
        return special;
    const float attack = ItemHelper::GetMainWeaponAtk(item, ItemGrade::Normal, 1, 0); // plain ones only strike
    return ItemHelper::GetName(item, ItemGrade::Normal) + "\n" + Format(Lan::Get("Str_Atk_Value"), attack);
}

} // namespace

// ---- A card

void UiPvPSelect::Describe(TypeBuilder<UiPvPSelect>& type)
{
    FIELDS(type, tExplain, icon, unitPreview, animator);
    OPERATIONS(type, OnClick_Element, AnimationEnd);
}

void UiPvPSelect::SetUi(UnitType unit)
{
    Open(true, UnitHelper::GetUnitExplain(unit));
    Unit_On_Preview* model = unitPreview->SetUnit(unit);
    if (model && UnitHelper::GetUnitSort(unit) == UnitSort::Unit) // heroes have no weapon yet
        model->PlayRandomAnimation();
}

void UiPvPSelect::SetUi(ItemType item)
{
    Open(false, Explain(item));
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(item));
}

// Must come before the first tap, since both functions are called without a test for being empty.
// UiSelectionMenu::OnCreated sees to it.
void UiPvPSelect::SetUi(std::function<void()> clicked, std::function<void()> ended)
{
    onClicked = std::move(clicked);
    onAnimationEnd = std::move(ended);
}

void UiPvPSelect::Open(bool showsUnit, const std::string& explanation)
{
    unitPreview->object->SetActive(showsUnit);
    icon->object->SetActive(!showsUnit);
    tExplain->text = explanation;
    isSelected = false;
    animator->Play("Open");
}

void UiPvPSelect::SetSelect(bool selected)
{
    // Set for the card not chosen as well, because the flag means that taps are locked; the
    // argument picks only the animation.
    isSelected = true;
    animator->Play(selected ? "Select" : "NotSelected");
}

void UiPvPSelect::OnClick_Element()
{
    if (!isSelected)
        onClicked();
}

// ---- Both

void UiSelectionMenu::Describe(TypeBuilder<UiSelectionMenu>& type)
{
    FIELDS(type, l_pvpSelects, oWaiting);
}

void UiSelectionMenu::OnCreated()
{
    // Each lambda keeps its own idx, but phase and onClicked are read when it runs, so wiring the
    // cards once serves all phases.
    for (int idx = 0; idx < std::ssize(l_pvpSelects); ++idx)
        l_pvpSelects[idx]->SetUi([this, idx] { OnSelected(idx); }, [this, idx] { onClicked(phase, idx); });
}

void UiSelectionMenu::SetUi(PickPhase newPhase, Picked callBack)
{
    phase = newPhase;
    onClicked = std::move(callBack);
    selected.reset();
    oWaiting->SetActive(phase == PickPhase::Max);
    const FusionPlayerInfo& mine = *FusionManager::GetPlayerInfo(MatchMaking::GetLocalPlayer().PlayerId);
    for (int idx = 0; idx < std::ssize(l_pvpSelects); ++idx) {
        UiPvPSelect& card = *l_pvpSelects[idx];
        card.object->SetActive(phase != PickPhase::Max);
        // The order of the tests relies on PickPhase running from Hero through the towers to the
        // items and Max. The tower test can use <= because Hero is already handled, and what
        // remains below Max is Item_1, which reads i, or the later item phase, which reads i2. At
        // Max the cards are hidden and not filled.
        if (phase == PickPhase::Hero)
            card.SetUi(mine.h.at(idx).t);
        else if (phase <= PickPhase::Tower_6)
            card.SetUi(mine.GetTower(phase, idx).t);
        else if (phase < PickPhase::Max)
            card.SetUi((phase == PickPhase::Item_1 ? mine.i : mine.i2).at(idx));
    }
}

void UiSelectionMenu::OnSelected(int idx)
{
    // Noted before the animation, so Selected() knows of the tap while the callback is still to
    // come. A tap on card 1 plays NotSelected on card 0 and Select on card 1.
    selected = idx;
    for (int other = 0; other < std::ssize(l_pvpSelects); ++other)
        l_pvpSelects[other]->SetSelect(other == idx);
}
