#pragma once

#include "engine/math/vec2.h"

// A component that the pointer can touch: what it covers is not reached below it.
class HitArea
{
public:
    virtual bool Hits(Vec2 worldPoint) const = 0;

protected:
    ~HitArea() = default;
};
