/*
 * Tells PhysicsWorld when a body comes, goes or changes its mass or its simulated flag.
 */
#include "engine/physics/body.h"

#include "engine/physics/physics_world.h"

void Body::Describe(TypeBuilder<Body>& type)
{
    FIELDS(type, mass, simulated);
}

void Body::SetMass(float newMass)
{
    mass = newMass;
    PhysicsWorld::SetMass(*this);
}

void Body::SetSimulated(bool simulate)
{
    if (simulated == simulate)
        return;
    simulated = simulate;
    // While it is off, the flag alone changes; OnEnabled adds the body later.
    if (ActiveAndEnabled()) {
        PhysicsWorld::Remove(*this);
        PhysicsWorld::Add(*this);
    }
}

void Body::OnEnabled()
{
    object->reportsMotion = true;
    PhysicsWorld::Add(*this);
}

void Body::OnDisabled()
{
    PhysicsWorld::Remove(*this);
}
