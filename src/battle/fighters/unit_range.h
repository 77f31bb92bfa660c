// UnitRange: the range circle of a fighter. It reports the colliders that enter and leave it.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/layers.h"

#include <functional>

class UnitRange final : public Component
{
public:
    using Callback = std::function<void(Collider& other)>;

    static void Describe(TypeBuilder<UnitRange>& type);

    void SetCallBack(Callback onEnter, Callback onExit);
    void SetRange(float newRange) { object->SetLocalScale(newRange); }
    void SetActive(bool active); // the collider: whether it finds anything
    bool IsRangeActive() const;
    void ShowRange(bool show); // the circle's picture
    bool Contains(const Collider* other) const;
    void ExcludeLayer(LayerMask layers);

    void OnCreated() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    Ref<Collider> range;
    Ref<Object> rangeSprite;
    Callback entered, left;
};
