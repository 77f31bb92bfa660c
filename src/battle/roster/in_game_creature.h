// InGame_Creature: the pet that follows the hero. It looks for him every few seconds and walks to where he was then.
#pragma once

#include "engine/navigation/navigation.h"
#include "engine/objects/component.h"
#include "rules/kelmir/kelmir_types.h"

class Animator;

class InGame_Creature final : public Component
{
public:
    void SetBody(KelmirType type); // which creature it is
    void OnFrame() override;

private:
    void Play(const char* state);

    Ref<Object> creature;
    Ref<Animator> animator;
    NavPath path;
    size_t cornerIndex = 0;
    float timer = 0; // until it looks for him again
};
