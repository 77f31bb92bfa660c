/*
 * Launches projectiles for fighters and turns their contacts and arrivals into hits. A launcher
 * takes a projectile from ProjectTileManager, places it and gives it a callback; if none can be
 * had, nothing is fired. Callbacks run later, so they hold references to the shooter and check
 * them before use. What happens on impact is up to the function passed in, often one of the strike
 * functions here, which end in the shooter's own Hit.
 */
#include "characters/weapons/shots.h"

#include "battle/fighters/unit.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "field/effects/ef_type.h"
#include "rules/stats/stat_type.h"

namespace {

// Flight time grows with distance: a target 5 units away is reached in 0.5 seconds.
constexpr float kSecondsPerUnit = 0.1f;

void Lob(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, Shots::OnArrival arrived,
         std::function<void(ProjectTile&)> end)
{
    auto* arrow = ProjectTileManager::Create<ProjectTile_Arrow>(type);
    if (!arrow)
        return;
    arrow->SetPos(from);
    arrow->Shoot(&target, [self = Ref(shooter), arrow = Ref(*arrow), enemy = FighterRef(&target),
                           arrived = std::move(arrived), end = std::move(end)] {
        if (!arrow)
            return;
        // The position is read before end runs, as that may hide the projectile. The end runs even
        // if the shooter is gone; only the impact is then dropped.
        const Vec2 at = arrow->GetPos();
        end(*arrow);
        if (self)
            arrived(*self, at, enemy);
    });
}

} // namespace

std::function<void(BattleEntity*)> Shots::OnlyEnemies(Unit& shooter, Shots::OnEnemy touched)
{
    // The side is fixed at launch, while EnemiesAmong compares with the fighter's team at the
    // moment of contact.
    return [self = Ref(shooter), side = shooter.team, touched = std::move(touched)](BattleEntity* fighter) {
        if (self && fighter->team != side)
            touched(*self, *fighter);
    };
}

std::function<void(Collider&)> Shots::EnemiesAmong(Unit& fighter, Shots::OnEnemy touched)
{
    return [self = Ref(fighter), touched = std::move(touched)](Collider& other) {
        BattleEntity* enemy = UnitManager::GetUnitByCollider(other);
        if (self && enemy && enemy->team != self->team)
            touched(*self, *enemy);
    };
}

void Shots::Strike(Unit& shooter, BattleEntity& enemy)
{
    // Damage is worked out on impact, not at launch, and overrides of Hit apply, such as the extra
    // damage of SUnit_46 to stunned enemies.
    shooter.Hit(enemy, shooter.GetAttInfo(&enemy));
}

void Shots::StrikeTarget(Unit& shooter, Vec2, BattleEntity* target)
{
    if (target)
        Strike(shooter, *target);
}

void Shots::StrikeAround(Unit& shooter, Vec2 at, const BattleEntity* main)
{
    const float radius = 1 + StatManager::GetStatValueWithID(StatType::Splash_Range_Up, shooter.team,
                                                             static_cast<int>(shooter.unitType));
    for (BattleEntity* enemy : UnitManager::GetRangeUnits(shooter.EnemyTeam(), at, radius)) {
        Strike(shooter, *enemy);
        // The main target takes the same hit as the others and differs only in its effect.
        enemy->ShowEf(enemy == main ? Ef_Type::EfDmg_Unit_05 : Ef_Type::EfDmg_FireSplash);
    }
}

// False means that no projectile was launched, so arrived will never run.
bool Shots::Chase(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived)
{
    auto* shot = ProjectTileManager::Create<ProjectTile_Target>(type);
    if (!shot)
        return false;
    const Vec2 aim = target.GetTargetPos();
    shot->SetPos(from);
    shot->Look(aim - from);
    shot->SetTarget(
        &target, from, Distance(from, aim) * kSecondsPerUnit,
        [self = Ref(shooter), shot = Ref(*shot), enemy = FighterRef(&target), arrived = std::move(arrived)] {
            if (self && shot)
                arrived(*self, shot->GetPos(), enemy);
        });
    return true;
}

void Shots::Arrow(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived)
{
    Lob(shooter, target, type, from, std::move(arrived), &ProjectTile::Hide);
}

void Shots::Bomb(Unit& shooter, BattleEntity& target, ProjectTileType type, Vec2 from, OnArrival arrived)
{
    Lob(shooter, target, type, from, std::move(arrived), [](ProjectTile& bomb) { bomb.Play("Boom"); });
}

void Shots::Straight(Unit& shooter, const Line& line, OnEnemy touched)
{
    auto* shot = ProjectTileManager::Create<ProjectTile_Shoot>(line.type);
    if (!shot)
        return;
    // OnlyEnemies is wrapped around this below, so a teammate in the way doesn't stop the shot.
    if (line.enemy == At::Stops)
        touched = [shot, touched = std::move(touched)](Unit& self, BattleEntity& enemy) {
            shot->Hide();
            touched(self, enemy);
        };
    shot->SetPos(line.from);
    shot->Look(line.to - line.from);
    shot->Lift(line.height);
    shot->Shoot(line.to, line.seconds, Ease::Linear, OnlyEnemies(shooter, std::move(touched)));
}

void Shots::Pierce(Unit& shooter, ProjectTileType type, Vec2 towards, float distance, float seconds, OnEnemy touched)
{
    constexpr float kChest = 0.6f;
    // The aim point gives only the direction: from (0, 0) towards (3, 4) with distance 10, the
    // shot flies on to (6, 8).
    const Vec2 from = shooter.GetPos(), to = from + (towards - from).Normalized() * distance;
    Straight(shooter, {type, from, to, seconds, At::Passes, kChest}, std::move(touched));
}

ProjectTile_Collider2D* Shots::Area(Unit& shooter, ProjectTileType type, Vec2 at, OnEnemy touched)
{
    auto* area = ProjectTileManager::Create<ProjectTile_Collider2D>(type);
    // Callers must expect null here.
    if (!area)
        return nullptr;
    area->SetPos(at);
    area->SetTrigger2D(OnlyEnemies(shooter, std::move(touched)));
    return area;
}
