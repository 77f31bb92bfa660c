// Shots that fly to somebody or somewhere, in scaled time.
#pragma once

#include "battle/projectiles/project_tile.h"

// Flies in an arc. On arrival it calls its owner, who hides it or plays a clip that does; without an owner's action it
// hides by itself.
class ProjectTile_Arrow : public ProjectTile
{
public:
    static void Describe(TypeBuilder<ProjectTile_Arrow>& type);

    void Shoot(BattleEntity* target, Action end); // follows it; a dead one is hit where it was last seen
    void Shoot(Vec2 vTarget, Action end);

    virtual void OnFinished(Action end);

protected:
    float speed = 8; // units a second
    float arcHeight = 2;

private:
    void Shoot(std::function<Vec2()> target, float lift, Action end);
};

// Flies straight after its target, in a given time, and hides on arrival. A target that died on the way is hit where it
// was last seen: whether that counts is the owner's decision.
class ProjectTile_Target : public ProjectTile
{
public:
    // `height` is that of its picture over vStart.
    void SetTarget(BattleEntity* target, Vec2 vStart, float duration, Action onFinished, float height = 0);

    virtual void OnFinished(Action onFinished);
};

// Plays "Boom" on arrival, which hides it.
class ProjectTile_Target_Boom : public ProjectTile_Target
{
public:
    void OnFinished(Action onFinished) override;
};

// Flies to a point, where it hides. Reports every fighter on the way.
class ProjectTile_Shoot : public ProjectTile
{
public:
    void Shoot(Vec2 vTarget, float time, Ease ease, OnFighter newOnTriggered);
    void ForceComplete(bool atTarget); // ends the flight there, or stops where it is and stays
};

// The same, but it explodes where its owner stops it.
class ProjectTile_Shoot_Animator : public ProjectTile_Shoot
{
};
