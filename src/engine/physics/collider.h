// Collider: a circle, an upright box or a convex polygon on an object, following its place and scale at any time.
//
//     <Collider circle="0.5"/>                                       solid: pushes and is pushed
//     <Collider circle="1" trigger="true" excludes="Etc"/>           trigger: only reports who is inside
//     <Collider box="2,1" offset="0,0.5"/>   <Collider polygon="0,0; 2,0; 1,1"/>
//
// It belongs to the nearest Body above it. Without one it stands still as an obstacle, or moves with its object.
// Two colliders meet when the layer table lets their layers meet, neither excludes the other's layer, and they belong
// to different bodies (or objects). A shape of no size meets nothing.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/layers.h"
#include "engine/templates/type.h"

class b2Fixture;
struct Shape;

struct BumpPoint
{
    Vec2 position;
    Vec2 normal; // of the other's surface, towards the own collider
};

class Collider final : public Component
{
public:
    static void Describe(TypeBuilder<Collider>& type);

    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool isTrigger);
    void SetBounce(float newBounce); // 0 stops, 1 keeps the speed; the livelier of two counts
    void SetExcludes(LayerMask layers);
    LayerMask Meets() const { return {Layers::Meeting(object->Layer()) & ~excludes.bits}; }

    // The object whose components hear of contacts: the own one unless another is set; none when that one is gone.
    Object* Receiver() const { return receiver.Id() ? receiver.Get() : object; }
    void SetReceiver(Object* newReceiver) { receiver = newReceiver; }

    // Size in the object's own units.
    float Radius() const { return circle; }
    Vec2 Size() const { return box; }
    void SetRadius(float radius); // turns it into a circle
    void SetSize(Vec2 size);      // turns it into a box
    void SetOffset(Vec2 newOffset);

    // Size in the world. A circle takes the larger scale of both axes.
    Vec2 WorldCenter() const;
    float WorldRadius() const;
    void SetWorldRadius(float radius);
    void SetWorldSize(Vec2 size);

    std::vector<Collider*> Contacts() const; // present contacts of which either side is a trigger, by age

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnRemoved() override;
    void OnParentChanged() override;

private:
    friend class PhysicsWorld;

    void Changed();
    Shape InWorld() const;

    float circle = 0;
    Vec2 box;
    std::vector<Vec2> polygon;
    Vec2 offset;
    bool trigger = false;
    float bounce = 0;
    LayerMask excludes;
    Ref<Object> receiver;

    int slot = -1;                                       // in Overlaps, while it is on
    b2Fixture* fixture = nullptr;                        // while it is on and solid
    uint32_t solidLayer = 0, solidMeets = 0;             // what Box2D last heard of both
    bool unread = false, changed = false, moved = false; // listed in PhysicsWorld
};
