// Crowd control: what changes one fighter for a while. A record has a kind and, where several causes may add up, a
// source; a second record of the same kind and source strengthens the first.
//
//     enemy->AddCC(CC::Stun(2));
//     enemy->AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_BySUnit15, 3, -30));
#pragma once

#include "engine/math/vec2.h"
#include "engine/objects/ref.h"

#include <cstdint>

class BattleEntity;
enum class CrowdControl : int32_t; // crowd_control.h names them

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
