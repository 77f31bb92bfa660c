// Ef_SkillBar: a gauge on a fighter.
#pragma once

#include "engine/drawing/sprite.h"

class Ef_SkillBar final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_SkillBar>& type) { FIELDS(type, bar); }

    // Scales the width only: with an initial scale of 2, a value of 0.25 gives 0.5. The value
    // isn't clamped.
    void SetValue(float value) // 1 is full
    {
        bar->object->SetLocalScale({fInitialScale * value, bar->object->LocalScale().y});
    }

    void OnCreated() override { fInitialScale = bar->object->LocalScale().x; }

private:
    Ref<Sprite> bar;
    // The bar's width when full, read once at creation.
    float fInitialScale = 1;
};
