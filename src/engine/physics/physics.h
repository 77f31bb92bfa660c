// Questions about colliders, and what the main loop does in a physics step. Whatever code, tween or clip has done to an
// object counts for the next step and for the next question of the same call.
//
// In a step, everything moves first; contacts are reported afterwards, when hooks may change anything: first all that
// ended, then all that began, then those that last, each by age. A contact whose sides are switched off ends; switched
// on again, it is a new one.
#pragma once

#include "engine/physics/body.h"
#include "engine/physics/collider.h"

#include <optional>
#include <span>

namespace Physics {

constexpr LayerMask kAllLayers{~0u};

// Colliders, solid ones and triggers, by creation.
std::vector<Collider*> At(Vec2 point, LayerMask layers = kAllLayers);
std::vector<Collider*> InCircle(Vec2 center, float radius, LayerMask layers = kAllLayers);
std::vector<Collider*> InBox(const Rect& box, LayerMask layers = kAllLayers);

struct Hit
{
    Collider* collider = nullptr;
    float distance = 0; // travelled until then
    Vec2 point;
    Vec2 normal; // of the surface
};
// The first collider, solid or trigger, on the way. One that holds the start is hit at distance 0.
std::optional<Hit> Ray(Vec2 from, Vec2 direction, float length, LayerMask layers = kAllLayers);
// What a moving circle touches, nearest first; the result is the number of hits, at most what `hits` has room for.
int CastCircle(std::span<Hit> hits, Vec2 from, float radius, Vec2 direction, float length,
               LayerMask layers = kAllLayers, bool triggers = false);

// Between two surfaces, 0 or less when they touch; none when either collider is switched off.
std::optional<float> Distance(const Collider& a, const Collider& b);

} // namespace Physics
