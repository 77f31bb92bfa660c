/*
 * Shows the heroes that help from the union: a page of slots, a popup that picks a hero for one
 * slot, and a popup that leafs through one hero's grades. A slot is itself a hero cell with added
 * states for empty and closed. Its plus opens the picker with the slot's index, the picker writes
 * to the equipment preset, and the page redraws its slots from that preset when the inventory
 * changes. Levels and grades are read from the save at each drawing.
 */
#include "lobby/growth/ability_union.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/parts.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart abilityUnion{[] {
    Types::Add<Ability_Union, Popup_Union, Popup_UnionHeroInfo, UiUnionCandidateElement, UiUnionEquippedElement>();
}};

namespace {

// A hero the player doesn't own counts as level 0, which Choose takes as the sign of not owning
// him.
int LevelOf(UnitType hero)
{
    const HeroData::Hero* owned = HeroData::info().GetHero(hero);
    return owned ? owned->l : 0;
}

int GradeOf(UnitType hero)
{
    return HeroHelper::GetUnionGrade(LevelOf(hero));
}

std::string NameOf(UnitType hero)
{
    return Lan::Get("Hero_Name_" + std::to_string(static_cast<int>(hero)));
}

// The highest grade brings a second power on top.
std::string Explain(UnitType hero, int grade)
{
    std::string text = HeroHelper::GetUnionExplanation(hero, grade);
    const StatType more = HeroHelper::GetUnionSSBonusStatType(hero);
    // Grades count from 0, so the highest is UNION_MAX - 1: with a UNION_MAX of 4 it would be 3. A
    // bonus value of zero or less adds no line.
    if (const float value = HeroHelper::GetUnionSSBonusValue(hero); value > 0 && grade + 1 == HeroHelper::UNION_MAX)
        text += "\n" + StatHelper::GetStatExplain(more, {&value, 1}, {});
    // Comes last so that the digits of the second line are converted too.
    return MainUiHelper::ConvertDigitToColor(text);
}

} // namespace

// ---- A hero

void UiUnionCandidateElement::Describe(TypeBuilder<UiUnionCandidateElement>& type)
{
    FIELDS(type, heroIcon, unionGrade);
    OPTIONAL_FIELDS(type, oLock, oEquip, tPowerLv);
    OPERATIONS(type, OnClick_Hero, OnClick_Info);
}

void UiUnionCandidateElement::SetUi(UnitType hero, std::function<void()> action)
{
    cardUnit = hero;
    onClicked = std::move(action);
    const int level = LevelOf(hero);
    heroIcon->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroMiniIcon(hero));
    unionGrade->sprite = AtlasLoader::GetSprite(HeroHelper::GetUnionSprite(GradeOf(hero)));
    // Grade and lock exclude each other: at UNION_LV the grade shows, one level below it the lock
    // does.
    unionGrade->object->SetActive(level >= HeroHelper::UNION_LV);
    Show(oLock, level < HeroHelper::UNION_LV);
    Show(oEquip, LocalSaving::GetEquipped().GetPreset().IsUnionEquipped(hero));
    SetText(tPowerLv, level > 0 ? Format(Lan::Get("Str_Lv"), level) : "");
}

void UiUnionCandidateElement::OnClick_Hero()
{
    // Works on a copy, because the action may lead back to SetUi on this same cell, which would
    // replace onClicked while it runs.
    if (const std::function<void()> action = onClicked)
        action();
}

void UiUnionCandidateElement::OnClick_Info()
{
    PopUpManager::ShowPopUp<Popup_UnionHeroInfo>()->SetUi(cardUnit);
}

// ---- A slot

void UiUnionEquippedElement::Describe(TypeBuilder<UiUnionEquippedElement>& type)
{
    type.Base<UiUnionCandidateElement>();
    FIELDS(type, oHero, oPlus, oClosed, tCondition, tName, tExplanation);
    OPERATIONS(type, OnClick_Plus);
}

void UiUnionEquippedElement::SetSlot(int idx, UnitType hero)
{
    equipIdx = idx;
    const bool isFilled = hero != UnitType::None;
    // A filled slot doesn't count as closed, even if heroes are missing for it by now. So exactly
    // one of the three objects below is active.
    const bool isClosed = !isFilled && HeroData::info().GetNeedUnionCount(idx) > 0;
    oHero->SetActive(isFilled);
    oPlus->SetActive(!isFilled && !isClosed);
    oClosed->SetActive(isClosed);
    tCondition->text = Format(Lan::Get("Str_UnionCondition"), HeroHelper::UNION_LV,
                              HeroHelper::UNION_REQUIRED[static_cast<size_t>(idx)]);
    tExplanation->text = isFilled ? Explain(hero, GradeOf(hero)) : "";
    // An empty slot has no hero to draw; the former card and action stay as they were while oHero
    // is inactive.
    if (!isFilled)
        return;
    SetUi(hero, [hero] { LocalSaving::GetEquipped().UnEquipUnion(hero); });
    tName->text = NameOf(hero);
}

void UiUnionEquippedElement::OnClick_Plus()
{
    PopUpManager::ShowPopUp<Popup_Union>()->SetUi(equipIdx);
}

// ---- The page

void Ability_Union::Describe(TypeBuilder<Ability_Union>& type)
{
    FIELDS(type, slots, tGlobalDmgPer);
    OPERATIONS(type, OnClick_Tip);
}

void Ability_Union::OnEnabled()
{
    // Listens with SetUi and not Show, so that a redraw alone doesn't mark the union as seen.
    EventManager::Listen(UEventType::InventoryChanged, this, &Ability_Union::SetUi);
}

void Ability_Union::Show()
{
    LocalSaving::GetBrandNew().SeeUnion();
    SetUi();
}

void Ability_Union::SetUi()
{
    const std::vector<UnitType> heroes = LocalSaving::GetEquipped().GetPreset().GetUnionHeroes();
    // The preset may list fewer heroes than there are slots: with one hero and three slots, the
    // last two get None.
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i]->SetSlot(static_cast<int>(i), i < heroes.size() ? heroes[i] : UnitType::None);
    tGlobalDmgPer->text = Format(Lan::Get("Str_Per"), HeroData::info().GetUnionGlobalDmgPer());
}

void Ability_Union::OnClick_Tip()
{
    const auto& lv = HeroHelper::UNION_HERO_LV_GRADE;
    const auto& dmg = HeroHelper::UNION_GLOBAL_DMG;
    Popup_Info::Tell("Str_HeroHelper", {Format(Lan::Get("Union_Tip_1"), HeroHelper::UNION_LV),
                                        Format(Lan::Get("Union_Tip_2"), lv[0], lv[1], lv[2], lv[3]),
                                        Format(Lan::Get("Union_Tip_3"), dmg[0], dmg[1], dmg[2], dmg[3]),
                                        Lan::Get("Union_Tip_4"), Lan::Get("Union_Tip_5")});
}

// ---- The choice of a hero

void Popup_Union::Describe(TypeBuilder<Popup_Union>& type)
{
    FIELDS(type, uiElement);
}

void Popup_Union::SetUi(int newIdx)
{
    equipIdx = newIdx;
    std::vector<UnitType> heroes = HeroHelper::GetAllHeroes();
    // Descending by level; equal levels keep the order of GetAllHeroes, and heroes not owned, at
    // 0, end up last.
    std::ranges::stable_sort(heroes, std::greater(), LevelOf); // those who may help first
    ShowRows(listElements, heroes, [this](UiUnionCandidateElement& cell, UnitType hero) {
        cell.SetUi(hero, [this, hero] { Choose(hero); });
    });
}

void Popup_Union::Choose(UnitType hero)
{
    const int missing = HeroData::info().GetNeedUnionCount(equipIdx);
    // Level 0 is tested first, since it is below UNION_LV as well and would get the wrong message.
    // The two level cases leave the popup open for another pick; a closed slot shuts it, because
    // no other hero would fit there either.
    if (LevelOf(hero) == 0) {
        Toast("Str_NoHero");
    } else if (LevelOf(hero) < HeroHelper::UNION_LV) {
        Toast("Union_NeedLv", HeroHelper::UNION_LV);
    } else if (missing > 0) {
        Toast("Str_Union_NeedMore", HeroHelper::UNION_LV, missing);
        HideUI();
    } else {
        LocalSaving::GetEquipped().ChangeUnion(equipIdx, hero);
        HideUI();
    }
}

// ---- One hero's grades

void Popup_UnionHeroInfo::Describe(TypeBuilder<Popup_UnionHeroInfo>& type)
{
    FIELDS(type, heroIcon, unionGrade, tName, tExplanation);
    OPERATIONS(type, OnClick_ShowOtherGrade);
}

void Popup_UnionHeroInfo::ShowExample()
{
    SetUi(HeroHelper::First_Hero);
}

void Popup_UnionHeroInfo::SetUi(UnitType hero)
{
    cardUnit = hero;
    heroIcon->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(hero, 0));
    tName->text = NameOf(hero);
    // Has to be set before ShowGrade, which compares with it to choose the color.
    g_origin = GradeOf(hero);
    ShowGrade(g_origin);
}

void Popup_UnionHeroInfo::ShowGrade(int newGrade)
{
    g = newGrade;
    unionGrade->sprite = AtlasLoader::GetSprite(HeroHelper::GetUnionSprite(g));
    tExplanation->color = g == g_origin ? Color{1, 0.84f, 0, 1} : Color{0.87f, 0.86f, 0.86f, 1};
    tExplanation->text = Explain(cardUnit, g);
}

void Popup_UnionHeroInfo::OnClick_ShowOtherGrade()
{
    // Wraps from the last grade, UNION_MAX - 1, to 0.
    ShowGrade((g + 1) % HeroHelper::UNION_MAX);
}
