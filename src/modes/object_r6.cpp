/*
 * Starts the timer only while the furnace is on and the hero is inside, whichever came first; when
 * either ends, StartTimer gets false.
 */
#include "modes/object_r6.h"

#include "engine/physics/collider.h"

const AtStart objectR6{[] { Types::Add<Object_R6>(); }};

void Object_R6::TurnOn()
{
    isOn = true;
    PlayAnim("Set");
    StartTimer(isHeroIn); // it may be lit while he stands there
}

// isHeroIn stays as it is, so TurnOn can start the timer without a new trigger.
void Object_R6::TurnOff()
{
    isOn = false;
    PlayAnim("Off");
    StartTimer(false);
}

void Object_R6::HeroIn(bool in)
{
    isHeroIn = in;
    StartTimer(in && isOn);
}

void Object_R6::OnTriggerEnter(Collider&, Collider& other)
{
    if (other.object->tag == "Hero")
        HeroIn(true);
}

void Object_R6::OnTriggerExit(Collider&, Collider& other)
{
    if (other.object->tag == "Hero")
        HeroIn(false);
}
