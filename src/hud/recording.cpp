// Recording: the panel of a scene for trailers and screenshots. It shows the unit whose number is typed in and plays
// its states at the press of a button.
#include "battle/fighters/walker.h"
#include "battle/roster/unit_manager.h"
#include "engine/drawing/figure_view.h"
#include "engine/text/strings.h"
#include "engine/widgets/text_input.h"
#include "hud/unit_on_preview.h"

namespace {

class Recording final : public Component
{
public:
    static void Describe(TypeBuilder<Recording>& type);

    void OnClick_Idle() { Play("Idle"); }
    void OnClick_Move() { Play("Move"); }
    void OnClick_Attack() { Play("Attack"); }
    void OnClick_Death() { Play("Death"); }
    void OnEdit_Unit(TextInput* input);

private:
    void Play(const std::string& state);

    Ref<FigureView> view;
    Ref<Unit_On_Preview> unitOnPreview;
};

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
    if (!number)
        return;
    const Ref<Object> model = view->Show(UnitManager::GetData(UnitType{*number}).Resource);
    if (!model)
        return;
    if (auto* fighter = model->Get<Walker>())
        fighter->SetPreview();
    Remove(model->Get<BattleEntity>());
    unitOnPreview = model->Add<Unit_On_Preview>();
}

const AtStart recording{[] { Types::Add<Recording>(); }};

} // namespace
