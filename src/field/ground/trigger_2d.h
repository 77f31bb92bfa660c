// Trigger2D and Stay2D: a collider whose contacts go to callbacks, for map objects, effects and kinds of fighters.
#pragma once

#include "engine/physics/collider.h"

#include <functional>

class Trigger2D : public Component
{
public:
    using Callback = std::function<void(Collider& other)>;

    static void Describe(TypeBuilder<Trigger2D>& type);

    virtual void SetCallBack(Callback enter, Callback exit = {});
    Collider* GetCollider() const { return _collider; }
    void EnableTrigger(bool enable) { _collider->SetEnabled(enable); }
    void OnAndOff(); // off and on again, so that whoever is inside enters anew
    std::vector<Collider*> GetContacts() const { return _collider->Contacts(); }

    void SetSize(Vec2 size) { _collider->SetWorldSize(size); }
    Vec2 GetSize() const { return _collider->Size(); } // in the object's own units
    void SetRadius(float radius) { _collider->SetWorldRadius(radius); }
    float GetRadius() const { return _collider->WorldRadius(); }

    void OnCreated() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    Ref<Collider> _collider; // the object's own, unless the template names another
    Callback onTriggerEnter2D, onTriggerExit2D;
};

class Stay2D final : public Trigger2D
{
public:
    void SetStayCallBack(Callback stay, Callback exit);
    void OnTriggerStay(Collider& own, Collider& other) override;

private:
    Callback onTriggerStay2D;
};
