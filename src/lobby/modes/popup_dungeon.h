// Popup_Dungeon: the choice of what to play. Every battle but the tutorials and the guild's begins at one of its tabs.
// It opens again where the player left it.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "core/widgets/ui_time_flow.h"
#include "lobby/modes/level_panels.h"
#include "rules/save/counter_types.h"

class Popup_Dungeon final : public UIPopUp
{
public:
    enum class Sort
    {
        Normal,
        Rank,
        Strategy,
        Special,
        Multi
    };

    static void Describe(TypeBuilder<Popup_Dungeon>& type);

    void OnClickSort(int sort);
    void UpdateUi();

    void OnShown() override;
    void OnEnabled() override;

private:
    void ServerDataChanged();
    void Update_Ticket();
    void Update_Map();
    ModePanel& PanelOf(Sort sort) const;
    void CountDown(TimerType timer, int minutes, bool isFull, UiTimeFlow& uiTimeFlow);

    Sort _sort = Sort::Normal;
    std::vector<Ref<OnOff>> l_onOffs;        // in the order of Sort
    Ref<Object> stageReward, strategyReward; // badges: a reward waits on that tab
    Ref<Label> tTicket, tSotang;
    Ref<UiTimeFlow> uiTimeFlow_Ticket, uiTimeFlow_Sotang;
    Ref<Object> oSotang;
    Ref<ModePanel> uiDungeon_Normal, uiDungeon_RankInfinity, uiDungeon_Strategy, uiDungeon_Multi;
    Ref<UiDungeon_Special> uiDungeon_Special;
};
