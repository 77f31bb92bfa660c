/*
 * Keeps the state of one reward in its child objects: SetUi turns the two flags into active and
 * inactive parts, and ShowProgress and IsGetAble read them back. SetUi therefore has to run before
 * either of them.
 */
#include "lobby/quests/ui_score_reward_element.h"

#include "engine/templates/type_builder.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart uiScoreRewardElement{[] { Types::Add<UiScoreRewardElement>(); }};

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

void UiScoreRewardElement::ShowProgress(int64_t count, int needScore)
{
    // SetUi leaves both objects inactive only for a claimed reward, so either one means still
    // open. The count is capped: 7 points of 5 read "5 / 5".
    const bool isOpen = IsGetAble() || oNeed->ActiveSelf();
    tScore->text =
        isOpen ? Format("{0} / {1}", std::min<int64_t>(count, needScore), needScore) : Lan::Get("Str_Completed");
}
