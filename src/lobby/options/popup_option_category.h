// The lobby's menu.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/widgets/rect_transform.h"

class Popup_OptionCategory : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_OptionCategory>& type);

    void OnShown() override;

    void OnClick_Rank();
    void OnClick_Discord();
    void OnClick_Quit();

private:
    void ShowEntries();
    void AnimateGridChildren();

    Ref<Object> trGrid; // its children are the places of the entries, each with one entry
    Ref<Object> btDiscord;
    Ref<RectTransform> panel;
};
