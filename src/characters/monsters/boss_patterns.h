// What several bosses do in the same way. A pattern plays the clips, warns, and protects or locks the boss meanwhile;
// the kinds say when it begins (but for Boss_Rush, which has a clock of its own) and what its blow does.
#pragma once

#include "battle/fighters/periodic.h"
#include "battle/projectiles/project_tile_type.h"
#include "characters/monsters/monster.h"
#include "engine/time/tween.h"
#include "field/effects/ef_type.h"

class Trigger2D;

// Leaps out of reach and comes down where the hero stood when it was up.
class Boss_Jump : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_Jump>& type);

    void Jump();
    virtual void Impact();
    virtual void EndAnimation_Down(); // it can be attacked again

    // Called by the clips Skill1_Jump and Skill1_Down
    void EndAnimation_Jump();
    void EndAnimation_Impact() { Impact(); }

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    bool IsLock() const override { return isSkill || Monster::IsLock(); }
    bool IsNotTargetAble() const override { return isSkill || Monster::IsNotTargetAble(); }
    bool DoNotPlayAnimation() const override { return isSkill || Monster::DoNotPlayAnimation(); }
    void EnableCollider(bool enable) override { Monster::EnableCollider(enable && !isSkill); }

private:
    Vec2 GetLanding() const;
    void Land(Vec2 at);

    bool isSkill = false;
};

// Marks a line to the hero, then fires along it. It goes on walking and attacking.
class Boss_Beam : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_Beam>& type);

    void Beam();
    virtual void OnBeam(BattleEntity&) {} // each enemy that it touches
    virtual Ef_Type GetSignEfType() const { return Ef_Type::EfSkill_Boss_A_4_Sign; }
    virtual ProjectTileType GetBeamProjectTileType() const { return ProjectTileType::EfSkill_Boss_A_4; }

private:
    void Fire(Vec2 at);

    Ref<Object> trBeam; // where the beam starts
};

// Has an area that some of its clips switch on: whoever is in it then is struck once.
class Boss_Area : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_Area>& type);

    virtual void OnTriggerEnter2DWithUnitBySkill(BattleEntity& enemy);

    void OnCreated() override;

private:
    Ref<Trigger2D> trigger2D;
};

// Every Value_1 seconds it gathers strength, then dashes through the hero and hits whoever stands in the way.
class Boss_Rush : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_Rush>& type);

    void AnimationCallBack_Skill(); // called by the clip Skill_Gauge: the dash begins

    void OnCreated() override;
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    void SetState(State newState) override;
    void UpdateUnit() override;
    bool IsLock() const override { return isSkill || Monster::IsLock(); }
    bool DoNotPlayAnimation() const override { return isSkill || Monster::DoNotPlayAnimation(); }

private:
    void Ready();
    void EndDash();

    Ref<Trigger2D> triggerWithUnit; // what the dash hits
    Tween dash;
    Periodic charges;
    bool isSkill = false;
};
