// RollingUnit: nobody can attack it. It moves in straight lines, over everybody, and strikes whom it touches; where its
// own collider, a trigger, meets a wall, it takes another way.
#pragma once

#include "characters/units/special_unit.h"

class RollingUnit : public SpecialUnit
{
public:
    bool IsNotTargetAble() const override { return true; }
    void FindEnemy() override {} // it follows no paths
    void RecallToHero() override;
    void RecallToHeroEnd() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerEnter2DWithUnit(Collider& other) override;

protected:
    virtual void Aim() = 0;
    virtual void OnWall();
    virtual void Touch(BattleEntity& enemy) { Strike(enemy); }

    void Head(Vec2 way);

    Vec2 vDir;
};
