/*
 * Carries the common life of a pooled projectile. Show resets and activates it, Fly gives it a
 * motion, touches go to the owner's callbacks, and Hide stops the motion and timer and returns it
 * to the manager. The type stored by Show tells the manager which pool it goes back to.
 */
#include "battle/projectiles/project_tile.h"

#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/animation/animator.h"

const AtStart projectTiles{[] { Types::Add<ProjectTile>(); }};

void ProjectTile::Describe(TypeBuilder<ProjectTile>& type)
{
    OPERATIONS(type, Hide);
}

void ProjectTile::OnCreated()
{
    // Read once, before a flight can change the scale; Show and MultiplyScale both start from it.
    vOriginSize = object->LocalScale();
    look = object->Find("look");
}

void ProjectTile::Show(ProjectTileType newType)
{
    type = newType;
    object->SetLocalRotation(0);
    object->SetLocalScale(vOriginSize);
    Lift(0);
    object->SetActive(true);
}

void ProjectTile::Hide()
{
    // Without this check a second Hide would return the same projectile to the pool twice.
    if (!IsActive())
        return;
    motion.Kill();
    timer.Stop();
    object->SetActive(false);
    ProjectTileManager::Return(*this);
}

void ProjectTile::Look(Vec2 direction, Vec2 axis)
{
    // A zero vector has no angle, so the present turn is kept.
    if (direction != Vec2{})
        object->SetRotation(direction.Angle() - axis.Angle());
}

void ProjectTile::Play(const std::string& animName)
{
    if (auto* animator = object->GetBelow<Animator>())
        animator->Play(animName);
}

void ProjectTile::Fly(Tween newMotion)
{
    motion.Kill();
    motion = std::move(newMotion);
}

void ProjectTile::Lift(float height)
{
    if (look)
        look->SetPosition(GetPos() + Vec2{0, height});
}

void ProjectTile::SetTrigger2D(OnFighter newOnTriggered, OnFighter newOnTriggeredExit)
{
    onTriggered = std::move(newOnTriggered);
    onTriggeredExit = std::move(newOnTriggeredExit);
}

void ProjectTile::OnTriggerEnter(Collider&, Collider& other)
{
    // Colliders that belong to no fighter are ignored.
    if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other))
        Call(onTriggered, fighter);
}

void ProjectTile::OnTriggerExit(Collider&, Collider& other)
{
    if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other))
        Call(onTriggeredExit, fighter);
}
