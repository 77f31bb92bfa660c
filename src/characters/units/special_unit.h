// SpecialUnit: what units with attacks of their own share.
//
// Their animation shows from the start what an attack will be. So ChooseAttack decides, names the animation and keeps
// the decision in `special`; at the hit, Animation_Attack strikes accordingly.
#pragma once

#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit.h"
#include "characters/weapons/shots.h"
#include "rules/main_ui_helper.h"

class SpecialUnit : public Unit
{
public:
    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override;

protected:
    using Fighters = std::vector<BattleEntity*>;

    virtual void Struck(BattleEntity&, const GetDamageInfo&) {} // after each of its hits

    std::string Choose(bool isSpecial);                             // for ChooseAttack
    bool IsNth(int n) const { return n > 0 && attackCnt % n == 0; } // every n-th attack; for 0 none

    void Strike(BattleEntity& enemy) { Hit(enemy, GetAttInfo(&enemy)); }
    Fighters EnemiesNear(Vec2 point, float radius) const;
    Fighters AlliesNear(Vec2 point, float radius) const; // itself and the hero included
    bool IsAnyWithin(float distance) const;              // an enemy in its range
    // The weakest enemy left, to jump at after a kill; none if this unit holds its place, as it would never return.
    BattleEntity* GetNextPrey(const BattleEntity& killed) const;

    static bool Chance(float percent) { return MainUiHelper::Is_Lotto(percent); }
    static CC Slowed(CrowdControl source, float duration, float percent)
    {
        return CC::Of(CrowdControl::Slow, source, duration, -percent);
    }
    static CC Hampered(CrowdControl source, float duration, float percent) // attacks slower
    {
        return CC::Of(CrowdControl::Aspd, source, duration, -percent);
    }

    bool special = false;
};

// A unit whose shots start at a certain point of its figure.
class SpecialShooter : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<SpecialShooter>& type)
    {
        type.Base<Unit>();
        FIELDS(type, trFire);
    }

protected:
    Vec2 Muzzle() const { return trFire->Position(); }

    void Chase(BattleEntity& enemy, ProjectTileType type, Shots::OnArrival arrived = Shots::StrikeTarget)
    {
        Shots::Chase(*this, enemy, type, Muzzle(), std::move(arrived));
    }

private:
    Ref<Object> trFire;
};

// A unit whose animation shows whether an attack is critical: then all its hits are, otherwise none.
class CriticalUnit : public SpecialUnit
{
public:
    float GetCri() const override;

protected:
    std::string ChooseAttack() override { return Choose(IsCri()); }
};
