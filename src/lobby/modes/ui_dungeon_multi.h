// UiDungeon_Multi: the way to a run of two players.
#pragma once

#include "engine/text/label.h"
#include "lobby/modes/mode_panel.h"

class UiDungeon_Multi final : public ModePanel
{
public:
    static void Describe(TypeBuilder<UiDungeon_Multi>& type);

    void Show() override;

    void OnClick_Start();
    void OnClick_Info();
    void OnClick_Rank();
    void OnClick_AvailableItem();

private:
    Ref<Label> tEnterCost, tLock;
    Ref<Object> oLock;
};
