/*
 * Swaps the displayed model when a number is typed in and passes the buttons' states on to the
 * component added to it. Until a first model has been shown, the buttons do nothing.
 */
#include "hud/recording/recording.h"

#include "battle/fighters/unit.h"
#include "battle/roster/unit_manager.h"
#include "engine/text/strings.h"
#include "engine/widgets/text_input.h"
#include "hud/recording/unit_preview.h"

void Recording::Describe(TypeBuilder<Recording>& type)
{
    FIELDS(type, view);
    OPERATIONS(type, OnClick_Idle, OnClick_Move, OnClick_Attack, OnClick_Death, OnEdit_Unit);
}

void Recording::Play(const std::string& state)
{
    if (unitOnPreview)
        unitOnPreview->Play(state);
}

void Recording::OnEdit_Unit(TextInput* input)
{
    const std::optional<int> number = ParseInt(input->Text());
    // Text that isn't a number leaves the current model in place.
    if (!number)
        return;
    const Ref<Object> model = view->Show(UnitManager::GetData(UnitType{*number}).Resource);
    if (!model)
        return;
    if (Unit* unit = model->Get<Unit>()) {
        // The unit must be told before it is removed; afterwards only the preview component drives
        // the model.
        unit->SetPreview();
        Remove(unit);
    }
    unitOnPreview = model->Add<Unit_On_Preview>();
}

const AtStart recording{[] { Types::Add<Recording>(); }};
