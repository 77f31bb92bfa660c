#pragma once

#include "engine/math/vec2.h"
#include "engine/time/time.h"

// The live numbers of one spawn of a fighter, before crowd control.
struct BattleData
{
    float fullHp = 0;
    float hp = 0;
    float att = 0;
    float moveSpeed = 0; // units a second
    float aspd = 0;      // seconds between two attacks
    float coolTime = 0;  // seconds until the next attack may start
    float range = 0;
    float cri = 0;    // percent
    float criDmg = 0; // percent on top of a plain hit

    void TimeFlow()
    {
        if (coolTime > 0)
            coolTime -= Time::Delta();
    }
    void Reset() { hp = fullHp; }
    float GetHpRatio() const { return AboutEqual(fullHp, 0) ? 1 : hp / fullHp; }
    bool Is_Dead() const { return hp <= 0; }
};
