// PlacedFights: the common part of modes in which the player places his units before each fight. Meanwhile all stand
// still and can be dragged; the members of a card that waits in the tray are hidden. The fight begins with the horn.
#pragma once

#include "engine/objects/component.h"

#include <functional>

class BattleEntity;

class PlacedFights : public Component
{
protected:
    void BeginWhenSure(std::function<void()> begin); // asks first if the player has placed nobody
    void SoundHorn();                                // and after it comes the fight
    virtual void Fight() = 0;

    void UnitCreated(BattleEntity* fighter); // for the event of that name
    virtual void Hide(BattleEntity& waiting);
};
