// Small things that templates of maps are made of.
#pragma once

#include "engine/drawing/sprite.h"
#include "field/ground/trigger_2d.h"

// Scenery that lets the hero be seen behind it.
class AlphaWithHero final : public Component
{
public:
    static void Describe(TypeBuilder<AlphaWithHero>& type) { FIELDS(type, spr); }

    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    Ref<Sprite> spr;
};

// An area that reports who enters.
class Gate final : public Component
{
public:
    static void Describe(TypeBuilder<Gate>& type) { FIELDS(type, trigger2D); }

    void EnableTrigger(bool enable) { trigger2D->EnableTrigger(enable); }
    void SetCallBack(Trigger2D::Callback entered) { trigger2D->SetCallBack(std::move(entered), {}); }
    Vec2 GetPos() const { return object->Position(); }

private:
    Ref<Trigger2D> trigger2D;
};

// Puts the walls of a hand-made map onto the grid.
class Map_Wave final : public Component
{
public:
    static void Describe(TypeBuilder<Map_Wave>& type) { OPERATIONS(type, Setting_NavObstacle); }

    void Setting_NavObstacle();
};

// Marks a part of a map as one phase.
class Map_Phase final : public Component
{
};
