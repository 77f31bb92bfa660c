// Shots that fly somewhere. Their motions run in scaled time.
#pragma once

#include "battle/projectiles/project_tile.h"

class Animator;

// In an arc, after a target that moves.
class ProjectTile_Arrow : public ProjectTile
{
public:
    static void Describe(TypeBuilder<ProjectTile_Arrow>& type);

    void Shoot(BattleEntity* target, Action end); // a dead target is hit where it was last seen
    void Shoot(Vec2 vTarget, Action end);
    void Play(const std::string& animName);

    virtual void OnFinished(const Action& end); // it has arrived; the caller hides it

protected:
    float speed = 8; // units a second
    float arcHeight = 2;
    Ref<Animator> anim;

private:
    void Shoot(std::function<Vec2()> target, Action end);
};

// Straight after its target, in a given time; hides on arrival.
class ProjectTile_Target : public ProjectTile
{
public:
    // A target that died on the way is hit where it was last seen: onFinished decides whether that counts.
    void SetTarget(BattleEntity* target, Vec2 vStart, float duration, Action onFinished);

    virtual void OnFinished(const Action& onFinished);
};

// Plays "Boom" on arrival, which hides it.
class ProjectTile_Target_Boom : public ProjectTile_Target
{
public:
    static void Describe(TypeBuilder<ProjectTile_Target_Boom>& type);

    void OnFinished(const Action& onFinished) override;

protected:
    Ref<Animator> animator;
};

// To a point, reporting every fighter on the way; hides there.
class ProjectTile_Shoot : public ProjectTile
{
public:
    void Shoot(Vec2 vTarget, float time, Ease ease, OnFighter newOnTriggered);
    void ForceComplete(bool atTarget); // ends the flight there and hides, or stops where it is

    void OnTriggerEnter(Collider& own, Collider& other) override;

protected:
    OnFighter onTriggered;
};

class ProjectTile_Shoot_Animator : public ProjectTile_Shoot
{
public:
    static void Describe(TypeBuilder<ProjectTile_Shoot_Animator>& type);

    void Play(const std::string& animName);

protected:
    Ref<Animator> animator;
};
