#include "battle/projectiles/project_tile.h"

#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/animation/animator.h"

void ProjectTile::Describe(TypeBuilder<ProjectTile>& type)
{
    type.Operation("Hide", &ProjectTile::Hide);
}

void ProjectTile::Show(ProjectTileType newType)
{
    type = newType;
    object->SetLocalRotation(0);
    object->SetLocalScale(vOriginSize);
    object->SetActive(true);
}

void ProjectTile::Hide()
{
    if (!IsActive())
        return;
    motion.Kill();
    timer.Stop();
    object->SetActive(false);
    ProjectTileManager::Return(*this);
}

void ProjectTile::Look(Vec2 direction, Vec2 axis)
{
    if (direction != Vec2{})
        object->SetRotation(direction.Angle() - axis.Angle());
}

void ProjectTile::Play(const std::string& animName)
{
    if (auto* animator = object->Get<Animator>())
        animator->Play(animName);
}

void ProjectTile::Fly(Tween newMotion)
{
    motion.Kill();
    motion = std::move(newMotion);
}

void ProjectTile::Call(Action action)
{
    if (action)
        action();
}

void ProjectTile::Report(const Collider& touched, const OnFighter& to)
{
    BattleEntity* fighter = UnitManager::GetUnitByCollider(touched);
    if (const OnFighter report = to; fighter && report)
        report(fighter);
}
