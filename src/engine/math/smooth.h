#pragma once

#include <algorithm>

// Moves towards a target as a critically damped spring does, about there after `time` seconds, and gives the new place.
// The caller keeps the velocity from step to step.
inline float SmoothDamp(float current, float target, float& velocity, float time, float seconds)
{
    const float omega = 2 / std::max(time, 0.0001f);
    const float x = omega * seconds;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float offset = current - target;
    const float pull = (velocity + omega * offset) * seconds;
    velocity = (velocity - omega * pull) * decay;
    const float next = target + (offset + pull) * decay;
    if ((target > current) == (next > target)) { // past it
        velocity = 0;
        return target;
    }
    return next;
}
