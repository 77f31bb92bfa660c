#pragma once

#include "core/popups/popup_state.h"

#include <array>

// Bt_Speed: the speed of the battle as the player chose it, and the popups that hold it.
class Bt_Speed
{
public:
    static constexpr std::array timeStop_Always = {
        PopUpState::Popup_Revive,    PopUpState::Popup_Buff2,      PopUpState::Popup_Cheat,
        PopUpState::Popup_Common,    PopUpState::Popup_GameResult, PopUpState::Popup_InGameOption,
        PopUpState::Popup_Mix,       PopUpState::Popup_MixNew,     PopUpState::Popup_UnitInfo,
        PopUpState::Popup_Buff,      PopUpState::Popup_Tuto,       PopUpState::Popup_Synergy,
        PopUpState::Popup_Talk_Tuto, PopUpState::Popup_ComicTuto,  PopUpState::Popup_WantExit,
        PopUpState::Popup_DungeonTip};
};
