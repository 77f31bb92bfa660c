/*
 * Behaviour of projectiles that need more than the common kinds offer: a shot with a set velocity
 * and lifetime, a zone that slows enemies, and an arrow that reports late. The zone is the
 * delicate one. Entering applies two effects, while leaving and Hide both go through Release,
 * which first looks for another zone of the same side.
 */
#include "characters/weapons/unit_shots.h"

#include "battle/fighters/battle_entity.h"
#include "battle/fighters/crowd_control.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "engine/physics/body.h"
#include "rules/stats/stat_type.h"

const AtStart unitShots{[] {
    Types::Add<Ef_Atk_SUnit_16_2, Ef_Atk_SUnit_29_1, Ef_Atk_SUnit_30_2_1, Ef_Atk_Unit_10_1, Ef_Atk_Weapon_181_3_Ef>();
}};

// ---- Ef_Atk_SUnit_16_2

void Ef_Atk_SUnit_16_2::Shoot(Vec2 vDir, float speed)
{
    // The direction isn't normalized here, so its length multiplies the speed: a unit vector with
    // speed 2 gives 2 units a second.
    object->Get<Body>()->SetVelocity(vDir * speed);
}

void Ef_Atk_SUnit_16_2::SetDuration(float seconds)
{
    // Without this, the timer of an earlier call would still run and could hide the shot too soon.
    timer.Stop();
    timer = After(this, seconds, [this] { Hide(); });
}

// ---- Ef_Atk_SUnit_30_2_1: the slow lasts until it is taken back, so whoever leaves, or is inside when the zone ends,
// is released. Zones overlap, and all of a side give the same slow: another zone that still holds a fighter keeps it.

void Ef_Atk_SUnit_30_2_1::Set(bool strong)
{
    Play(strong ? "Atk_2" : "Atk");
}

void Ef_Atk_SUnit_30_2_1::OnFrame()
{
    // A zone whose duration was never set starts from 0 and hides on its first frame.
    if ((duration -= Time::Delta()) <= 0)
        Hide();
}

void Ef_Atk_SUnit_30_2_1::Hide()
{
    // The contacts are copied before the base hides the zone, because afterwards they can no
    // longer be relied on to name those inside.
    const std::vector<Collider*> inside = object->GetBelow<Collider>()->Contacts();
    ProjectTile_Collider2D::Hide();
    for (const Collider* other : inside)
        Release(*other);
}

void Ef_Atk_SUnit_30_2_1::OnTriggerEnter(Collider& own, Collider& other)
{
    ProjectTile_Collider2D::OnTriggerEnter(own, other);
    if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other); fighter && fighter->GetTeam() != team)
        Slow(*fighter);
}

void Ef_Atk_SUnit_30_2_1::OnTriggerExit(Collider& own, Collider& other)
{
    ProjectTile_Collider2D::OnTriggerExit(own, other);
    Release(other);
}

void Ef_Atk_SUnit_30_2_1::Slow(BattleEntity& enemy) const
{
    // The unit's value and the side's bonus add up and are applied as a negative: 20 and 10 give
    // -30, for walking and attacking alike.
    const float value =
        UnitManager::GetData(UnitType::SUnit_30).GetValue(6) +
        StatManager::GetStatValueWithID(StatType::SUnit_30_1, team, static_cast<int>(UnitType::SUnit_30));
    enemy.AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_BySUnit30, 0, -value));
    enemy.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_BySUnit30, 0, -value));
}

void Ef_Atk_SUnit_30_2_1::Release(const Collider& other) const
{
    BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (!fighter || fighter->GetTeam() == team)
        return;
    // This zone may still be among the contacts while it ends, so it doesn't count as one that
    // holds the fighter.
    for (const Collider* contact : other.Contacts())
        if (const auto* zone = contact->object->GetAbove<Ef_Atk_SUnit_30_2_1>();
            zone && zone != this && zone->team == team)
            return;
    // Removed by the same identifiers that Slow used, so both methods have to change together.
    fighter->RemoveCC(CrowdControl::Slow, static_cast<int>(CrowdControl::Slow_BySUnit30));
    fighter->RemoveCC(CrowdControl::Aspd, static_cast<int>(CrowdControl::Aspd_BySUnit30));
}

// ---- Ef_Atk_Unit_10_1

void Ef_Atk_Unit_10_1::Describe(TypeBuilder<Ef_Atk_Unit_10_1>& type)
{
    type.Base<ProjectTile_Arrow>();
    OPERATIONS(type, Animation_Boom);
}

void Ef_Atk_Unit_10_1::OnFinished(Action end)
{
    // Kept before the animation starts, so that the action is in place when Animation_Boom calls
    // it.
    onBoom = std::move(end);
    Play("Boom");
}
