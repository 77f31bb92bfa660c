#include "lobby/quests/ui_score_reward_element.h"

#include "engine/templates/type_builder.h"

void UiScoreRewardElement::Describe(TypeBuilder<UiScoreRewardElement>& type)
{
    type.Base<UiRewardElement>();
    FIELDS(type, tScore, oNeed, oBtnGet);
    OPERATIONS(type, OnClick_GetReward);
}

void UiScoreRewardElement::SetUi(int newIdx, int needScore, bool isGetAble, bool isAlreadyGet, Claim claim)
{
    idx = newIdx;
    onClicked = std::move(claim);
    oNeed->SetActive(!isGetAble && !isAlreadyGet);
    oBtnGet->SetActive(isGetAble && !isAlreadyGet);
    ShowCheck(isAlreadyGet);
    SetAlpha(isAlreadyGet ? 0.5f : 1);
    tScore->text = std::to_string(needScore);
}

void UiScoreRewardElement::OnClick_GetReward()
{
    if (onClicked)
        onClicked(*this);
}
