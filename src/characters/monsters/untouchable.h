// Curses on legs: nobody can aim at them or hurt them. They go their own way, through everybody, and strike the hero
// when he comes within their range. Whoever summoned them takes them away.
#pragma once

#include "characters/monsters/monster.h"

class Untouchable : public Monster
{
public:
    bool IsNotTargetAble() const override { return true; }
    void FindMonster() override {}
    void OnTriggerEnter2DWithUnit(Collider& other) override;
    void OnPhysicsStep() override;

protected:
    virtual Vec2 GetWay() const = 0;                    // units a second
    virtual float GetShare() const { return Value(1); } // percent of the hero's hit points that a touch takes
    virtual void Touched() {}
};

// Follows the hero until it has touched him once.
class Chaser : public Untouchable
{
protected:
    explicit Chaser(float newSpeed) : speed(newSpeed) {}
    Vec2 GetWay() const override;
    void Touched() override { Dead(); }

private:
    const float speed;
};
