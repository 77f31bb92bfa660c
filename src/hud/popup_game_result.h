// Popup_GameResult: shows how the battle ended and what it earned. The result is stored for the server before anything
// is pressed, and again when it is doubled. The code that opened it leads to the lobby when it closes.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "rules/save/game_result.h"

enum class EndResult : int32_t;
class UiInGameDpsSetting;

class Popup_GameResult final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GameResult>& type);

    void OnClick_Double();
    void OnClick_Okay();

    void OnShown() override;
    void OnHidden() override { StopAutoExitTimer(); }

private:
    void SetUi(EndResult endResult);
    std::vector<Reward> GetPay() const;
    void ShowReach();
    void ShowNext();
    void SetUi(); // stores and shows the result as it is now
    void SetVictoryText(int leftSeconds);
    void StartAutoExitTimer();
    void StopAutoExitTimer() { autoExit.Stop(); }
    Task<> AutoExitResultPopup();
    Task<> Double();

    GameResult result;
    Task<> autoExit, doubling;
    bool isDoubleAdWarningShown = false;

    Ref<OnOff> winOrLose;
    Ref<Label> tVictory, tLoseReason, tReach, tBest, tExp, tCoin, tNext;
    Ref<Image> way;
    Ref<RectTransform> rewards;
    Ref<UiInGameDpsSetting> uiInGameDpsSetting;
    Ref<Object> reach, line, earned, exp, gold, next, growth, oDoubleAd, confetti;
    std::vector<Ref<UiRewardElement>> listRewards;
};
