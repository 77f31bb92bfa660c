#pragma once

#include "engine/objects/component.h"

class Unit;

// FollowHero: calls a unit back that strays too far from the hero.
class FollowHero final : public Component
{
public:
    static void Describe(TypeBuilder<FollowHero>& type) { FIELDS(type, distance); }

    void OnCreated() override;
    void OnFrame() override;

private:
    float distance = 7;
    float second = 1; // until the next look
    Ref<Unit> unit;
};
