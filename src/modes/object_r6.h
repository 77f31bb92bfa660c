// Object_R6: a furnace of the ghost slime's field. The hero puts it out by staying with it.
#pragma once

#include "modes/kelmir/games/event_object.h"

class Object_R6 final : public Event_Object
{
public:
    void TurnOn();
    void TurnOff();
    bool IsOn() const { return isOn; }

    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    void HeroIn(bool in);

    bool isOn = false;
    bool isHeroIn = false;
};
