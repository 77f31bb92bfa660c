/*
 * Plays the animations of a model on show, counting real time so that it also moves during a
 * pause.
 */
#include "hud/unit_on_preview.h"

#include "engine/time/time.h"

#include <random>

const AtStart unitOnPreview{[] { Types::Add<Unit_On_Preview>(); }};

void Unit_On_Preview::Describe(TypeBuilder<Unit_On_Preview>& type)
{
    OPERATIONS(type, Animation_Attack);
}

void Unit_On_Preview::PlayRandomAnimation()
{
    Play("Idle");
    // Set after Play, which ends the random mode.
    atRandom = true;
    second = 2;
}

void Unit_On_Preview::Play(const std::string& state)
{
    atRandom = false;
    if (animator)
        animator->Play(state);
}

void Unit_On_Preview::OnFrame()
{
    if (!atRandom || (second -= Time::RealDelta()) > 0)
        return;
    static std::minstd_rand random; // apart from the random numbers that decide battles
    // Seven times in ten it walks for 3 seconds, otherwise it attacks for 1.
    const bool walks = std::bernoulli_distribution(0.7)(random);
    Play(walks ? "Move" : "Attack");
    atRandom = true;
    second = walks ? 3 : 1;
}
