// Popup_Tutorial: the list of the tutorial maps, for players who have yet to win one of them.
#pragma once

#include "core/popups/ui_popup.h"

class Popup_Tutorial final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Tutorial>& type);

    void OnShown() override;

    void OnClick_Idx(int i);
    void OnClick_Start();

private:
    // By the order of the maps.
    std::vector<Ref<Object>> l_checks; // won
    std::vector<Ref<Object>> l_heres;  // the next one
};
