// Fighters that some heroes call to their side. They get their strength from the hero and leave when their time is up.
//
// A hero creates one through UnitManager with its numbers in ExtraData, and then says how long it stays. Numbers
// that are 0 there come from the unit chart. Only the skull can be attacked; the others' hits count as the hero's.
#pragma once

#include "battle/fighters/unit.h"
#include "rules/items/item_types.h"

class Hero;
class MainWeapon;

class HeroToken : public Unit
{
public:
    void SetDuration(float seconds) { duration = seconds; } // 0: until the battle ends
    void TakeOver(const ExtraData& share);                  // when the hero's own numbers have changed

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    float GetBasicHp() const override;
    float GetBasicAtt() const override;
    float GetBasicMoveSpeed() const override;
    float GetBasicAspd() const override;
    float GetBasicRange() const override;
    void PassTime() override;

protected:
    virtual void TimeIsUp() { Dead(); }

private:
    float duration = 0;
};

// The necromancer's skull fighter.
class Token_Hero310 final : public HeroToken
{
public:
    float GetAttMultiply() const override;
};

// A fighter that can't be attacked, and whose hits count as its hero's.
class HeroServant : public HeroToken
{
public:
    void Init(Hero& newOwner, float seconds);

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    SetDamageInfo GetAttInfo(BattleEntity* enemy) override;
    bool IsNotTargetAble() const override { return true; }

protected:
    Hero* GetLeader() const; // the hero who called it, else the one of its side

private:
    Ref<Hero> owner;
};

// A clone with copies of the hero's items. One that follows him walks only to stay near him.
class Hero_309_Token final : public HeroServant
{
public:
    static void Describe(TypeBuilder<Hero_309_Token>& type);

    void EquipItem(ItemType weapon, ItemType sub, ItemType etcType);

    bool isFollowHero = false;

    void BeginLife() override { isFollowHero = false; }
    void Animation_Attack() override;
    void AspdChanged() override;
    void ColorChanged() override {} // a shadow stays dark
    bool IsNavAgentEnabled() const override { return !isFollowHero; }
    void OnPhysicsStep() override;

private:
    Ref<Object> trWeapon, trSub, trEtc; // where it holds things
    Ref<MainWeapon> mainWeapon;
    Ref<Object> subWeapon, etc;
};

// A spider that guards its hero.
class Hero_314_Token_1 final : public HeroServant
{
public:
    void FindEnemy() override;
};

// A spider that blows itself up beside the first enemy, or when its time is up.
class Hero_314_Token_2 final : public HeroServant
{
public:
    void Init(Hero& newOwner, float seconds, float newExplosionDmgPercent);

    void BeginLife() override { exploded = false; }
    void Animation_Attack() override;
    bool IsNotMoveAble() const override { return exploded; }
    bool DoNotPlayAnimation() const override { return exploded || HeroServant::DoNotPlayAnimation(); }

protected:
    void TimeIsUp() override { TriggerExplode(); }

private:
    void TriggerExplode();
    void DealExplosionDamage();

    float explosionDmgPercent = 0; // of its hero's attack
    bool exploded = false;         // the fuse burns
};
