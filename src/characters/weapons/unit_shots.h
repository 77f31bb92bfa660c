// Projectiles that certain units fire, beyond the common kinds.
#pragma once

#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"

// Flies on until its time is over, reporting every fighter it touches.
class Ef_Atk_SUnit_16_2 : public ProjectTile
{
public:
    void Shoot(Vec2 vDir, float speed);
    void SetDuration(float seconds);
};

class Ef_Atk_Weapon_181_3_Ef final : public Ef_Atk_SUnit_16_2
{
};

// Homing, and reports whom it touches on its way.
class Ef_Atk_SUnit_29_1 final : public ProjectTile_Target
{
};

// Slows enemies, in walking and attacking, while they stand in it.
class Ef_Atk_SUnit_30_2_1 final : public ProjectTile_Collider2D
{
public:
    float duration = 0; // seconds left

    void Set(bool strong);
    void SetDuration(float seconds) { duration = seconds; }

    void Hide() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    void Slow(BattleEntity& enemy) const;
    void Release(const Collider& other) const;
};

// An arrow whose owner is called when its explosion shows, not when it arrives.
class Ef_Atk_Unit_10_1 final : public ProjectTile_Arrow
{
public:
    static void Describe(TypeBuilder<Ef_Atk_Unit_10_1>& type);

    void OnFinished(Action end) override;
    void Animation_Boom() { Call(onBoom); }

private:
    Action onBoom;
};
