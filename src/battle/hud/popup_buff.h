// Popup_Buff: the player takes one of several offers. BuffManager opens it and hands it the choices one by one.
#pragma once

#include "battle/buffs/buff_types.h"
#include "core/popups/popup_manager.h"

class Popup_Buff : public UIPopUp
{
public:
    // `rands` are the offers, or empty: it draws its own.
    virtual Popup_Buff& AddBuff(const std::string& reason, const std::vector<Buff_Select>& rands, bool isWave) = 0;
};
