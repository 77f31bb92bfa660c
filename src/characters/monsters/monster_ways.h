// Monsters that move or choose their enemies in another way.
#pragma once

#include "battle/fighters/crowd_control.h"
#include "battle/roster/unit_manager.h"
#include "characters/monsters/monster.h"
#include "core/events/event_manager.h"
#include "field/records/statistics_manager.h"
#include "rules/text/big_integer.h"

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
    Vec2 GetWay() const; // to its target, else to the nexus
};

// Stays where it came: it doesn't walk, and nobody pushes it aside.
class Monster_Rooted : public Monster
{
public:
    void SetState(State newState) override;
    float GetMoveSpeed() const override { return 0; }
};

// Everybody passes through it: as it never makes way, it would shut others in, in a corner or between two of its kind.
class Monster_Wayside : public Monster_Rooted
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
};

// Walks up and stands there, but never attacks.
class Monster_Range final : public Monster
{
public:
    void AttackEnemy() override {}
};

// Never falls: the damage that it would take is the player's score. So that nobody can stun it for good, each stun
// makes it immune to further ones for a while.
template <class Pattern>
class ScoreBoss : public Pattern
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        steadyTimer = 0;
        Pattern::SetUnit(newType, newTeam, extra);
    }
    void PassTime() override
    {
        Pattern::PassTime();
        steadyTimer -= Time::Delta();
    }
    bool AddCC(const CC& cc) override
    {
        constexpr float kSteady = 4;
        if (cc.type != CrowdControl::Stun)
            return Pattern::AddCC(cc);
        if (steadyTimer > 0 || !Pattern::AddCC(cc))
            return false;
        steadyTimer = cc.duration + kSteady;
        return true;
    }

protected:
    // Counts the damage for the score and for the attacker's statistics. The boss keeps its hit points.
    void Score(SetDamageInfo& info, const BusEvent<void(const BigInteger&)>& event)
    {
        if (info.attacker)
            StatisticsManager::AddStatistics(info.attacker->team, info.attacker->unitType, info.dmg);
        EventManager::Invoke_Event(event, BigInteger::FromFloat(info.dmg));
        info.dmg = 0;
    }

private:
    float steadyTimer = 0;
};

// Attacks only the hero. Its template keeps other fighters out of its range, and lets it pass through them where it
// should.
template <class Pattern>
class HeroHunter : public Pattern
{
public:
    BattleEntity* FindNearest() override
    {
        BattleEntity* hero = UnitManager::GetHero();
        return hero && !hero->IsNotTargetAble() ? hero : nullptr;
    }
};
