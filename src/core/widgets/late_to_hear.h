// LateToHear: what comes to stand under a finger that still taps at something else hears it only after a moment.
//
//     firstLook.Begin(*btStart);
#pragma once

#include "engine/objects/object.h"
#include "engine/time/timer.h"
#include "engine/widgets/group.h"

class LateToHear
{
public:
    void Begin(Object& part, float seconds = 0.6f)
    {
        auto& group = part.GetOrAdd<Group>();
        group.hits = false;
        timer.Stop();
        timer = After(&group, seconds, Clock::Real, [&group] { group.hits = true; });
    }

private:
    Timer timer;
};
