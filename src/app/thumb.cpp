#include "app/thumb.h"

#include "core/events/event_manager.h"
#include "engine/random/random.h"
#include "engine/time/time.h"

void ClumsyThumb::OnFrame()
{
    constexpr float kShortest = 0.4f, kLongest = 1.6f;
    left -= Time::Delta();
    if (left > 0 || Time::Scale() == 0)
        return;
    left = Random::Float(kShortest, kLongest);
    isMoving = !isMoving;
    if (isMoving)
        EventManager::Invoke_Event(UEventType::PadDrag, Vec2::FromAngle(Random::Float(0, 360)));
    else
        EventManager::Invoke_Event(UEventType::PadEndDrag);
}
