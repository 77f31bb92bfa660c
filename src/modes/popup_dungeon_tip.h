// Popup_DungeonTip: a mode's rules in pictures, a page of its template that bears the mode's name.
#pragma once

#include "core/popups/ui_popup.h"
#include "rules/maps/map_types.h"

class Popup_DungeonTip final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_DungeonTip>& type);

    Popup_DungeonTip* SetUi(MapType mapType); // shows no page for a mode that has none
    void ShowExample() override { SetUi(MapType::Crocodile); }

private:
    Ref<Object> pages;
};
