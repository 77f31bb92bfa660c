// Popup_AcquiredItem: what the player has just got. The cards turn up one after another, the precious ones with light
// and a sound of their own; a tap shows the rest at once, the next one closes. ShopHelper::ShowRewardPopup opens it.
// Rewards that come while others are shown follow when the player has closed those.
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

    void SetUi(std::vector<Reward> newRewards, bool autoClose); // nothing closes it at once

    // Runs when the rewards that came last are closed; at once when there was nothing to show.
    UIPopUp* AddCallBack(std::function<void()> action) override;
    void OnCreated() override { listRewardElements = {_uiRewardElement}; }
    void ShowUI() override;
    void HideUI() override;
    void OnHidden() override;
    void ShowExample() override;

    void OnClick_Skip();

private:
    struct Next
    {
        std::vector<Reward> rewards;
        bool autoClose;
        std::vector<std::function<void()>> actions{};
    };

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
    std::vector<Reward> listRewards; // none while it is closed
    std::vector<Next> waiting;
    Task<> reveal;
    Timer autoCloseTimer;
};
