// UnitRelations: what a unit is made of or helps to make, and the synergies it belongs to; a part of the popups about
// one unit (templates/hud/UnitRelations.xml).
#pragma once

#include "core/widgets/ui_parts.h"
#include "rules/units/unit_types.h"

class UnitRelations final : public Component
{
public:
    static void Describe(TypeBuilder<UnitRelations>& type);

    // A press on another unit calls `onUnit`. Heroes and monsters have no relations: the whole part is hidden.
    void Show(UnitType unitType, const std::function<void(UnitType)>& onUnit = {});
    void ShowSynergies(UnitType unitType); // of another unit than the one whose merges are shown

private:
    Ref<Object> oCombine, oMix, oSynergy;
    std::vector<Ref<UiSimple>> listCombines, listMixs, listSynergies;
};
