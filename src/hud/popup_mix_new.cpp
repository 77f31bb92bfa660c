/*
 * Shows the merge recipes in two popups and starts the merges. One has a row for each Legend and
 * Mystic unit: the rows are filled once at creation, then updated, sorted and given their lock
 * reasons at each showing. That order matters, because the score and the reason are read back from
 * the lock and button objects that UpdateUi has just switched. The other popup shows one Legend of
 * the loadout at a time and remembers the choice. Both ask UnitManager again at the tap, since the
 * cards may have changed after the drawing.
 */
#include "hud/popup_mix_new.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "engine/text/legible.h"
#include "hud/popup_synergy.h"
#include "hud/popup_unit_info.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart popupMixNew{[] { Types::Add<Popup_Mix, Popup_MixNew, UiMixElement>(); }};

namespace {

constexpr UnitGrade kStrong[] = {UnitGrade::Legend, UnitGrade::Mystic};

bool IsOwned(UnitType type)
{
    return Contains(UnitManager::e_units, type);
}

// All that the player can come to hold in this battle: the lines of his equipped units and what they combine to.
std::vector<UnitType> Reach()
{
    std::vector<UnitType> reach = UnitManager::GetAllEquippedNormalMergeUnits();
    // Captures the list by reference, so a unit added in the loop below counts at once as a
    // material for those after it.
    const auto isInReach = [&reach](UnitType type) { return Contains(reach, type); };
    // Legends go first so that a mystic can build on them. With A and B equipped and L made of A
    // and B, the first pass adds L; a mystic made of L and A is then found in the second. In the
    // other order it would be missed.
    for (const UnitGrade grade : kStrong)
        for (const UnitType type : UnitManager::e_units)
            if (UnitHelper::GetUnitInGrade(type) == grade &&
                std::ranges::all_of(UnitHelper::GetMergeUnits(type), isInReach) && !isInReach(type))
                reach.push_back(type);
    return reach;
}

void ShowUnit(UiSimple& cell, UnitType type)
{
    cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(type)));
    cell.image2->color = OnDark(UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(type)));
    // The type is captured by value because the tap comes long after this call has returned. If
    // the popup can't be shown, the tap does nothing.
    cell.AddCallBack([type] {
        if (auto* info = PopUpManager::ShowPopUp<Popup_UnitInfo>())
            info->SetUnit(type, false);
    });
    cell.object->SetActive(true);
}

// How many cards of the material the player holds.
void ShowHeld(UiSimple& cell, UnitType material)
{
    // Counts the cards held, not what the recipe still lacks: a recipe that names one material
    // twice gets the same number in both cells.
    const auto held =
        std::ranges::count(UnitManager::GetMyCards(), material, [](const UnitManager::Card& card) { return card->t; });
    cell.SetText(Format("({0})", held));
    cell.ShowEtc(held > 0);
    cell.ShowEtc2(held == 0);
}

} // namespace

// ---- UiMixElement

void UiMixElement::Describe(TypeBuilder<UiMixElement>& type)
{
    FIELDS(type, listNeeds, mixUnit, listSynergy, oMixBtn, oLock, oReason, tLockReason);
    OPERATIONS(type, OnClick_Mix);
}

void UiMixElement::SetUi(UnitType newUnitType)
{
    unitType = newUnitType;
    ShowUnit(*mixUnit, unitType);
    mixUnit->SetText(UnitHelper::GetUnitName(unitType));
    const std::vector<UnitType>& materials = UnitHelper::GetMergeUnits(unitType);
    // The number of cells is fixed. With two materials and three cells the third stays hidden;
    // materials beyond the last cell are not drawn. ShowUnit switches the used cells on again.
    for (size_t i = 0; i < listNeeds.size(); ++i) {
        listNeeds[i]->object->SetActive(false);
        if (i < materials.size())
            ShowUnit(*listNeeds[i], materials[i]);
    }
    ShowRows(listSynergy, UnitHelper::GetAllSynergyTypes(unitType), [](UiSimple& icon, SynergyType synergy) {
        icon.SetSprite(AtlasLoader::GetSprite(SynergyManager::GetSprite(synergy)));
        icon.AddCallBack([synergy] {
            if (auto* list = PopUpManager::ShowPopUp<Popup_Synergy>())
                list->GoTo(synergy);
        });
    });
}

// Refreshes what changes during a battle; name, icons and synergies stay as SetUi left them. Must
// run before GetPossessCount, ShowReason and OnClick_Mix, which read the active states set here.
void UiMixElement::UpdateUi()
{
    const std::vector<UnitType>& materials = UnitHelper::GetMergeUnits(unitType);
    for (size_t i = 0; i < std::min(materials.size(), listNeeds.size()); ++i) {
        ShowHeld(*listNeeds[i], materials[i]);
    }
    const bool isOwned = IsOwned(unitType), isReady = UnitManager::IsMixAble(unitType);
    const std::vector<UnitType> reach = Reach();
    // A unit that can be merged right now is open even if the equipped lines don't lead to it.
    const bool isOpen = isOwned && (isReady || Contains(reach, unitType));
    oLock->SetActive(!isOpen);
    // Written even when the row is open; ShowReason uses the text only while the lock is active.
    tLockReason->text = Lan::Get(isOwned ? "Warning_No_Equip" : "Warning_No_Unit");
    oMixBtn->SetActive(isOpen && isReady);
    // Without a free place the button stays visible and only plays another state.
    oMixBtn->Get<Animator>()->Play(UnitManager::CanPlace() ? "Idle" : "Refused");
}

void UiMixElement::HideMixBtn()
{
    oMixBtn->SetActive(false);
    object->SetActive(IsOwned(unitType));
}

std::string UiMixElement::ShowReason(std::string_view said)
{
    std::string reason = oLock->ActiveSelf() ? tLockReason->text : "";
    // The reason is returned even when it is not shown, so that the next row can compare with it.
    // Rows with the reasons X, X, Y show the first and the third.
    oReason->SetActive(!reason.empty() && reason != said);
    return reason;
}

int UiMixElement::GetPossessCount() const
{
    // Indexed by the grade's value, so a material's grade must lie within 0 to 4. Each material
    // held counts once per mention, whatever the number of cards. Holding materials of grades 2
    // and 3 gives 4 + 8 = 12, and 112 when the merge is ready. Open rows never fall below 0, so
    // they stand above the locked ones.
    constexpr int kWeights[] = {1, 2, 4, 8, 0}; // by grade
    if (!IsOwned(unitType))
        return -100;
    // Owned but locked units rank just above units not owned. This keeps rows with the same lock
    // reason together, so each reason is shown once per block.
    if (oLock->ActiveSelf())
        return -99;
    int score = oMixBtn->ActiveSelf() ? 100 : 0;
    for (const UnitType material : UnitHelper::GetMergeUnits(unitType))
        if (UnitManager::IsMyCard(material))
            score += kWeights[static_cast<size_t>(UnitHelper::GetUnitInGrade(material))];
    return score;
}

void UiMixElement::OnClick_Mix()
{
    if (oLock->ActiveSelf())
        return;
    PopUpManager::HidePopup(PopUpState::Popup_MixNew);
    if (!UnitManager::IsMixAble(unitType)) // automatic merging may have used up a part meanwhile
        Toast("Warning_Mix");
    else if (UnitManager::Mix(unitType))
        Sound_Manager::Play_Sound("UnitUpgrade_Legend");
}

// ---- Popup_Mix

void Popup_Mix::Describe(TypeBuilder<Popup_Mix>& type)
{
    FIELDS(type, mixUnit, tName, tExplain, tHp, tAtt, tAspd, tSpeed, oMixLock, listLists, listNeeds);
    OPERATIONS(type, OnClick_Mix);
}

void Popup_Mix::OnShown()
{
    std::vector<UnitType> legends;
    for (const UnitData::Unit& unit : GameManager::outData().l_units)
        if (UnitHelper::GetUnitInGrade(unit.t) == UnitGrade::Legend)
            legends.push_back(unit.t);
    // Leaving here also guarantees that front() below has an element.
    if (legends.empty()) { // there is no recipe to show
        HideUI();
        Toast("Warning_No_Unit");
        return;
    }
    ShowRows(listLists, legends, [this](UiSimple& cell, UnitType type) {
        ShowUnit(cell, type);
        cell.ShowEtc(UnitManager::IsMixAble(type));
        cell.AddCallBack([this, type] { Choose(type); });
    });
    // The last choice is kept only while it is still among the legends of the loadout.
    Choose(Contains(legends, chosen) ? chosen : legends.front());
}

// Serves both the first showing and each tap on a cell; everything about the recipe is redrawn, so
// nothing of the previous unit remains.
void Popup_Mix::Choose(UnitType type)
{
    chosen = type;
    ShowRows(listNeeds, UnitHelper::GetMergeUnits(chosen), [](UiSimple& cell, UnitType material) {
        ShowUnit(cell, material);
        ShowHeld(cell, material);
    });
    const UnitRow& row = UnitHelper::GetData(chosen);
    const int lv = GameManager::outData().GetUnitLv(chosen);
    mixUnit->SetUnit(chosen);
    tName->text = UnitHelper::GetUnitName(chosen);
    tExplain->text = MainUiHelper::ConvertDigitToColor(UnitHelper::GetUnitExplain(chosen));
    tHp->text = Format("{0}", UnitHelper::GetUnitHp(chosen, lv));
    tAtt->text = Format("{0}", UnitHelper::GetUnitAtk(chosen, lv));
    tAspd->text = MainUiHelper::GetAspdString(row.AttackSpeed);
    tSpeed->text = Format("{0}", row.MoveSpeed);
    oMixLock->SetActive(!UnitManager::IsMixAble(chosen));
}

void Popup_Mix::OnClick_Mix()
{
    // A refused tap leaves this popup open; it is hidden only once the merge can go ahead.
    if (!UnitManager::IsMixAble(chosen)) {
        Toast("Warning_Mix");
        return;
    }
    HideUI();
    if (UnitManager::Mix(chosen))
        Sound_Manager::Play_Sound("GoldBox");
}

// ---- Popup_MixNew

void Popup_MixNew::Describe(TypeBuilder<Popup_MixNew>& type)
{
    FIELDS(type, uiMixElement);
}

void Popup_MixNew::OnCreated()
{
    // The list starts with the one row known from the fields, and ShowRows works on it to give
    // each unit a row. This happens once, so the set of units is fixed from here on.
    listMixElements = {uiMixElement};
    ShowRows(listMixElements, UnitHelper::GetAllUnitsByGrade(kStrong),
             [](UiMixElement& row, UnitType type) { row.SetUi(type); });
}

void Popup_MixNew::OnShown()
{
    // All rows are updated before the sort, because the sort key depends on the result.
    for (const Ref<UiMixElement>& row : listMixElements)
        row->UpdateUi();
    // Highest score first. The list itself is reordered, so rows with equal scores keep their
    // order from the previous showing.
    std::ranges::stable_sort(listMixElements, std::greater(),
                             [](const Ref<UiMixElement>& row) { return row->GetPossessCount(); });
    std::string reason;
    for (const Ref<UiMixElement>& row : listMixElements) {
        // Moving each row to the end in turn leaves the objects in the order of the list.
        row->object->SetAsLast();
        // Brings back the rows that HideMixBtn has switched off.
        row->object->SetActive(true);
        reason = row->ShowReason(reason);
    }
}

void Popup_MixNew::HideMixBtn()
{
    for (const Ref<UiMixElement>& row : listMixElements)
        row->HideMixBtn();
}
