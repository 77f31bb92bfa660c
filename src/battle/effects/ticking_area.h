// TickingArea: who stands in a damage area, each reported in the first frame inside and then once a tick.
#pragma once

#include "engine/physics/collider.h"

#include <functional>

class TickingArea
{
public:
    using Report = std::function<void(Collider&)>;

    // Only fighters count; they are told by their colliders' tag.
    void Enter(Collider& other);
    void Exit(Collider& other);
    void Clear() { inside.clear(); }

    // `report` may do anything, also hide the area.
    void Step(float tick, const Report& report);

private:
    struct Timer
    {
        Ref<Collider> collider;
        float time = 0; // until the next report
    };
    std::vector<Timer> inside; // by entry
};
