// Popup_GameResult: shows how the battle ended and what it earned. It stores the result for the server at once.
#pragma once

#include "core/popups/popup_manager.h"

enum class EndResult : int32_t;

class Popup_GameResult : public UIPopUp
{
public:
    virtual void SetUi(EndResult result) = 0;
};
