// Popup_NewHeroGrowth: missions that make the newest hero grow, with rewards for the points that they bring.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/task.h"
#include "lobby/quests/ui_mission_element.h"
#include "lobby/quests/ui_score_reward_element.h"
#include "session/api/api.h"

class Popup_NewHeroGrowth final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_NewHeroGrowth>& type);

    void OnCreated() override;
    void ShowUI() override;

    void OnClick_GetAllReward();

private:
    void UpdateUi();
    Task<> Claim(Task<ApiCallBack> action, bool showsRewards);

    Ref<Label> tName, tScore;
    Ref<Image> rewardGauge;
    Ref<Object> oBtnGetAll;
    std::vector<Ref<UiMissionElement>> listElements;
    std::vector<Ref<UiScoreRewardElement>> listRewardElements;
};
