// UnitPreview: a living picture of a unit or hero inside the UI. The model is the fighter's own template with the part
// that fights taken away.
#pragma once

#include "engine/drawing/figure_view.h"
#include "hud/unit_on_preview.h"
#include "rules/save/item_data.h"
#include "rules/units/unit_types.h"

class UnitPreview final : public Component
{
public:
    using Items = std::vector<ItemData::Item>;

    static void Describe(TypeBuilder<UnitPreview>& type);

    // Replaces the model. A hero holds what the player has equipped, or brought into the battle. Null when there is no
    // such template.
    Unit_On_Preview* SetUnit(UnitType newUnitType, int newSkinID = 0);
    Unit_On_Preview* EquipItem(const Items& items); // the same hero anew, with the first item of each kind

    void AddCallBack(std::function<void()> action) { onClicked = std::move(action); } // in place of the last one
    void OnClick_Unit();

private:
    void Fit(Object& model, std::string_view name) const;

    Ref<FigureView> tr;
    Vec2 room; // in units of the layout, above `tr` and to both sides; larger models are scaled down. 0: no limit
    UnitType unitType{};
    int skinID = 0;
    std::function<void()> onClicked;
};
