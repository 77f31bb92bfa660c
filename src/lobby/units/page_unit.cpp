/*
 * Draws the deck, the unit collection and what a battle can make of the deck, and lets the player
 * put a unit into a place. OnCreated binds a cell to each listed type; UpdateUi then refreshes the
 * cells, the deck and all that follows from it. A tap on a unit opens its info popup, whose equip
 * callback stores the unit in now, opens the place prompt and lifts the deck above it. While
 * isChoosing is set, a tap on the deck equips now there; the inventory event closes the prompt,
 * and the prompt's callback ends the choice.
 */
#include "lobby/units/page_unit.h"

#include "battle/synergies/synergy_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/call.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/scroll_view.h"
#include "hud/popup_synergy.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/units/growth.h"
#include "lobby/units/popup_unit_info_lobby.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart pageUnit{[] {
    Types::Add<Page_Unit, Popup_EquipUnit, UiUnitElement>();
    Lobby::CheckTickers.Add([](DateTime) { Page_Unit::CheckTicker(); });
}};

namespace {

// Rare and unique units come only from merging in a battle: nobody owns them.
constexpr UnitGrade kListed[] = {UnitGrade::Normal, UnitGrade::Legend, UnitGrade::Mystic};
// The deck's order while a place is chosen. It has to lie above the prompt's, or the places could
// not be tapped.
constexpr int kOverPopups = 1000;

std::vector<UnitType> GetDeck()
{
    return LocalSaving::GetEquipped().GetEquippedUnits(PageManager::heroType());
}

bool IsCombined(UnitType type)
{
    // Relies on the order of UnitGrade, in which Rare and Unique lie below Legend.
    return UnitHelper::GetUnitSort(type) == UnitSort::Unit && UnitHelper::GetUnitInGrade(type) >= UnitGrade::Legend;
}

bool CanBeMade(UnitType type, const std::vector<UnitType>& reach)
{
    // A type without materials passes, as all_of holds for an empty list.
    return std::ranges::all_of(UnitHelper::GetMergeUnits(type),
                               [&reach](UnitType material) { return Contains(reach, material); });
}

// What a battle can bring forth from a deck: its merge lines, and what they combine to if the player owns it.
std::vector<UnitType> GetReach(const std::vector<UnitType>& deck)
{
    std::vector<UnitType> reach = UnitHelper::GetAllUnitsFromEquippedNormalUnits(deck);
    // A unit added here can be a material for one later in the list: with A and B in reach, C made
    // of both joins, and then D made of C can join too.
    for (const UnitData::Unit& unit : UnitData::info().units)
        if (IsCombined(unit.t) && CanBeMade(unit.t, reach))
            reach.push_back(unit.t);
    return reach;
}

} // namespace

// ---- UiUnitElement

void UiUnitElement::Describe(TypeBuilder<UiUnitElement>& type)
{
    FIELDS(type, icon, grade, barExp, tLv, tExp, oEquip, oLock, oNew, oLvUp);
    OPERATIONS(type, OnClick_Unit);
}

// Sets what stays the same for a cell. SetData goes by t, so this has to run first.
void UiUnitElement::SetUi(UnitType newType, std::function<void(UnitType)> clicked)
{
    t = newType;
    onClickUnit = std::move(clicked);
    icon->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(t));
    grade->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(t));
}

void UiUnitElement::SetData(const UnitData::Unit* data, bool isInDeck)
{
    const Growth growth = Growth::Of(data);
    tLv->text = MainUiHelper::GetLvString(growth.lv, 70);
    growth.Show(*tExp, *barExp);
    oLvUp->SetActive(growth.CanLevelUp());
    oLock->SetActive(!data);
    oNew->SetActive(data && LocalSaving::GetBrandNew().IsUnitNew(t));
    oEquip->SetActive(isInDeck);
}

void UiUnitElement::OnClick_Unit()
{
    Call(onClickUnit, t);
    // This clears the saved mark; the cell's own oNew follows with the next SetData.
    LocalSaving::GetBrandNew().RemoveUnit(t);
}

// ---- Popup_EquipUnit

void Popup_EquipUnit::OnEnabled()
{
    EventManager::Listen(UEventType::InventoryChanged, this, &Popup_EquipUnit::HideUI);
}

// ---- Page_Unit

void Page_Unit::Describe(TypeBuilder<Page_Unit>& type)
{
    FIELDS(type, uiElement, sections, trMergeUnits, oMergeUnits, l_equipedUnits, l_synergies, merges, l_mergeUnits,
           deck);
    OPERATIONS(type, OnClick_Synergy);
}

void Page_Unit::CheckTicker()
{
    // New units raise no badge while the page is still locked.
    UiTicker::SetTicker(TickerType::NewUnit,
                        Unlocks::IsOpen(PageType::Unit) && !LocalSaving::GetBrandNew().l_newUnit.empty());
}

UiUnitElement* Page_Unit::GetTickerActiveElement() const
{
    const auto* found = FindIf(listElements, [](const auto& cell) { return cell->IsTicker(); });
    return found ? found->Get() : nullptr;
}

void Page_Unit::OnCreated()
{
    // The bound cell is the first entry, so ShowRows has it to work with. Each cell gets its type
    // here, and later updates go by cell->t instead of its place in the list.
    listElements = {uiElement};
    ShowRows(listElements, UnitHelper::GetAllUnitsByGrade(kListed), [this](UiUnitElement& cell, UnitType type) {
        cell.SetUi(type, [this](UnitType clicked) { OnClick_Unit(clicked); });
    });
}

void Page_Unit::ShowPage(int newSort, float scrollPosition)
{
    LobbyPage::ShowPage(newSort, scrollPosition);
    const UiUnitElement* fresh = GetTickerActiveElement(); // the new unit may lie far down, among locked ones
    auto* list = fresh ? fresh->object->GetAbove<ScrollView>() : nullptr;
    // Null covers both cases: no new unit, or a cell that lies in no scroll view.
    if (!list)
        return;
    // Cells may just have moved to other sections, so the layout is brought up to date before the
    // list scrolls to one of them.
    LayoutNow(*list->object);
    list->Reveal(*fresh->object->Get<RectTransform>());
}

// The reach is worked out once from the saved deck and shared by merges and synergies. The last
// step also recounts the arrows, since the deck or the collection may have changed during a
// choice.
void Page_Unit::UpdateUi()
{
    const std::vector<UnitType> equipped = GetDeck();
    for (const Ref<UiUnitElement>& cell : listElements)
        cell->SetData(UnitData::info().GetUnit(cell->t), Contains(equipped, cell->t));
    UpdateDeck();
    const std::vector<UnitType> reach = GetReach(equipped);
    ShowMerges(reach);
    ShowSynergies(reach);
    UpdateMergeUnits();
    Choose(isChoosing); // an update must not end the choice of a place
}

void Page_Unit::HidePage()
{
    // A choice left open would keep the deck lifted and turn the next tap on it into an equip.
    Choose(false);
    LobbyPage::HidePage();
}

void Page_Unit::UpdateDeck()
{
    ShowRows(l_equipedUnits, GetDeck(), [this](UiSimple& cell, UnitType type) {
        const UnitData::Unit* owned = UnitData::info().GetUnit(type);
        const bool isFilled = type != UnitType::None;
        cell.ShowImage(isFilled);
        cell.image2->SetEnabled(isFilled);
        if (isFilled) {
            cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(type)));
            cell.image2->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(type));
        }
        cell.SetText(owned ? MainUiHelper::GetLvString(owned->l, 70) : "");
        cell.ShowEtc2(Growth::Of(owned).CanLevelUp());
        // Empty places get the callback too, so that a unit can be put there. Their type is None,
        // which OnClick_Equipped ignores unless a place is being chosen.
        cell.AddCallBack([this, type] { OnClick_Equipped(type); });
    });
}

void Page_Unit::ShowMerges(const std::vector<UnitType>& reach)
{
    std::vector<UnitType> made;
    // The reach also holds the units of the plain merge lines, which are left out here.
    std::ranges::copy_if(reach, std::back_inserter(made), IsCombined);
    merges->SetActive(!made.empty());
    ShowRows(l_mergeUnits, made, [](UiSimple& cell, UnitType type) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(type)));
        cell.image2->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(type));
    });
}

void Page_Unit::ShowSynergies(const std::vector<UnitType>& reach)
{
    std::vector<std::pair<SynergyType, SynergyLevel>> active;
    for (const SynergyType synergy : SynergyManager::GetAllSynergyTypes()) {
        const ChartRow& row = *ChartManager::GetChart(Chart::Chart_Synergy).Find(synergy);
        const int first = row.Int("Count_1"), second = row.Int("Count_2");
        const auto count = std::ranges::count_if(SynergyManager::GetNeedUnits(synergy),
                                                 [&reach](UnitType unit) { return Contains(reach, unit); });
        // The higher level is tested first, because a count that reaches it mostly reaches the
        // first one as well. With counts of 2 and 4, three units in reach give _1 and four give
        // _2. A Count_2 of 0 means that there is no second level; without the test for it, any
        // count would pass.
        if (second > 0 && count >= second)
            active.emplace_back(synergy, SynergyLevel::_2);
        else if (count >= first)
            active.emplace_back(synergy, SynergyLevel::_1);
    }
    ShowRows(l_synergies, active, [this](UiSimple& cell, const auto& shown) {
        const SynergyType synergy = shown.first;
        cell.SetSprite(AtlasLoader::GetSprite(SynergyManager::GetSprite(synergy)));
        cell.image->color = SynergyManager::GetColor(shown.second);
        cell.AddCallBack([this, synergy] {
            if (isChoosing) // the popup would open below the deck
                return;
            PopUpManager::ShowPopUp<Popup_Synergy>()->GoTo(synergy);
        });
    });
}

// Sends each cell back to the section of its grade, then moves the combined units within reach to
// trMergeUnits. Without the first step, a unit would stay among the merges after the deck that
// could make it has changed.
void Page_Unit::UpdateMergeUnits()
{
    std::map<UnitType, Object*> cells;
    for (const Ref<UiUnitElement>& cell : listElements) {
        // The place in kListed is also the index into sections, so both need the same order: a
        // Legend unit goes to sections[1]. The cells were made from kListed, so their grade is
        // found.
        const auto section = std::ranges::find(kListed, UnitHelper::GetUnitInGrade(cell->t)) - std::begin(kListed);
        cell->object->SetParent(sections.at(static_cast<size_t>(section)).Get(), Object::Keep::LocalPlace);
        // Going last in list order restores the order of the section, whatever moved before.
        cell->object->SetAsLast();
        cells[cell->t] = cell->object;
    }
    // Units that the player doesn't own count, too, so that he sees what his deck could do.
    std::vector<UnitType> reach = UnitHelper::GetAllUnitsFromEquippedNormalUnits(GetDeck());
    // Legend comes before Mystic, so that a Mystic unit can build on a Legend one that was just
    // added.
    for (const UnitGrade grade : {UnitGrade::Legend, UnitGrade::Mystic})
        for (const UnitType type : UnitHelper::GetAllUnitsByGrade({&grade, 1}))
            if (CanBeMade(type, reach))
                reach.push_back(type);
    for (const UnitType type : reach)
        if (const auto* cell = FindValue(cells, type); cell && IsCombined(type)) {
            (*cell)->SetParent(trMergeUnits.Get(), Object::Keep::LocalPlace);
            // Owned units go ahead of those he doesn't own. Each one is put in front of the
            // former, so the last owned unit of the reach ends up first.
            if (UnitData::info().IsUnit(type))
                (*cell)->SetSiblingIndex(0);
        }
    oMergeUnits->SetActive(!trMergeUnits->Children().empty());
}

// Safe to repeat with the same value, as UpdateUi does. Set now before passing true, because the
// arrows are worked out for that unit.
void Page_Unit::Choose(bool newChoosing)
{
    isChoosing = newChoosing;
    if (isChoosing)
        SetOrder(*deck, kOverPopups);
    else
        ClearOrder(*deck);
    ShowArrows();
}

// Shows arrows over the places where the new unit leaves the deck the most to combine.
void Page_Unit::ShowArrows()
{
    std::vector<std::ptrdiff_t> made(l_equipedUnits.size());
    // Puts the new unit into each place of a copy of the deck and counts the combined units that
    // GetReach then finds; the saved deck is left alone. With no choice going on, the loop is
    // skipped and the counts stay 0.
    for (size_t i = 0; isChoosing && i < GetDeck().size(); ++i) {
        std::vector<UnitType> changed = GetDeck();
        changed[i] = now;
        made[i] = std::ranges::count_if(GetReach(changed), IsCombined);
    }
    // Equal places all get an arrow: counts of 2, 1 and 2 mark the first and the third, and if all
    // are 0, every place is marked.
    for (size_t i = 0; i < made.size(); ++i)
        l_equipedUnits[i]->ShowEtc(isChoosing && made[i] == std::ranges::max(made));
}

void Page_Unit::OnClick_Unit(UnitType t)
{
    auto* popup = PopUpManager::ShowPopUp<Popup_UnitInfoLobby>();
    popup->SetUnit(t, UnitData::info().GetUnit(t));
    // The callback runs later, from the popup, so IfAlive ties it to the life of this page.
    popup->onClickEquip = IfAlive(this, [this](UnitType wanted) { OnClick_Equip(wanted); });
}

void Page_Unit::OnClick_Equipped(UnitType t)
{
    if (isChoosing) {
        Sound_Manager::Play_Sound("Unit_Put");
        // The place is given by the unit in it, not by an index; None stands for an empty one.
        LocalSaving::GetEquipped().EquipUnit(now, t, PageManager::heroType()); // its event closes the prompt
        FirstLook::Begin(*deck); // from now on the same place opens the unit's page
    } else if (t != UnitType::None)
        OnClick_Unit(t);
}

void Page_Unit::OnClick_Equip(UnitType t)
{
    PopUpManager::ShowPopUp<Popup_EquipUnit>()->AddCallBack(IfAlive(this, [this] { Choose(false); }));
    now = t;
    Choose(true);
}

void Page_Unit::OnClick_Synergy()
{
    if (!isChoosing)
        PopUpManager::ShowPopUp(PopUpState::Popup_Synergy);
}
