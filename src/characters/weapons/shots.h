// With these functions units and monsters shoot: they start a projectile from the pool and report whom it hits.
//
// A shot outlives its shooter and strikes with his last numbers. Its enemies are those of the side he fired from.
#pragma once

#include "battle/projectiles/project_tile_type.h"
#include "engine/math/vec2.h"

#include <functional>

class BattleEntity;
class Collider;
class ProjectTile_Collider2D;
class Unit;

namespace Shots {

using OnEnemy = std::function<void(Unit& shooter, BattleEntity& enemy)>;
// Called where the shot has arrived; the target is null if it has died.
using OnArrival = std::function<void(Unit& shooter, Vec2 at, BattleEntity* target)>;

void Strike(Unit& shooter, BattleEntity& enemy);                     // a plain attack
void StrikeTarget(Unit& shooter, Vec2 at, BattleEntity* target);     // a plain attack, unless it died on the way
void StrikeAround(Unit& shooter, Vec2 at, const BattleEntity* main); // a plain attack on everybody near

// Straight after the target, ten units a second. False when the kind has no such projectile.
bool Chase(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived = StrikeTarget);

// In an arc.
void Arrow(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived = StrikeTarget);
void Bomb(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived); // explodes there

// To a point, through everybody or up to the first enemy.
enum class At
{
    Passes,
    Stops
};
struct Line
{
    ProjectTileType type;
    Vec2 from, to;
    float seconds;
    At enemy;
    float height = 0; // of the picture over that line
};
void Straight(Unit& shooter, const Line& line, OnEnemy touched = Strike);
// Through everybody in a line along the ground, from the shooter's feet. Only the picture flies higher, so the template
// has its collider outside of that.
void Pierce(Unit& shooter, ProjectTileType type, Vec2 towards, float distance, float seconds, OnEnemy touched = Strike);

// An area whose template moves and ends it. None when the kind has no template.
ProjectTile_Collider2D* Area(Unit& shooter, ProjectTileType type, Vec2 at, OnEnemy touched = Strike);

// For projectiles that a shooter starts without these functions: calls `touched` only for his enemies.
std::function<void(BattleEntity*)> OnlyEnemies(Unit& shooter, OnEnemy touched = Strike);
// The same for areas that belong to the fighter, which report colliders. His side is looked up each time.
std::function<void(Collider&)> EnemiesAmong(Unit& fighter, OnEnemy touched = Strike);

} // namespace Shots
