// Recording: the panel of a scene for trailers and screenshots. It shows the unit whose number is typed in and plays
// its states at the press of a button.
#pragma once

#include "engine/drawing/figure_view.h"
#include "hud/recording/unit_on_preview.h"

class TextInput;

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
