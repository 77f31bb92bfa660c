// Bt_Speed: the speed of the battle as the player chose it, and the popups that hold the battle while they are open.
#pragma once

#include "core/popups/popup_state.h"
#include "engine/time/time.h"
#include "engine/widgets/image.h"
#include "rules/save/user_option.h"

#include <array>

class Label;

class Bt_Speed final : public Component
{
public:
    using Speed = BattleSpeed;

    static constexpr std::array timeStop_Always = {
        PopUpState::Popup_Revive,    PopUpState::Popup_Buff2,      PopUpState::Popup_Cheat,
        PopUpState::Popup_Common,    PopUpState::Popup_GameResult, PopUpState::Popup_InGameOption,
        PopUpState::Popup_Mix,       PopUpState::Popup_MixNew,     PopUpState::Popup_UnitInfo,
        PopUpState::Popup_Buff,      PopUpState::Popup_Tuto,       PopUpState::Popup_Synergy,
        PopUpState::Popup_Talk_Tuto, PopUpState::Popup_ComicTuto,  PopUpState::Popup_WantExit,
        PopUpState::Popup_DungeonTip};

    static void Describe(TypeBuilder<Bt_Speed>& type);

    void SetSpeed(Speed speed); // and remembers it for the next battle
    void CheckSpeed();          // asks which popups are open

    void OnClick_Speed();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnPaused(bool paused) override;
    void OnRemoved() override;

private:
    void ShowPopup() { CheckSpeed(); }

    Speed _speed{};
    std::vector<PopUpState> slow; // popups that only slow the battle down
    Time::Request hold;

    Ref<Object> oImage;
    Ref<Image> icon;
    Ref<Label> tSpeed;
};
