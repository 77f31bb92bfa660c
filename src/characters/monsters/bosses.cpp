/*
 * Supplies the blows, shots, bombs, helpers and warnings that monster kinds combine, with the
 * acting monster passed in as the boss. The functions keep no state of their own. Shots and
 * summons start at once; a bomb's blast and the action after a warning come later, and therefore
 * check first whether the boss is still there.
 */
#include "characters/monsters/bosses.h"

#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/navigation/navigation.h"
#include "engine/random/random.h"
#include "field/effects/effect_manager.h"

void Bosses::StrikeShare(Unit& boss, BattleEntity& enemy)
{
    // The attack info is kept except for the damage, which is a share of the full hit points, not
    // of those left: 10 percent of 2000 is 200.
    SetDamageInfo info = boss.GetAttInfo(&enemy);
    info.dmg = enemy.GetFullHp() * boss.Value(2) / 100;
    boss.Hit(enemy, info);
}

void Bosses::Shoot(Unit& boss, const Star& star, std::span<const Vec2> directions, Shots::OnEnemy touched)
{
    const Vec2 center = boss.GetPos();
    // The direction scales both ends: with from 1 and to 10, one of length 1.5 runs from 1.5 to
    // 15. The callback is copied, not moved, since each pass of the loop needs it.
    for (const Vec2 direction : directions)
        Shots::Straight(
            boss, {star.type, center + direction * star.from, center + direction * star.to, star.seconds, star.enemy},
            touched);
}

bool Bosses::ShootAtHero(Unit& boss, const HeroShot& shot, Shots::OnEnemy touched)
{
    const BattleEntity* hero = UnitManager::GetHero();
    if (!hero)
        return false;
    // The aim is taken from the muzzle, and the reach doesn't depend on the distance. From (0, 0)
    // at a hero at (3, 4), a reach of 10 ends at (6, 8).
    const Vec2 way = (hero->GetPos() - shot.from).Normalized();
    Shots::Straight(boss, {shot.type, shot.from, shot.from + way * shot.reach, shot.seconds, Shots::At::Passes},
                    std::move(touched));
    return true;
}

void Bosses::StrikeNear(Unit& boss, Vec2 at)
{
    constexpr float kRadius = 1.5f;
    for (BattleEntity* enemy : UnitManager::GetRangeUnits(boss.EnemyTeam(), at, kRadius))
        Shots::Strike(boss, *enemy);
}

void Bosses::Bombard(Unit& boss, ProjectTileType type, Vec2 at)
{
    auto* bomb = ProjectTileManager::Create<ProjectTile_Arrow>(type);
    if (!bomb)
        return;
    bomb->SetPos(boss.GetPos());
    // The bomb still bursts when the boss is gone, but then it hurts nobody. The blast is centred
    // on the place aimed at.
    bomb->Shoot(at, [self = Ref(boss), bomb, at] {
        bomb->Play("Boom");
        if (self)
            StrikeNear(*self, at);
    });
}

void Bosses::Summon(Unit& boss, UnitType type, float radius, std::function<void(BattleEntity&)> summoned)
{
    Summon(boss, type, radius, UnitManager::GetExtraData(type, 1, 1, true), std::move(summoned));
}

void Bosses::Summon(Unit& boss, UnitType type, float radius, const ExtraData& extra,
                    std::function<void(BattleEntity&)> summoned)
{
    // If there is no walkable place near the random point, the monster appears at the boss's own
    // position.
    const Vec2 at = Navigation::Nearest(boss.GetPos() + Random::InDisc() * radius, radius).value_or(boss.GetPos());
    UnitManager::SummonMonster(type, boss.team, at, extra, std::move(summoned));
}

void Bosses::Warn(Unit& boss, Ef_Type sign, Vec2 at, std::function<void(Unit& boss)> then)
{
    EffectBase* warning = EffectManager::CreateAt(sign, at);
    // Without a sign the action is dropped too, so nothing strikes unannounced.
    if (!warning)
        return;
    // The plain reference to the boss is used only after the FighterRef has shown that it still
    // exists.
    warning->AddCallBack([self = FighterRef(&boss), &boss, then = std::move(then)] {
        if (self && !self->IsDead())
            then(boss);
    });
}
