// Popup_Revive: the hero has fallen for good: an ad brings him back, or the battle is over. Whoever opens it says what
// follows; exactly one of the two happens.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "engine/time/task.h"

class Popup_Revive final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Revive>& type);

    void SetCallBack_Revive(std::function<void()> newRevive, std::function<void()> newClose);

    void OnClick_Revive();
    void OnClick_Close();

    void OnShown() override;

private:
    Task<> ReviveByItself();
    Task<> Revive();

    std::function<void()> revive, close;
    Task<> watching; // an ad
    Ref<Label> tReviveLeft;
    Ref<Object> btClose;
};
