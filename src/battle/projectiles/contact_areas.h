// Areas that tell who is inside them. Their owners place them; their clips or owners move and hide them.
#pragma once

#include "battle/projectiles/project_tile.h"
#include "field/effects/ticking_area.h"

// Reports fighters that enter and leave.
class ProjectTile_Collider2D : public ProjectTile
{
};

// The same, with clips that its owner plays.
class ProjectTile_Collider2D_Animator : public ProjectTile_Collider2D
{
};

// Reports each fighter inside at once and then every `tick` seconds.
class ProjectTile_Collider2D_PerSecond : public ProjectTile
{
public:
    static void Describe(TypeBuilder<ProjectTile_Collider2D_PerSecond>& type);

    float duration = 0; // seconds left; 0 is endless. Each flight begins with the template's numbers
    float tick = 1;

    void SetDuration(float seconds) { duration = seconds; }
    void SetTick(float seconds) { tick = seconds; }
    void SetTrigger(TickingArea::Report newCallBack) { callBack = std::move(newCallBack); }

    void Show(ProjectTileType newType) override;
    virtual void Kill() { Hide(); } // its time is over

    void OnCreated() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    TickingArea area;
    TickingArea::Report callBack;
    float templateDuration = 0, templateTick = 1;
};
