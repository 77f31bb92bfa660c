// Walking paths over the ground of the one current NavSurface. Without a surface nothing is found.
#pragma once

#include "engine/math/vec2.h"

#include <optional>
#include <vector>

struct NavPath
{
    std::vector<Vec2> corners; // from the start to the goal, or to the nearest point that can be reached
    bool complete = false;     // reaches the goal

    void Clear()
    {
        corners.clear();
        complete = false;
    }
};

namespace Navigation {

bool HasGround();

// Both ends are first moved onto the ground, by at most 1 unit. True for a path that ends short of its goal too;
// when there is none, `path` keeps what it held.
bool FindPath(Vec2 from, Vec2 to, NavPath& path);

// The nearest point of the ground; none beyond the distance.
std::optional<Vec2> Nearest(Vec2 point, float maxDistance);

} // namespace Navigation
