/*
 * Changes how some monsters move. A flyer follows no path: FindEnemy sets the target, GetWay turns
 * it into a direction, and each physics step turns that into a velocity. Rooted ones are held by
 * their mass, and wayside ones also make their collider a trigger.
 */
#include "characters/monsters/monster_ways.h"

#include "battle/maps/map_manager.h"
#include "engine/lists.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"

const AtStart monsterWays{[] { Types::Add<Monster_Fly, Monster_Range>(); }};

void Monster_Fly::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    Monster::SetUnit(newType, newTeam, extra);
    circleCollider2D->SetTrigger(true);
}

void Monster_Fly::UpdateUnit()
{
    Monster::UpdateUnit();
    if (GetState() == State::Idle)
        SetState(State::Move);
}

void Monster_Fly::FindEnemy()
{
    target = FindNearest();
    if (GetValidRangeUnits().empty())
        SetState(State::Move);
}

Vec2 Monster_Fly::GetWay() const
{
    if (const BattleEntity* enemy = target) {
        const bool isReached = Contains(rangeUnits, enemy, &FighterRef::Get);
        // Zero stops it once the target is in range.
        return isReached ? Vec2{} : enemy->GetPos() - GetPos();
    }
    const Map* map = MapManager::GetMap();
    const auto nexus = map ? map->GetNexusPos() : std::nullopt;
    return nexus ? *nexus - GetPos() : Vec2{};
}

void Monster_Fly::OnPhysicsStep()
{
    Vec2 way;
    // A knock back is tested before the lock, so it moves the flyer even while IsLock holds.
    if (const CC* knockBack = GetCC(CrowdControl::KnockBack, 0); knockBack && GetState() == State::Move)
        way = knockBack->vKnock;
    else if (GetState() == State::Move && !IsLock()) {
        way = GetWay().Normalized();
        if (way != Vec2{})
            Look(way);
    }
    rg->SetVelocity(way.Normalized() * GetMoveSpeed());
}

void Monster_Rooted::SetState(State newState)
{
    constexpr float kRooted = 1e6f;
    Monster::SetState(newState);
    // Set after each state change, so it also replaces the 1000 that Monster::SetUnit gives a
    // boss.
    rg->SetMass(kRooted);
}

void Monster_Wayside::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    Monster_Rooted::SetUnit(newType, newTeam, extra);
    circleCollider2D->SetTrigger(true);
}
