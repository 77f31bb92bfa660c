// Enemies that stand where they are put.
#pragma once

#include "characters/monsters/monster_ways.h"

// From its arrival to its end it is in state Atk: AttackEnemy comes with each cool time, whether anybody is near or
// not. It breaks without a clip.
class Mon_Tower_Object : public Monster_Wayside
{
public:
    void FindMonster() override { SetState(State::Atk); }
    void FindEnemy() override {}
    void SetState(State newState) override;
    void EndDamaged() override;
};

// Does something of its own each time, with the clip "On".
class Mon_Timed_Object : public Mon_Tower_Object
{
public:
    void AttackEnemy() override;

protected:
    virtual void Act() = 0;
};
