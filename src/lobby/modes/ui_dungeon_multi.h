// UiDungeon_Multi: the way to a run of two players.
#pragma once

#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/text/label.h"
#include "lobby/modes/mode_panel.h"

class UiDungeon_Multi final : public ModePanel
{
public:
    static void Describe(TypeBuilder<UiDungeon_Multi>& type);

    bool Exists() const override { return PopUpManager::CanShow(PopUpState::Popup_DungeonMulti); }
    void Show() override;

    void OnClick_Start();
    void OnClick_Info();
    void OnClick_Rank();
    void OnClick_AvailableItem();

private:
    Ref<Label> tEnterCost, tLock;
    Ref<Object> oLock;
};
