// ProjectTile: a shot, a thrown thing or an area. It moves, and tells its owner whom it touches; what that does to them
// is the owner's business.
//
//     auto* shot = ProjectTileManager::Create<ProjectTile_Target>(ProjectTileType::Unit_05_Ef);
//     shot->SetTarget(enemy, GetPos(), 0.3f, [=] { … });
//
// Projectiles are pooled: Hide ends a flight with all that belongs to it, its motion and its timers included.
#pragma once

#include "battle/fighters/team.h"
#include "battle/projectiles/project_tile_type.h"
#include "engine/objects/component.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"

#include <functional>

class BattleEntity;

class ProjectTile : public Component
{
public:
    using Action = std::function<void()>;
    using OnFighter = std::function<void(BattleEntity*)>;

    static void Describe(TypeBuilder<ProjectTile>& type);

    ProjectTileType type{};
    Team team{}; // who fired it

    virtual void Show(ProjectTileType newType);
    virtual void Hide(); // on an idle one nothing happens

    Vec2 GetPos() const { return object->Position(); }
    void SetPos(Vec2 position) { object->SetPosition(position); }
    void Look(Vec2 direction) { object->LookAlong(direction); } // +x goes there
    void Look(Vec2 direction, Vec2 axis) { object->SetRotation(direction.Angle() - axis.Angle()); }
    void SetScale(Vec2 scale) { object->SetLocalScale(scale); }
    void SetScale(float scale) { object->SetLocalScale(scale); }
    void MultiplyScale(float scale) { object->SetLocalScale(vOriginSize * scale); } // of its template's size
    void SetActivate(bool active) { object->SetActive(active); }
    bool IsActive() const { return object->ActiveSelf(); }

    void OnCreated() override { vOriginSize = object->LocalScale(); }

protected:
    // What a flight consists of; both end with it.
    void Fly(Tween newMotion); // in place of the motion before
    Tween motion;
    Timer timer;

    Vec2 vOriginSize;
};
