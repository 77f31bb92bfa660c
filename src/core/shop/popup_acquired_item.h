// Popup_AcquiredItem: what the player has just got. The cards turn up one after another, the precious ones with light
// and a sound of their own; a tap shows the rest at once, the next one closes. ShopHelper::ShowRewardPopup opens it.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "engine/time/task.h"
#include "engine/time/timer.h"

class Popup_AcquiredItem : public UIPopUp
{
public:
    static constexpr float AutoCloseSeconds = 1.5f; // real ones

    static void Describe(TypeBuilder<Popup_AcquiredItem>& type);

    // In place of what it shows so far. Nothing closes it at once.
    void SetUi(std::vector<Reward> newRewards, bool autoClose);

    UIPopUp* AddCallBack(std::function<void()> action) override; // runs at once when there was nothing to show
    void OnCreated() override { listRewardElements = {_uiRewardElement}; }
    void OnHidden() override { StopAutoClose(); }
    void ShowExample() override;

    void OnClick_Skip();

private:
    void StopAutoClose() { autoCloseTimer.Stop(); }
    void FitList();
    void Follow(size_t card);
    void Prepare(UiRewardElement& card, const Reward& reward);
    Task<> Reveal(bool autoClose);
    void TurnUp(size_t card);
    void ShowAll();

    Ref<UiRewardElement> _uiRewardElement;
    Ref<RectTransform> list;
    Ref<Object> hint;
    std::vector<Ref<UiRewardElement>> listRewardElements;
    std::vector<Reward> listRewards;
    Task<> reveal;
    Timer autoCloseTimer;
};
