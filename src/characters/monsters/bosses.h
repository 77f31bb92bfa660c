// What the kinds of bosses and other special monsters are made of. The kinds themselves stand in the source files of
// their family; templates choose them by name.
#pragma once

#include "characters/monsters/boss_patterns.h"
#include "characters/weapons/shots.h"

#include <span>

// Rages from 35 % of its hit points on, for the rest of its life.
template <class Pattern>
class Raging : public Pattern
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        isRagePhase = false;
        Pattern::SetUnit(newType, newTeam, extra);
    }
    void SetHp(float hp) override
    {
        Pattern::SetHp(hp);
        constexpr float kRageRatio = 0.35f;
        isRagePhase |= this->GetHp() <= this->GetFullHp() * kRageRatio;
    }

protected:
    bool isRagePhase = false;
};

namespace Bosses {

// Takes Value_2 percent of the enemy's full hit points.
void StrikeShare(Unit& boss, BattleEntity& enemy);

// One shot in each direction. Directions need not be of length 1: longer ones reach farther in the same time.
struct Star
{
    ProjectTileType type;
    float from, to; // units from the boss
    float seconds;
    Shots::At enemy;
};
void Shoot(Unit& boss, const Star& star, std::span<const Vec2> directions, Shots::OnEnemy touched = Shots::Strike);

// A shot towards the hero, through everybody on its way. Returns false when there is no hero.
struct HeroShot
{
    ProjectTileType type;
    Vec2 from;
    float reach, seconds;
};
bool ShootAtHero(Unit& boss, const HeroShot& shot, Shots::OnEnemy touched = Shots::Strike);

// A bomb in an arc. It hurts everybody near the place.
void Bombard(Unit& boss, ProjectTileType type, Vec2 at);
void StrikeNear(Unit& boss, Vec2 at);

// Creates a monster near the boss, at a place where it can stand.
void Summon(Unit& boss, UnitType type, float radius, std::function<void(BattleEntity&)> summoned = {});
void Summon(Unit& boss, UnitType type, float radius, const ExtraData& extra,
            std::function<void(BattleEntity&)> summoned = {});

// Shows the sign and goes on when it ends, unless the boss has died by then.
void Warn(Unit& boss, Ef_Type sign, Vec2 at, std::function<void(Unit& boss)> then);

} // namespace Bosses
