// UiDungeon_Multi: the way to a run of two players.
#pragma once

#include "engine/text/label.h"
#include "lobby/modes/mode_panel.h"
#include "rules/maps/map_helper.h"

class UiDungeon_Multi final : public ModePanel
{
public:
    static void Describe(TypeBuilder<UiDungeon_Multi>& type);

    // A null from FindData becomes false. Popup_Dungeon then hides the toggle and refuses the tab,
    // so Show isn't reached without the map that its cost is read from.
    bool IsOffered() const override { return MapHelper::FindData(MapHelper::GetMapID(MapType::Multi)); }
    void Show() override;

    void OnClick_Start();
    void OnClick_Info();
    void OnClick_Rank();
    void OnClick_AvailableItem();

private:
    Ref<Label> tEnterCost, tLock;
    Ref<Object> oLock;
};
