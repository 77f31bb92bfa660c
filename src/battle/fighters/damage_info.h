#pragma once

#include "engine/objects/ref.h"

class BattleEntity;

// A hit as its attacker sends it. Each target gets a copy of its own: the target's side rewrites it.
struct SetDamageInfo
{
    SetDamageInfo(BattleEntity* newAttacker, float newDmg);

    Ref<BattleEntity> attacker; // none for damage that nobody deals
    float dmg;
    bool isCri = false;          // only shown; the damage includes it
    bool execution = false;      // kills outright, except bosses
    float Execution_UnderHp = 0; // percent of hit points at or below which it kills; 0 = never
    float perDmg = 0;            // percent of the target's full hit points on top, except for bosses
    float perDmgOverHp = 0;      // from this percent of hit points up …
    float perDmgOverHpRatio = 0; // … this percent of the full ones on top
};

// What the hit did.
struct GetDamageInfo
{
    GetDamageInfo(BattleEntity* newTarget, float newDmg);

    Ref<BattleEntity> target;
    float dmg; // taken, at most the target's full hit points
    bool isDead = false;
    bool isKillCnt = false; // this very hit killed it
    bool isCri = false;
};
