// Body: makes an object solid and movable, with the solid colliders on and below it. It never turns by itself, and
// nothing slows it down: there is no gravity, friction or damping. So a push lasts, too: to stand still, set a velocity
// or call Move in each step.
//
// Three ways to move it: a velocity, which lasts; Move, for the coming step only, stopped by walls and bodies;
// Teleport, or any change of the object's place, which nothing stops.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/type.h"

class b2Body;

class Body final : public Component
{
public:
    static void Describe(TypeBuilder<Body>& type);

    Vec2 Velocity() const { return velocity; }
    void SetVelocity(Vec2 newVelocity) { velocity = newVelocity; }
    void AddImpulse(Vec2 impulse) { velocity += impulse / mass; }
    void Move(Vec2 delta) { step = step.value_or(Vec2{}) + delta; } // 0 too: it stands still for the step
    void Teleport(Vec2 position) { object->SetPosition(position); }

    void SetMass(float newMass); // the heavier one pushes the lighter one aside

    // Not simulated, nothing moves it and its colliders meet nothing: a figure in a picture.
    bool Simulated() const { return simulated; }
    void SetSimulated(bool simulate);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class PhysicsWorld;

    float mass = 1;
    bool simulated = true;
    Vec2 velocity;
    std::optional<Vec2> step; // asked for by Move

    b2Body* solid = nullptr; // while it is on and simulated
    Vec2 known;              // the object's position that `solid` has
    bool moved = false;      // listed in PhysicsWorld
};
