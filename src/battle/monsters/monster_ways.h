// Monsters that move or choose their enemies in another way.
#pragma once

#include "battle/heroes/hero.h"
#include "battle/monsters/monster.h"
#include "battle/roster/unit_manager.h"

// Flies straight at its target, over walls and everybody in between.
class Monster_Fly : public Monster
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    void UpdateUnit() override;
    void FindEnemy() override;
    bool IsNavAgentEnabled() const override { return false; }
    void OnPhysicsStep() override;

private:
    Vec2 GetWay() const; // to whom it hunts, else to the nexus
};

// Stays where it came: it doesn't walk, and nobody pushes it aside.
class Monster_Rooted : public Monster
{
public:
    void SetState(State newState) override;
    float GetMoveSpeed() const override { return 0; }
};

// Walks up and stands there, but never attacks.
class Monster_Range final : public Monster
{
public:
    void AttackEnemy() override {}
};

// Has eyes for the hero only. Its template keeps others out of its range, and lets it pass through them where it
// should.
template <class Pattern>
class HeroHunter : public Pattern
{
public:
    BattleEntity* FindNearest() override
    {
        Hero* hero = UnitManager::GetHero();
        return hero && !hero->IsNotTargetAble() ? hero : nullptr;
    }
};
