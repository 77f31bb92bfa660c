/*
 * Runs an area that lasts for a time and reports at intervals who is inside. Trigger events pass
 * colliders in and out of the area, while each frame counts the duration down and steps the ticks.
 */
#include "battle/projectiles/contact_areas.h"

const AtStart contactAreas{
    [] { Types::Add<ProjectTile_Collider2D, ProjectTile_Collider2D_Animator, ProjectTile_Collider2D_PerSecond>(); }};

void ProjectTile_Collider2D_PerSecond::Describe(TypeBuilder<ProjectTile_Collider2D_PerSecond>& type)
{
    type.Base<ProjectTile>();
    FIELDS(type, duration, tick);
}

void ProjectTile_Collider2D_PerSecond::OnCreated()
{
    ProjectTile::OnCreated();
    // Setters may change both numbers during a flight, so the template's are kept for Show to
    // restore.
    templateDuration = duration;
    templateTick = tick;
}

void ProjectTile_Collider2D_PerSecond::Show(ProjectTileType newType)
{
    duration = templateDuration;
    tick = templateTick;
    area.Clear();
    ProjectTile::Show(newType);
}

void ProjectTile_Collider2D_PerSecond::OnFrame()
{
    // A duration that starts at 0 skips the countdown and never ends.
    if (duration > 0 && (duration -= Time::Delta()) <= 0) {
        area.Clear();
        return Kill();
    }
    area.Step(tick, callBack);
}

void ProjectTile_Collider2D_PerSecond::OnTriggerEnter(Collider&, Collider& other)
{
    area.Enter(other);
}

void ProjectTile_Collider2D_PerSecond::OnTriggerExit(Collider&, Collider& other)
{
    area.Exit(other);
}
