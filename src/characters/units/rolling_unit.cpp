/*
 * Keeps a unit rolling on a straight course: vDir holds the heading, each physics step turns it
 * into velocity, and a wall or the end of a recall has the subclass's Aim choose anew.
 */
#include "characters/units/rolling_unit.h"

#include "battle/roster/unit_manager.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"

void RollingUnit::Head(Vec2 way)
{
    vDir = way.Normalized();
    Look(vDir);
}

void RollingUnit::OnPhysicsStep()
{
    // A lock only zeroes the velocity; vDir stays, so the unit later rolls on the same way.
    rg->SetVelocity(IsLock() ? Vec2{} : vDir * GetMoveSpeed());
}

void RollingUnit::RecallToHero()
{
    vReCall = UnitManager::GetHeroPosition(team);
    Head(vReCall - GetPos());
    SetState(State::Move_Force);
}

// Takes aim anew: otherwise it would only go to and fro on the line through the hero, called back from each wall.
void RollingUnit::RecallToHeroEnd()
{
    SpecialUnit::RecallToHeroEnd();
    Aim();
}

void RollingUnit::OnWall()
{
    Aim();
    PlaySound_Etc_1();
}

void RollingUnit::OnTriggerEnter(Collider&, Collider& other)
{
    const std::string& tag = other.object->tag;
    // During a recall walls are ignored, as a new aim could replace the heading to the hero.
    if (GetState() != State::Move_Force && (tag == "Wall" || tag == "Obstacle"))
        OnWall();
}

void RollingUnit::OnTriggerEnter2DWithUnit(Collider& other)
{
    SpecialUnit::OnTriggerEnter2DWithUnit(other);
    BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (IsLock() || !fighter || fighter->team == team)
        return;
    Touch(*fighter);
    PlaySound_Attack();
}
