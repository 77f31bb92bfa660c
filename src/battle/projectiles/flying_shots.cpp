/*
 * Flies projectiles to a fighter or a point with tweens. Each flight is handed to Fly, which
 * replaces the one before, and its completion leads to OnFinished or Hide. Arrows and target shots
 * read the aim anew at each step and keep the last position seen, so they still arrive when the
 * fighter is gone.
 */
#include "battle/projectiles/flying_shots.h"

#include "battle/fighters/battle_entity.h"

#include <numbers>

const AtStart flyingShots{[] {
    Types::Add<ProjectTile_Arrow, ProjectTile_Shoot, ProjectTile_Shoot_Animator, ProjectTile_Target,
               ProjectTile_Target_Boom>();
}};

constexpr float kChest = 0.45f; // over the feet

// ---- ProjectTile_Arrow

void ProjectTile_Arrow::Describe(TypeBuilder<ProjectTile_Arrow>& type)
{
    type.Base<ProjectTile>();
    FIELDS(type, speed, arcHeight);
}

void ProjectTile_Arrow::Shoot(BattleEntity* target, Action end)
{
    if (!target)
        return Hide();
    // The closure is mutable because it keeps the last position between calls; it starts with the
    // one at the moment of the shot.
    std::function<Vec2()> lastSeen = [fighter = FighterRef(target), seen = target->GetTargetPos()]() mutable {
        if (fighter && !fighter->IsDead())
            seen = fighter->GetTargetPos();
        return seen;
    };
    Shoot(std::move(lastSeen), kChest, std::move(end));
}

void ProjectTile_Arrow::Shoot(Vec2 vTarget, Action end)
{
    Shoot([vTarget] { return vTarget; }, 0, std::move(end));
}

void ProjectTile_Arrow::Shoot(std::function<Vec2()> target, float lift, Action end)
{
    const Vec2 start = GetPos();
    // The time is fixed by the distance at the start: 16 units at speed 8 take 2 seconds, even if
    // the target then moves away.
    const float seconds = Distance(start, target()) / speed;
    const auto fly = [this, start, lift, target = std::move(target)](float progress) {
        // The sine is 0 at both ends and 1 halfway, so an arcHeight of 2 raises the middle of the
        // path by 2 units.
        const float height = std::sin(progress * std::numbers::pi_v<float>) * arcHeight;
        const Vec2 next = Lerp(start, target(), progress) + Vec2{0, height};
        // This has to come before SetPos, as it turns the arrow along the step from the old
        // position to the new one.
        Look(next - GetPos());
        SetPos(next);
        Lift(lift * progress);
    };
    Fly(Tween::Value(this, 0, 1, seconds, fly).Ease(Ease::Linear).OnComplete([this, end = std::move(end)] {
        OnFinished(end);
    }));
}

// Takes the action by value, since the action may start a new flight and so replace the tween that
// held it.
void ProjectTile_Arrow::OnFinished(Action end)
{
    if (end)
        end();
    else
        Hide();
}

// ---- ProjectTile_Target

void ProjectTile_Target::SetTarget(BattleEntity* target, Vec2 vStart, float duration, Action onFinished, float height)
{
    SetPos(vStart);
    const auto fly = [this, vStart, height, fighter = FighterRef(target),
                      vPrevious = target->GetTargetPos()](float progress) mutable {
        if (fighter)
            vPrevious = fighter->GetTargetPos();
        SetPos(Lerp(vStart, vPrevious, progress));
        // Only the picture sinks or rises from the starting height to kChest; the object itself
        // keeps to the line.
        Lift(std::lerp(height, kChest, progress));
    };
    Fly(Tween::Value(this, 0, 1, duration, fly)
            .Ease(Ease::Linear)
            .OnComplete([this, onFinished = std::move(onFinished)] { OnFinished(onFinished); }));
}

void ProjectTile_Target::OnFinished(Action onFinished)
{
    // Hidden before the call, so that a flight begun by the action isn't ended here.
    Hide();
    Call(std::move(onFinished));
}

void ProjectTile_Target_Boom::OnFinished(Action onFinished)
{
    Play("Boom");
    Call(std::move(onFinished));
}

// ---- ProjectTile_Shoot

void ProjectTile_Shoot::Shoot(Vec2 vTarget, float time, Ease ease, OnFighter newOnTriggered)
{
    onTriggered = std::move(newOnTriggered);
    Fly(Tween::Move(object, vTarget, time).Ease(ease).OnComplete([this] { Hide(); }));
}

void ProjectTile_Shoot::ForceComplete(bool atTarget)
{
    if (atTarget)
        motion.Complete();
    else
        motion.Kill();
}
