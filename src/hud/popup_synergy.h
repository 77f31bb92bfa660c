// Popup_Synergy: every synergy with what it gives and who belongs to it; in a battle also what is active and who is
// missing.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/widgets/scroll_view.h"
#include "field/records/synergy_types.h"

class UiPopupSynergyElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiPopupSynergyElement>& type);

    void SetData(SynergyType newType);

    SynergyType synergyType{};

private:
    Ref<Image> icon, on;
    Ref<Label> tName, tExplain, tLevelCount;
    std::vector<Ref<UiSimple>> listUnits;
};

class Popup_Synergy final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Synergy>& type);

    void GoTo(SynergyType synergyType); // scrolls to its row

    void OnShown() override;
    void OnCreated() override { listElements = {uiElement}; }

private:
    Ref<UiPopupSynergyElement> uiElement;
    std::vector<Ref<UiPopupSynergyElement>> listElements;
    Ref<ScrollView> scrollRect;
};
