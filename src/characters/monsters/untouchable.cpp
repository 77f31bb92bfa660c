/*
 * Steers by GetWay at each physics step and, when a living hero of the other side is touched,
 * takes a share of his full hit points before Touched lets the subclass react.
 */
#include "characters/monsters/untouchable.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/physics/body.h"

void Untouchable::OnTriggerEnter2DWithUnit(Collider& other)
{
    BattleEntity* hero = UnitManager::GetUnitByCollider(other);
    if (!hero || hero->team == team || hero->IsDead() || hero->GetSort() != UnitSort::Hero)
        return;
    // With 200 full hit points and a share of 10, this is 20.
    Hit(*hero, {this, hero->GetFullHp() * GetShare() / 100});
    GameManager::Vibrate();
    Touched();
}

void Untouchable::OnPhysicsStep()
{
    const Vec2 way = IsLock() ? Vec2{} : GetWay();
    if (way != Vec2{})
        Look(way);
    rg->SetVelocity(way);
}

Vec2 Chaser::GetWay() const
{
    const BattleEntity* hero = UnitManager::GetHero();
    return hero && !hero->IsDead() ? (hero->GetPos() - GetPos()).Normalized() * speed : Vec2{};
}
