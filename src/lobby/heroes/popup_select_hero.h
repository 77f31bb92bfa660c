// Popup_SelectHero: all heroes, those whom the player has yet to meet included; a tap opens one's card above
// them, and choosing a hero there closes both.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"

class Popup_SelectHero final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_SelectHero>& type);

    void OnShown() override { UpdateUi(); }

private:
    void UpdateUi();

    std::vector<Ref<UiSimple>> listHeroes;
};
