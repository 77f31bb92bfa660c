// Unit_On_Preview: animates a unit's model that is only there to be seen, as in the buff offers, also while the game is
// paused: after a moment of standing it walks and strikes in random order.
#pragma once

#include "engine/animation/animator.h"

class Unit_On_Preview final : public Component
{
public:
    static void Describe(TypeBuilder<Unit_On_Preview>& type);

    void PlayRandomAnimation();
    void Play(const std::string& state); // this state, and no more random ones

    void Animation_Attack() {} // its attacks hit nobody

    void OnCreated() override { animator = object->GetBelow<Animator>(); }
    void OnFrame() override;

private:
    Ref<Animator> animator;
    bool atRandom = false;
    float second = 0; // left in the current state
};
