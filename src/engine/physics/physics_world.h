// PhysicsWorld: keeps colliders and bodies in line with their objects, and moves the solid ones with Box2D.
//
// A body turns never, so its Box2D body has no angle: turned and scaled shapes are written into its fixtures. A solid
// collider without a Body has a static Box2D body of its own. Triggers don't go through Box2D: it reports no
// contact between two bodies that don't move by its forces, nor when a shape is switched on or off inside another, and
// battles are made of both. Overlaps finds them.
//
// Questions must not change a battle, and Box2D's results depend on when and in which order it hears of things. So
// whatever has changed is taken in twice: by Overlaps before each answer, and by Box2D only in a step.
#pragma once

#include "engine/physics/body.h"
#include "engine/physics/overlaps.h"

class PhysicsWorld
{
public:
    static void Update(); // Overlaps takes in what has moved or changed since the last call
    static void Step();   // the main loop's, after the OnPhysicsStep hooks

    static void ListChanged(Collider& collider);
    static void RemoveFixture(Collider& collider);
    static const Shape* ShapeOf(const Collider& collider); // none while it is off
    static bool MayMeet(const Collider& a, const Collider& b);

    static void Add(Body& body);
    static void Remove(Body& body);
    static void SetMass(Body& body);

private:
    static void UpdateSolids();
    static void MoveBodies();
    static void ReportBumps();
    static Body* BodyOf(const Collider& collider);
    static void Bind(Collider& collider);
    static void Refresh(Collider& collider);
    static void Solidify(Collider& collider);
    static void AddFixture(Collider& collider, const Overlaps::Entry& entry);
    static void ListColliders(Body& body);
    static void Follow(Body& body);
};
