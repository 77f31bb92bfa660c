// Event_Object: something that the hero chooses by staying with it for a while. A ring shows how long he has; who goes
// away begins anew.
#pragma once

#include "engine/objects/component.h"

#include <functional>

class Animator;
class Image;

class Event_Object : public Component
{
public:
    static void Describe(TypeBuilder<Event_Object>& type);

    void PlayAnim(const std::string& state);
    void SetOnTimerEnd(std::function<void()> call) { onTimerEnd = std::move(call); }

    void OnFrame() override;

protected:
    void StartTimer(bool start); // from the beginning; false hides the ring
    bool IsTimerRunning() const { return timer > 0; }

    Ref<Animator> animator;

private:
    float TIMER_MAX = 3; // seconds that he has to stay
    float timer = 0;     // seconds left; 0 while nobody is there
    std::function<void()> onTimerEnd;
    Ref<Object> oTimer;
    Ref<Image> timerImage;
};
