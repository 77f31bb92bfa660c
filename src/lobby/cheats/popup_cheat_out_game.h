// Popup_CheatOutGame: changes the developer's own account: goods, stages, timers, missions, the piggy bank, his guild.
// It also tries the scores of the arena's service, and opens what is seldom seen.
#pragma once

#include "engine/widgets/drop_down.h"
#include "hud/cheats/cheat_panel.h"

class Popup_CheatOutGame final : public CheatPanel
{
public:
    static void Describe(TypeBuilder<Popup_CheatOutGame>& type);

    void OnCreated() override;

private:
    std::vector<Control> Controls() override;

    void OnClick_GetReward();
    void OnClick_Tuto();
    void OnClick_UpdateScore();

    Ref<TextInput> tmpInputField_type, tmpInputField_id, tmpInputField_id2, tmpInputField_count; // of a reward
    Ref<TextInput> tmpInputField_userId;                                                         // or a score
    Ref<DropDown> tmpDropdown_tutoType;
};
