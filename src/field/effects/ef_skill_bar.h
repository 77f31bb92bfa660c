// Ef_SkillBar: a gauge on a fighter.
#pragma once

#include "engine/drawing/sprite.h"

class Ef_SkillBar final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_SkillBar>& type);

    void SetValue(float value); // 1 is full

    void OnCreated() override;

private:
    Ref<Sprite> bar;
    float fInitialScale = 1;
};
