// UnitPreview: a living picture of a unit or hero inside the UI. The model is the fighter's own template with the part
// that fights taken away.
#pragma once

#include "battle/recording/unit_on_preview.h"
#include "engine/drawing/figure_view.h"
#include "rules/units/unit_types.h"

class UnitPreview final : public Component
{
public:
    static void Describe(TypeBuilder<UnitPreview>& type);

    // In place of the last one; a hero holds what he brought into the battle. None when there is no such template.
    Unit_On_Preview* SetUnit(UnitType unitType, int skinID = 0);

private:
    Ref<FigureView> tr;
};
