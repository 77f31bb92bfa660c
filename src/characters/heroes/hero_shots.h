// Projectiles of heroes, their weapons and their synergies, beyond the common kinds.
#pragma once

#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"

// Hops three times along its way and explodes on the first enemy or at the end. Its owner is called, with no fighter,
// when the explosion shows.
class Ef_Atk_Hero_305 final : public ProjectTile_Collider2D_Animator
{
public:
    static void Describe(TypeBuilder<Ef_Atk_Hero_305>& type);

    void Shoot(Vec2 vStartPos, Vec2 vDir);
    void EndAnimation_Boom();

    void Show(ProjectTileType newType) override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;

private:
    void Explode();

    float speed = 5;
    float bounceHeight = 1;
    float duration = 1.2f;
    Vec2 shootDir, upDir, startPos;
    float elapsed = 0;
    bool isShooting = false;
};

// Moved and hidden by its owner.
class EfSkill_Boss_B_11 final : public ProjectTile
{
};

// Dries up, with "Off", when its time is over.
class Ef_Hero_202_Poison final : public ProjectTile_Collider2D_PerSecond
{
public:
    void Kill() override { Play("Off"); }
};

// Is thrown, arms where it lands, warns for its last seconds and explodes under the first enemy who steps on it.
class Ef_Hero_312_Mine final : public ProjectTile
{
public:
    static void Describe(TypeBuilder<Ef_Hero_312_Mine>& type);

    void Init(Vec2 from, Vec2 to, float launchTime, float newDuration, Action newOnExplode);
    void Animation_Boom() { Call(onExplode); }

    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;

private:
    void Launch();
    void Explode();

    float duration = 0; // seconds left, once it has landed
    bool isWarning = false, isExploded = false, isLaunching = false;
    Vec2 launchStart, launchEnd;
    float launchDuration = 0, launchTimer = 0;
    Action onExplode;
};

// Falls where it is placed; its owner is called when it strikes.
class Ef_Hero_312_Missile final : public ProjectTile
{
public:
    static void Describe(TypeBuilder<Ef_Hero_312_Missile>& type);

    void SetSpecialCallBack(Action callBack) { onSpecial = std::move(callBack); }
    void Animation_Special() { Call(onSpecial); }

private:
    Action onSpecial;
};

// Flies out and back, reporting every fighter on both ways.
class Ef_Synergy_17_Shoot final : public ProjectTile
{
public:
    void Shoot(Vec2 vTarget, float time, float back, Ease ease, Vec2 vEnd, OnFighter newOnTriggered);
};

// Flies to a point and then home to whoever threw it, reporting every fighter on both ways. Enemies that it hits may
// make it throw off another shot.
class Weapon_151_Ef final : public ProjectTile
{
public:
    void Shoot(Vec2 vTarget, float time, Ease ease, Object* home, OnFighter newOnTriggered);
    void Shoot_Rebound(Vec2 vTarget, float time, Ease ease, OnFighter newOnTriggered); // one way
    void ForceComplete() { motion.Complete(); }

    void OnTriggerEnter(Collider& own, Collider& other) override;

private:
    void FlyHome(float time, Ease ease, Object* home);
    void CheckRebound(BattleEntity& hit) const;
};

// A mushroom: waits for 20 seconds, unless something steps on it and it plays a clip, which hides it.
class Weapon_151_8_Ef2 final : public ProjectTile_Collider2D_Animator
{
public:
    void Show(ProjectTileType newType) override;
    void Play(const std::string& animName) override;
};
