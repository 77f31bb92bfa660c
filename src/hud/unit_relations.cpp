/*
 * Fills the part of a unit popup that lists merges and synergies. Show first decides whether the
 * part is visible, then chooses between two lists by the Normal flag of the unit's row: the
 * recipes that use a normal unit, or the materials of another one. It ends in ShowSynergies, which
 * touches nothing of the merge lists and so can be called alone for a different unit.
 */
#include "hud/unit_relations.h"

#include "battle/synergies/synergy_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "hud/popup_synergy.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart unitRelations{[] { Types::Add<UnitRelations>(); }};

namespace {

// Recipes with a unit of this line, in the chart's order.
std::vector<UnitType> UsesOf(UnitType unitType)
{
    // The test is IsInLine rather than equality, so a recipe also counts when its material is
    // another unit of the same line. A recipe with two matching materials is still added once, as
    // any_of gives a single answer per row.
    std::vector<UnitType> uses;
    for (const UnitRow& row : UnitHelper::GetData())
        if (std::ranges::any_of(row.l_merges,
                                [unitType](UnitType material) { return UnitHelper::IsInLine(material, unitType); }))
            uses.push_back(row.t);
    return uses;
}

} // namespace

void UnitRelations::Describe(TypeBuilder<UnitRelations>& type)
{
    FIELDS(type, oCombine, oMix, oSynergy, listCombines, listMixs, listSynergies);
}

void UnitRelations::Show(UnitType unitType, const std::function<void(UnitType)>& onUnit)
{
    const UnitRow& row = UnitHelper::GetData(unitType);
    // Set both ways, because the same part may have been hidden by an earlier call for a hero.
    object->SetActive(row.Sort == UnitSort::Unit);
    if (row.Sort != UnitSort::Unit)
        return;
    const std::vector<UnitType> others = row.Normal ? UsesOf(unitType) : row.l_merges;
    oMix->SetActive(row.Normal && !others.empty());
    oCombine->SetActive(!row.Normal);
    ShowRows(row.Normal ? listMixs : listCombines, others, [&onUnit](UiSimple& cell, UnitType other) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(other)));
        cell.image2->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(other));
        // The handler holds its own copy of onUnit, which may be gone by the time of the press.
        // Without onUnit the cell gets an empty function.
        cell.AddCallBack(onUnit ? [onUnit, other] { onUnit(other); } : std::function<void()>());
    });
    ShowSynergies(unitType);
}

void UnitRelations::ShowSynergies(UnitType unitType)
{
    const std::vector<SynergyType> synergies = UnitHelper::GetAllSynergyTypes(unitType);
    oSynergy->SetActive(!synergies.empty());
    ShowRows(listSynergies, synergies, [](UiSimple& cell, SynergyType synergy) {
        cell.SetSprite(AtlasLoader::GetSprite(SynergyManager::GetSprite(synergy)));
        cell.AddCallBack([synergy] {
            if (auto* popup = PopUpManager::ShowPopUp<Popup_Synergy>())
                popup->GoTo(synergy);
        });
    });
}
