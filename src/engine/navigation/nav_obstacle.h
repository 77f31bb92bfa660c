// NavObstacle: cuts its box out of the ground while it is active and enabled, wherever it moves.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/type.h"

struct Shape;

class NavObstacle final : public Component
{
public:
    static void Describe(TypeBuilder<NavObstacle>& type);

    Vec2 size{1, 1}; // in the object's own units
    Vec2 offset;

    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    Shape InWorld() const;
};
