// Popup_Map: the map of the run in large, and the button in the battle that opens it.
#pragma once

#include "core/popups/ui_popup.h"
#include "rules/charts/chart.h"

class UiRoomManager;

class Popup_Map final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Map>& type);

    void OnShown() override;
    void Cheat(Chart layout); // draws that instead

private:
    void RunChanged();

    Ref<UiRoomManager> uiRoomManager;
};

// The button, which is shown only in runs.
class Bt_Map final : public Component
{
public:
    static void Describe(TypeBuilder<Bt_Map>& type);

    void OnClick();

    void OnFirstFrame() override;

private:
    Ref<Object> oImage;
};
