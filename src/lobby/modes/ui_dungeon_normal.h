// UiDungeon_Normal: the ladder of normal stages, with the rewards for their rooms and the sweep of those that were won.
#pragma once

#include "core/shop/ui_reward_element.h"
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "lobby/modes/mode_panel.h"

class UiDungeon_Normal final : public ModePanel
{
public:
    static int StageMapWithReward(); // the first whose reward waits for the player; 0 without one

    static void Describe(TypeBuilder<UiDungeon_Normal>& type);

    void Show() override; // the first stage with a reward, else the next one to win
    void UpdateUi(int newMapId);

    void OnClick_Prev() { UpdateUi(mapId - 1); }
    void OnClick_Next() { UpdateUi(mapId + 1); }
    void OnClick_Start();
    void OnClick_Sotang();
    void OnClick_AvailableItem();

private:
    Task<> Claim();
    // Marks an arrow if a reward waits in its direction.
    void ShowTicker(Object& arrow, Object& marker, int step);

    int mapId = 0;
    Ref<Label> tStage, tName, tEnterCost, tSotangCost, tSotangCost2, tNeeds;
    Ref<Object> oEnterBtn, oSotangBtn, oPrevBtn, oNextBtn, oLock, oTicker_Prev, oTicker_Next;
    std::vector<Ref<UiDungenRewardElement>> listRewards;
};
