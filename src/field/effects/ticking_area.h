// TickingArea: the units that stand in a damage area; heroes don't count. Each is reported in the first frame inside
// and then once a tick.
#pragma once

#include "engine/physics/collider.h"

#include <functional>

class TickingArea
{
public:
    using Report = std::function<void(Collider&)>;

    void Enter(Collider& other); // ignores all but units, which it knows by their tag
    void Exit(Collider& other);
    void Clear() { inside.clear(); }
    void Step(float tick, const Report& report); // `report` may do anything, also end the area

private:
    struct Timer
    {
        Ref<Collider> collider;
        float time = 0; // until the next report
    };
    std::vector<Timer> inside; // in the order of their coming
};
