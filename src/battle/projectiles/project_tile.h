// ProjectTile: a shot, a thrown thing or an area. It moves, and tells its owner whom it touches; what that does to them
// is the owner's business.
//
//     auto* shot = ProjectTileManager::Create<ProjectTile_Target>(ProjectTileType::Unit_05_Ef);
//     shot->SetTarget(enemy, GetPos(), 0.3f, [=] { … });
//
// Projectiles are pooled. Show begins a flight with the template's size and turn; Hide ends it with all that belongs to
// it, its motion and its timer included. Owners' actions may hide a projectile and have it in flight again before they
// return, so they are called through a copy.
#pragma once

#include "battle/projectiles/project_tile_type.h"
#include "engine/call.h"
#include "engine/objects/component.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"
#include "field/records/team.h"

#include <functional>

class BattleEntity;

class ProjectTile : public Component
{
public:
    using Action = std::function<void()>;
    using OnFighter = std::function<void(BattleEntity*)>;

    static void Describe(TypeBuilder<ProjectTile>& type);

    Team team{}; // who fired it

    virtual void Show(ProjectTileType newType);
    virtual void Hide(); // nothing happens on an idle one

    ProjectTileType GetProjectTileType() const { return type; }
    Vec2 GetPos() const { return object->Position(); }
    void SetPos(Vec2 position) { object->SetPosition(position); }
    void Look(Vec2 direction) { Look(direction, {1, 0}); }
    void Look(Vec2 direction, Vec2 axis); // turns its `axis` that way; does nothing without a direction
    void SetScale(Vec2 scale) { object->SetLocalScale(scale); }
    void SetScale(float scale) { object->SetLocalScale(scale); }
    void MultiplyScale(float scale) { object->SetLocalScale(vOriginSize * scale); } // relative to its template's
    void Lift(float height); // only the picture: fighters stand on their feet, but are hit in the chest
    void SetActivate(bool active) { object->SetActive(active); }
    bool IsActive() const { return object->ActiveSelf(); }

    virtual void Play(const std::string& animName);                                 // a clip of its animator
    void SetTrigger2D(OnFighter newOnTriggered, OnFighter newOnTriggeredExit = {}); // called with whom it touches

    void OnCreated() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

protected:
    void Fly(Tween newMotion); // in place of the motion before

    OnFighter onTriggered, onTriggeredExit;
    Tween motion;
    Timer timer;
    Vec2 vOriginSize;

private:
    Ref<Object> look; // its picture
    ProjectTileType type{};
};
