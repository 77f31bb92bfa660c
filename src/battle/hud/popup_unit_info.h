#pragma once

#include "core/popups/ui_popup.h"

class Unit;

// Popup_UnitInfo: what there is to know about one unit.
class Popup_UnitInfo : public UIPopUp
{
public:
    virtual void SetUnit(Unit& unit) = 0;
};
