/*
 * Counts down while a derived class keeps the timer started, fills the ring meanwhile and calls
 * onTimerEnd once at the end.
 */
#include "modes/kelmir/games/event_object.h"

#include "engine/animation/animator.h"
#include "engine/time/time.h"
#include "engine/widgets/image.h"

void Event_Object::Describe(TypeBuilder<Event_Object>& type)
{
    type.Field("seconds", &Event_Object::TIMER_MAX);
    FIELDS(type, animator, oTimer, timerImage);
}

void Event_Object::PlayAnim(const std::string& state)
{
    animator->Play(state);
}

void Event_Object::StartTimer(bool start)
{
    timer = start ? TIMER_MAX : 0;
    timerImage->amount = 0;
    oTimer->SetActive(start);
}

void Event_Object::OnFrame()
{
    if (timer <= 0)
        return;
    timer -= Time::Delta();
    timerImage->amount = (TIMER_MAX - timer) / TIMER_MAX;
    if (timer > 0)
        return;
    // Stopped before the call, so that onTimerEnd may start the timer again. The callback must be
    // set by then, as an empty one throws.
    StartTimer(false);
    onTimerEnd();
}
