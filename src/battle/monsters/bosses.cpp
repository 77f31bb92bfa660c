/*
 * Holds attack steps that bosses share: a hit by share of health, a spread of shots, a call for
 * helpers and a warning with something to follow.
 */
#include "battle/monsters/bosses.h"

#include "battle/effects/effect_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/random/random.h"

void Bosses::StrikeShare(Unit& boss, BattleEntity& enemy)
{
    SetDamageInfo info = boss.GetAttInfo(&enemy);
    // The share is taken of full health, not of what is left: 3000 hit points and a value of 20
    // make 600.
    info.dmg = enemy.GetFullHp() * boss.Value(2) / 100;
    boss.Hit(enemy, info);
}

void Bosses::Shoot(Unit& boss, const Star& star, std::span<const Vec2> directions, Shots::OnEnemy touched)
{
    const Vec2 center = boss.GetPos();
    for (const Vec2 direction : directions)
        Shots::Straight(
            boss, {star.type, center + direction * star.from, center + direction * star.to, star.seconds, star.enemy},
            touched);
}

void Bosses::Summon(Unit& boss, UnitType type, float radius, std::function<void(BattleEntity&)> summoned)
{
    UnitManager::SummonMonster(type, boss.team, boss.GetPos() + Random::InDisc() * radius, {}, std::move(summoned));
}

void Bosses::Warn(Unit& boss, Ef_Type sign, Vec2 at, std::function<void(Unit& boss)> then)
{
    EffectBase* warning = EffectManager::CreateAt(sign, at);
    if (!warning)
        return;
    // The boss may be gone when the effect calls back, so a Ref is kept and tested.
    warning->AddCallBack([self = Ref(boss), then = std::move(then)] {
        if (self)
            then(*self);
    });
}
