// Popup_Cheat: changes the running battle, which stands still meanwhile: stats, cards, enemies, things on the map,
// offers, synergies, the clock of the waves, and the end.
#pragma once

#include "hud/cheats/cheat_panel.h"

class Popup_Cheat final : public CheatPanel
{
public:
    static void Describe(TypeBuilder<Popup_Cheat>& type);

private:
    std::vector<Control> Controls() override;
    bool IsReady() const override;

    void OnClick_AddCheatStat();
    void OnClick_ClearCheatStat();
    void OnClick_Summon_Many();
    void ChooseBuff(bool isWave);

    Ref<TextInput> tmpInputField_cheatStatType, tmpInputField_cheatStatValue;
    int cnt = 0; // which unit "summon many" takes next, counted from the first
};
