// Camera: shows the part of the world around its object. To follow something, move an object above the camera; to
// shake, move the camera's own.
#pragma once

#include "engine/objects/layers.h"
#include "engine/templates/type.h"

class Camera final : public Component
{
public:
    float size = 5;                // half the height of what it shows, in units
    Rect viewport{{0, 0}, {1, 1}}; // the part of the screen it fills
    LayerMask layers{~0u};         // of the objects it shows
    int order = 0;                 // later ones draw over earlier ones
    Color background{0, 0, 0, 0};

    static void Describe(TypeBuilder<Camera>& type);

    static Camera* Main();                      // the first in order; none in a scene without cameras
    static const std::vector<Camera*>& Shown(); // in order

    Rect View() const; // what it shows of the world
    // Screen points are in UI units, as pointer positions.
    Vec2 ScreenToWorld(Vec2 point) const;
    Vec2 WorldToScreen(Vec2 point) const;

    void OnEnabled() override;
    void OnDisabled() override;
};
