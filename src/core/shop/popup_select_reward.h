// Popup_SelectReward: the player chooses what a reward becomes. Before a claim goes to the service, its rewards pass
// through ResolveSelectRewards; the service then grants what was picked.
//
//     Popup_SelectReward::ResolveSelectRewards(rewards, [this](std::vector<Reward> resolved) { Claim(resolved); });
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "engine/widgets/scroll_view.h"

class Popup_SelectReward : public UIPopUp
{
public:
    using Done = std::function<void(std::vector<Reward>)>;

    static void Describe(TypeBuilder<Popup_SelectReward>& type);

    // Asks for one after another and gives the list with the picks in their places; at once when there is nothing to
    // choose, and never when the player leaves a choice.
    static void ResolveSelectRewards(std::vector<Reward> rewards, Done onComplete);

    void SetUi(const Reward& selectReward, Done newOnComplete);

    void OnCreated() override;
    void ShowExample() override;

    void OnClick_Confirm();

private:
    void OnClick_Reward(const Reward& reward);
    void OnClick_Selected(size_t index);
    void Refresh();

    Ref<UiRewardElement> uiRewardElement, uiSelectedElement;
    Ref<ScrollView> pool;
    Ref<Label> tBtnText, tName;
    std::vector<Ref<UiRewardElement>> listRewards, listSelected;
    std::vector<Reward> rewardPool, selectedRewards;
    size_t maxCount = 0;
    Done onComplete;
};
