// Areas that tell who is inside them. Owners place, move and hide them.
#pragma once

#include "battle/effects/ticking_area.h"
#include "battle/projectiles/project_tile.h"

class Animator;

// Reports fighters that enter and leave.
class ProjectTile_Collider2D : public ProjectTile
{
public:
    static void Describe(TypeBuilder<ProjectTile_Collider2D>& type);

    void SetTrigger2D(OnFighter newOnTriggered, OnFighter newOnTriggeredExit);

    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

protected:
    Ref<Collider> _collider2D;
    OnFighter onTriggered, onTriggeredExit;
};

class ProjectTile_Collider2D_Animator : public ProjectTile_Collider2D
{
public:
    static void Describe(TypeBuilder<ProjectTile_Collider2D_Animator>& type);

    virtual void Play(const std::string& animName);

protected:
    Ref<Animator> animator;
};

// Reports each fighter inside at once, then every `tick` seconds.
class ProjectTile_Collider2D_PerSecond : public ProjectTile
{
public:
    float duration = 0; // seconds left; 0 or less: until it is hidden
    float tick = 1;

    void SetDuration(float seconds) { duration = seconds; }
    void SetTick(float seconds) { tick = seconds; }
    void SetTrigger(TickingArea::Report newCallBack) { callBack = std::move(newCallBack); }

    void Show(ProjectTileType newType) override;
    void Hide() override;
    virtual void Kill() { Hide(); } // its time is over

    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    TickingArea area;
    TickingArea::Report callBack;
};
