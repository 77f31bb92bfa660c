#pragma once

#include "core/popups/ui_popup.h"

class Hero;
class Unit;

// Popup_UnitInfo: what there is to know about one fighter.
class Popup_UnitInfo : public UIPopUp
{
public:
    virtual void SetHero(Hero& hero) = 0;
    virtual void SetUnit(Unit& unit) = 0;
};
