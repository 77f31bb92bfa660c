// UiScoreRewardElement: what the player gets for reaching a number of points (templates/lobby/ScoreReward.xml).
#pragma once

#include "core/shop/ui_reward_element.h"
#include "engine/call.h"

class UiScoreRewardElement final : public UiRewardElement
{
public:
    using Claim = std::function<void(UiScoreRewardElement&)>;

    int idx = 0; // among the list's rewards

    static void Describe(TypeBuilder<UiScoreRewardElement>& type);

    void SetUi(int newIdx, int needScore, bool isGetAble, bool isAlreadyGet, Claim claim); // after SetReward
    void ShowProgress(int64_t count, int needScore); // shows "3/5" in place of the points needed
    bool IsGetAble() const { return oBtnGet->ActiveSelf(); }

    void OnClick_GetReward() { Call(onClicked, *this); }

private:
    Ref<Label> tScore;
    Ref<Object> oNeed, oBtnGet;
    Claim onClicked;
};
