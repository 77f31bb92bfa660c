// Crowd control: what changes one fighter for a while. A record has a kind and, where several causes may add up, a
// source; a second record of the same kind and source strengthens the first.
//
//     enemy->AddCC(CC::Stun(2));
//     enemy->AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_BySUnit15, 3, -30));
#pragma once

#include "engine/math/vec2.h"
#include "engine/objects/ref.h"

#include <cstdint>
#include <vector>

class BattleEntity;

// Kinds, each followed by the sources of its records. Records that need no source have 0.
enum class CrowdControl : int32_t
{
    Att,
    AttUpBySUnit05,
    AttUpByHero101,
    AttUpByRevival,
    AttUpByItem215,
    AttUpByRecall,
    AttUpByHero104,
    AttUpByHero102,
    AttUp_When_Merge,
    AttUp_BySynergy11,

    Aspd,
    Aspd_BySUnit15,
    Aspd_ByHero201,
    Aspd_ByHero204_Dead,
    Aspd_BySUnit22,
    Aspd_BySUnit30,
    AspdDown_ByStat,
    Aspd_ByBarrelBroken,
    AspdDown_ByHero102,
    Aspd_BySUnit12,
    Aspd_BySUnitGhost,
    AspdDown_ByHero,
    AspdDown_ByHero_Ice,
    AspdDown_ByHeroJellyPunch,
    AspdUp_ByAdrenaline,
    AspdDown_ByHero305,
    AspdDown_ByHero206,
    AspdDown_BySUnit18,
    AspdUp_When_Merge,

    Cri,
    Cri_ByHero101_3,
    Cri_ByHero105_3,

    ProjectTileUp,
    ProjectTileUp_ByHero201_3,

    Stun,

    Slow,
    Slow_ByStat,
    Slow_Duration_Up_ByStat,
    Slow_BySUnit15,
    Slow_BySUnit22,
    Slow_BySUnit30,
    Fast_BySUnit06,
    Slow_BySUnitGhost,
    Slow_ByMushroom,
    Slow_ByHero305,
    Slow_ByHero305_Jelly,
    Slow_ByHero206,
    Slow_BySUnit18,
    Slow_ByA141,
    Slow_ByHero314,

    Poison,
    Poison_ByHero314,

    Bleed,
    Bleed_ByStat,
    Bleed_ByUnit09,
    Bleed_BySUnit05,
    Bleed_BySUnit18,
    Bleed_BySUnit24,
    Bleed_ByItem215,
    Bleed_ByA141,
    Bleed_ByHeroBlackHole,
    Bleed_ByHero303,
    Bleed_ByHero305,

    ReduceDmg,
    ReduceDmg_ByStat,
    ReduceDmg_BySUnit06,

    KnockBack,

    Taunt,
};

struct CC
{
    CrowdControl type{};
    int id = 0;         // source
    float duration = 0; // seconds left; 0 or less stays until it is removed
    float value = 0;    // percent; see GetCCValue
    int stack = 1;      // records merged into this one

    Vec2 vKnock{};                // KnockBack: where to
    Ref<BattleEntity> target{};   // Taunt: whom to attack …
    int life = 0;                 // … while its life counter is this
    Ref<BattleEntity> attacker{}; // Poison

    static CC Of(CrowdControl type, CrowdControl source, float duration, float value);
    static CC Stun(float duration);
    static CC KnockBack(Vec2 direction, float duration);
    static CC Taunt(float duration, BattleEntity& target);
    static CC Poison(CrowdControl source, float duration, float damageTaken, BattleEntity* attacker);

    // Keeps the larger strength and the longer time. Of equally strong ones, the new one's value stays.
    void Add(const CC& other);
    bool Flow(float deltaTime); // true when it is over
    bool IsHarm() const;
    BattleEntity* GetTarget() const; // none once it has fallen
};
