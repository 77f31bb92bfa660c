// Enemies that stand where they are put.
#pragma once

#include "characters/monsters/monster_ways.h"

// It is always in state Atk: AttackEnemy is called after each cool time, whether anybody is near or not. It disappears
// without a death animation.
class Mon_Tower_Object : public Monster_Wayside
{
public:
    void FindMonster() override { SetState(State::Atk); }
    void FindEnemy() override {}
    void SetState(State newState) override;
    void EndDamaged() override;
};

// Instead of attacking, it plays the clip "On" and calls Act.
class Mon_Timed_Object : public Mon_Tower_Object
{
public:
    void AttackEnemy() override;

protected:
    virtual void Act() = 0;
};
