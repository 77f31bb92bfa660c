// Weapons that choose their targets and send something to each.
#pragma once

#include "characters/heroes/main_weapon.h"

// A shot that follows its target and hits it, unless that has died on the way.
class Weapon_Target : public MainWeapon
{
public:
    static void Describe(TypeBuilder<Weapon_Target>& type);

    void HeroAttack(Hero* newHero, OnHit newOnHit, Action onAnimEnd) override;

protected:
    virtual void Attack(BattleEntity& enemy, Vec2 origin);
    virtual void CheckAndHit(const FighterRef& enemy, Vec2 lastSeen);

    Vec2 GetFirePos() const { return trShoot->Position(); }
    // A projectile of its kind at the origin, as large as the side's stats make it, looking at the enemy.
    template <class T>
    T* Launch(Vec2 origin, const BattleEntity& enemy) const;
    OnHit OnEnemy(OnHit call) const; // calls it only for enemies

    Ref<Object> trShoot; // the muzzle

private:
    void Strike(Vec2 position, const Action& onAnimEnd);
    Fighters GetAttackTargets(Vec2 position);
};

// A shot that bursts when it arrives.
class Weapon_Target_Splash : public Weapon_Target
{
public:
    void SetWeaponType(ItemType type, Team newTeam) override;

protected:
    void CheckAndHit(const FighterRef& enemy, Vec2 lastSeen) override;
    Fighters InSplash(Vec2 center) const;

private:
    float splashRange = 0;
};

// A shot that flies straight on, through everybody.
class Weapon_Shoot final : public Weapon_Target
{
protected:
    void Attack(BattleEntity& enemy, Vec2 origin) override;
};

// A thrust in front of the hero.
class Weapon_Spear final : public Weapon_Target
{
protected:
    void Attack(BattleEntity& enemy, Vec2 origin) override;
};

// Thrown at the farthest enemy; comes back.
class Weapon_151 final : public Weapon_Target
{
protected:
    Fighters FindEnemies(Vec2 position, const Fighters& from, int count) override;
    void Attack(BattleEntity& enemy, Vec2 origin) override;
};

// A magazine of balls that burst on whom they touch.
class Weapon_Cannon final : public Weapon_Target_Splash
{
protected:
    void Attack(BattleEntity& enemy, Vec2 origin) override;

private:
    void Explode(const FighterRef& aimedAt, Vec2 lastSeen);
    void CountShot();
    void PierceBullet(Vec2 origin, Vec2 direction);

    int reloadCnt = 0; // shots of this magazine
};

// Hits at once. It may fire for some seconds, then it has to cool down.
class Weapon_181_5 final : public Weapon_Target
{
protected:
    void Attack(BattleEntity& enemy, Vec2 origin) override;

private:
    Tween window;
};
