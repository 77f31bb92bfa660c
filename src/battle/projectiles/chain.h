// Chain: lightning that may leap on from each fighter that it strikes.
#pragma once

#include "engine/math/vec2.h"
#include "field/records/team.h"

#include <functional>

class BattleEntity;

struct Chain
{
    Team enemies;
    float leapPercent;                        // chance of each further leap
    float reach;                              // of one bolt
    std::function<void(BattleEntity*)> onHit; // may be none
    int leapsLeft = 30;                       // it has to end somewhere, as some enemies can't die

    void Start(Vec2 from, BattleEntity& to) const; // with its sound
    void Send(Vec2 from, BattleEntity& to) const;

private:
    void Strike(BattleEntity& struck) const;
};
