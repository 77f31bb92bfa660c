// Popup_NewHeroGrowth: missions that make the newest hero grow, with rewards for the points that they bring.
#pragma once

#include "lobby/quests/mission_popup.h"
#include "lobby/quests/ui_score_reward_element.h"

class Popup_NewHeroGrowth final : public MissionPopup
{
public:
    static void Describe(TypeBuilder<Popup_NewHeroGrowth>& type);

private:
    QuestSort qSort() const override { return QuestSort::HNewGrowth; }
    void UpdateUi() override;

    Ref<Label> tName, tScore;
    Ref<Image> rewardGauge;
    std::vector<Ref<UiScoreRewardElement>> listRewardElements;
};
