/*
 * Turns rewards that leave a choice into the ones the player picks. Resolve walks the list, copies
 * plain rewards and stops at each choice to open the popup, whose callback takes up the walk one
 * place further. In the popup, a tap in the pool adds a pick and a tap on a pick removes it, each
 * followed by Refresh. Confirm passes the picks on once there are maxCount of them.
 */
#include "core/shop/popup_select_reward.h"

#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "rules/shop/reward_choices.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart popupSelectReward{[] { Types::Add<Popup_SelectReward>(); }};

namespace {

// `resolved` is what became of the rewards before the place.
void Resolve(const std::vector<Reward>& rewards, size_t place, std::vector<Reward> resolved,
             const Popup_SelectReward::Done& onComplete)
{
    // For the list A, choice, B the loop copies A and stops at place 1. Picks X and Y then lead to
    // a call with place 2 and A, X, Y, which copies B and completes with A, X, Y, B.
    for (; place < rewards.size() && !UiRewardElement::IsSelectReward(rewards[place].t); ++place)
        resolved.push_back(rewards[place]);
    if (place == rewards.size()) {
        onComplete(std::move(resolved));
        return;
    }
    // Captured by value, since this call has long returned when the player confirms; a reference
    // to the list or to onComplete would dangle by then.
    PopUpManager::ShowPopUp<Popup_SelectReward>()->SetUi(rewards[place], [=](const std::vector<Reward>& picks) {
        std::vector<Reward> all = resolved;
        all.insert(all.end(), picks.begin(), picks.end());
        Resolve(rewards, place + 1, std::move(all), onComplete);
    });
}

} // namespace

void Popup_SelectReward::Describe(TypeBuilder<Popup_SelectReward>& type)
{
    FIELDS(type, uiRewardElement, uiSelectedElement, pool, tBtnText, tName);
    OPERATIONS(type, OnClick_Confirm);
}

void Popup_SelectReward::OnCreated()
{
    listRewards = {uiRewardElement};
    listSelected = {uiSelectedElement};
}

void Popup_SelectReward::ResolveSelectRewards(std::vector<Reward> rewards, Done onComplete)
{
    Resolve(rewards, 0, {}, onComplete);
}

void Popup_SelectReward::SetUi(const Reward& selectReward, Done newOnComplete)
{
    onComplete = std::move(newOnComplete);
    // The popup may have served an earlier choice, whose picks must not count for this one.
    selectedRewards.clear();
    // A negative count becomes 0 here, as the cast alone would make it a huge number. With 0, the
    // button offers the reward at once and Confirm passes an empty list.
    maxCount = static_cast<size_t>(std::max<int64_t>(selectReward.c, 0));
    rewardPool = RewardChoices::Of(selectReward);
    tName->text = selectReward.GetExplain();
    ShowRows(listRewards, rewardPool, [this](UiRewardElement& cell, const Reward& reward) {
        cell.SetReward(reward);
        cell.SetCallBack([this](UiRewardElement& tapped) { OnClick_Reward(tapped.GetReward()); });
    });
    pool->SetVertical(1);
    Refresh();
}

void Popup_SelectReward::OnClick_Reward(const Reward& reward)
{
    // Only the total is limited, so the same reward may be picked several times.
    if (selectedRewards.size() >= maxCount) {
        Toast("Str_SelectMax");
        return;
    }
    selectedRewards.push_back(reward);
    Refresh();
}

void Popup_SelectReward::OnClick_Selected(size_t index)
{
    if (index < selectedRewards.size())
        selectedRewards.erase(selectedRewards.begin() + static_cast<std::ptrdiff_t>(index));
    Refresh();
}

void Popup_SelectReward::Refresh()
{
    // The counter lives in the lambda and gives each cell its place. Every Refresh numbers the
    // cells anew: when the first of three picks goes, the other two become 0 and 1.
    ShowRows(listSelected, selectedRewards,
             [this, index = size_t{0}](UiRewardElement& cell, const Reward& reward) mutable {
                 cell.SetReward(reward);
                 // A tap ends in Refresh, which replaces this very callback while it runs. That
                 // works because OnClick_Element calls a copy of it.
                 cell.SetCallBack([this, place = index++](UiRewardElement&) { OnClick_Selected(place); });
             });
    tBtnText->text = selectedRewards.size() >= maxCount
                         ? Lan::Get("Str_GetReward")
                         : Format(Lan::Get("Str_Selecting"), selectedRewards.size(), maxCount);
}

void Popup_SelectReward::OnClick_Confirm()
{
    if (selectedRewards.size() < maxCount) {
        Toast("Str_SelectMore");
        return;
    }
    const Done done = onComplete; // the next choice may open this popup
    HideUI();
    // Done takes its list by value, so the picks are copied before the callback runs. It may call
    // SetUi on this same popup, which clears selectedRewards.
    done(selectedRewards);
}

void Popup_SelectReward::ShowExample()
{
    SetUi(Reward::GetReward("42/2/2"), [](const std::vector<Reward>&) {});
    OnClick_Reward(rewardPool.front());
}
