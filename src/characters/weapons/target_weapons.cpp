/*
 * Weapons here pick their targets when the blow falls and send each one a projectile or a direct
 * hit. HeroAttack only prepares onAnim; when that runs, Strike looks for targets and hands them
 * one by one to the virtual Attack, which is where the kinds differ. Launch and OnEnemy are shared
 * tools: the first creates the projectile, the second filters whom it touches. Hits end in onHit,
 * often long after Attack has returned, so the projectile callbacks first check that the weapon
 * still exists.
 */
#include "characters/weapons/target_weapons.h"

#include "battle/fighters/battle_helper.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/hero_shots.h"
#include "characters/weapons/unit_shots.h"
#include "field/effects/ef_type.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

const AtStart targetWeapons{[] {
    Types::Add<Weapon_151, Weapon_181_5, Weapon_Cannon, Weapon_Shoot, Weapon_Spear, Weapon_Target,
               Weapon_Target_Splash>();
}};

namespace {

// The effect values of weapons with a magazine.
enum MagazineValue
{
    // These are positions 0 to 3, passed as they are to GetWeaponEffectValue, so their order has
    // to match the weapon's data.
    StunPer,
    StunTime,
    Magazine, // shots, or seconds of fire
    ReloadTime
};

} // namespace

// ---- Weapon_Target

void Weapon_Target::Describe(TypeBuilder<Weapon_Target>& type)
{
    type.Base<MainWeapon>();
    FIELDS(type, trShoot);
}

void Weapon_Target::HeroAttack(Hero* newHero, OnHit newOnHit, Action onAnimEnd)
{
    // The base gets an empty end action because Strike calls the real one itself, after the last
    // target.
    MainWeapon::HeroAttack(newHero, std::move(newOnHit), {});
    if (AttackOwner)
        onAnim = [this, owner = FighterRef(AttackOwner), onAnimEnd = std::move(onAnimEnd)] {
            // The position is read now, so an owner who has moved since the attack began strikes
            // from his new place. A dead one doesn't strike.
            if (owner && !owner->IsDead())
                Strike(owner->GetPos(), onAnimEnd);
        };
    else
        onAnim = [this, position = newHero->GetPos(), onAnimEnd = std::move(onAnimEnd)] {
            // This position was taken when the attack began, not when the blow falls.
            Strike(position, onAnimEnd);
        };
}

void Weapon_Target::Strike(Vec2 position, const Action& onAnimEnd)
{
    const Fighters targets = GetAttackTargets(position);
    for (BattleEntity* enemy : targets)
        Attack(*enemy, position);
    // One sound for the whole volley, and none without a target; the end action runs either way.
    if (!targets.empty())
        Sound();
    onAnimEnd();
}

MainWeapon::Fighters Weapon_Target::GetAttackTargets(Vec2 position)
{
    if (!AttackOwner)
        return hero ? FindEnemies(position, hero->GetValidRangeUnits(), GetProjectTileCnt()) : Fighters{};
    Fighters targets = FindEnemies(position, AttackOwner->GetValidRangeUnits(), GetProjectTileCnt());
    // The owner has the last word on range. Those he rejects are not replaced, so fewer may remain
    // than the search found.
    std::erase_if(targets, [this](const BattleEntity* enemy) { return !AttackOwner->IsAttackTargetInRange(enemy); });
    return targets;
}

template <class T>
T* Weapon_Target::Launch(Vec2 origin, const BattleEntity& enemy) const
{
    // Null when there is no such projectile to be had, so callers test the result before they use
    // it.
    T* shot = ProjectTileManager::Create<T>(projectTileType, origin, enemy.GetTargetPos() - origin);
    if (shot) {
        shot->team = team;
        shot->MultiplyScale(GetProjectTileSize());
    }
    return shot;
}

// Takes the action by value: a shot keeps the onHit of its launch even if a later attack brings
// another. The weapon is tested before the call, which is why an action passed in here may capture
// plain `this`.
MainWeapon::OnHit Weapon_Target::OnEnemy(OnHit call) const
{
    return [weapon = Ref<const Weapon_Target>(this), call = std::move(call)](BattleEntity* touched) {
        if (weapon && touched->team != weapon->team)
            call(touched);
    };
}

void Weapon_Target::Attack(BattleEntity& enemy, Vec2 origin)
{
    constexpr float kSecondsPerUnit = 0.05f;
    auto* shot = Launch<ProjectTile_Target>(origin, enemy);
    if (!shot)
        return;
    // The time follows from the distance at launch: 6 units take 0.3 seconds.
    const float flight = Distance(enemy.GetPos(), origin) * kSecondsPerUnit;
    shot->SetTarget(&enemy, GetFirePos(), flight,
                    [weapon = Ref<Weapon_Target>(this), target = FighterRef(&enemy), shot] {
                        // The shot's own position goes along for weapons that still strike when
                        // the target is gone.
                        if (weapon)
                            weapon->CheckAndHit(target, shot->GetPos());
                    });
}

void Weapon_Target::CheckAndHit(const FighterRef& enemy, Vec2)
{
    if (enemy)
        onHit(enemy);
}

// ---- Weapon_Target_Splash

void Weapon_Target_Splash::SetWeaponType(ItemType type, Team newTeam)
{
    constexpr float kSplash = 1.2f;
    Weapon_Target::SetWeaponType(type, newTeam);
    // Worked out only here, so a later change of the stat counts from the next SetWeaponType. A
    // factor of 1.5 gives a radius of 1.8.
    splashRange = kSplash * StatManager::GetStatValue(StatType::Hero_Splash_RangeUp, team, 0, 1);
}

MainWeapon::Fighters Weapon_Target_Splash::InSplash(Vec2 center) const
{
    return UnitManager::GetRangeUnits(BattleHelper::GetOtherTeam(team), center, splashRange);
}

void Weapon_Target_Splash::CheckAndHit(const FighterRef& enemy, Vec2 lastSeen)
{
    // The centre is where the target is now or, if it is gone, the last position the caller knew.
    for (BattleEntity* struck : InSplash(enemy ? enemy->GetPos() : lastSeen))
        onHit(struck);
}

// ---- Weapon_Shoot

void Weapon_Shoot::Attack(BattleEntity& enemy, Vec2 origin)
{
    constexpr float kReach = 15, kFlight = 1;
    auto* shot = Launch<ProjectTile_Shoot>(origin, enemy);
    if (!shot)
        return;
    // The direction is fixed at launch, so a target that steps aside can be missed. The shot is
    // sent 15 units in one second, however near the enemy stands.
    const Vec2 way = (enemy.GetTargetPos() - origin).Normalized();
    shot->Shoot(origin + way * kReach, kFlight, Ease::Linear, OnEnemy(onHit));
}

// ---- Weapon_Spear

void Weapon_Spear::Attack(BattleEntity& enemy, Vec2 origin)
{
    constexpr float kReach = 1.8f; // of the thrust itself: for those further away it begins in front of the hero
    const Vec2 way = enemy.GetTargetPos() - origin;
    // For an enemy 5 units away the thrust begins 3.2 units out. Closer than 1.8 the difference is
    // negative, and the max keeps the start at the origin instead of behind it.
    const Vec2 from = origin + way.Normalized() * std::max(way.Length() - kReach, 0.0f);
    if (auto* thrust = Launch<ProjectTile_Collider2D>(from, enemy))
        thrust->SetTrigger2D(OnEnemy(onHit));
}

// ---- Weapon_151

MainWeapon::Fighters Weapon_151::FindEnemies(Vec2 position, const Fighters& from, int count)
{
    return BattleHelper::GetFarthestUnit(from, position, count);
}

void Weapon_151::Attack(BattleEntity& enemy, Vec2 origin)
{
    constexpr float kSecondsPerUnit = 0.09f;
    auto* thrown = Launch<Weapon_151_Ef>(GetFirePos(), enemy);
    if (!thrown)
        return;
    const float flight = Distance(enemy.GetPos(), origin) * kSecondsPerUnit;
    thrown->Shoot(enemy.GetPos(), flight, Ease::Linear, object, OnEnemy(onHit));
}

// ---- Weapon_Cannon

void Weapon_Cannon::Attack(BattleEntity& enemy, Vec2 origin)
{
    constexpr float kReach = 10, kFlight = 0.7f;
    const Vec2 way = (enemy.GetTargetPos() - origin).Normalized();
    if (auto* ball = Launch<ProjectTile_Shoot_Animator>(origin, enemy)) {
        // `lastSeen` is the target's place at launch, the centre of the burst if the target is
        // gone by then.
        const auto burst = [this, ball, aimedAt = FighterRef(&enemy), lastSeen = enemy.GetPos()](BattleEntity*) {
            ball->Play("Boom");
            ball->ForceComplete(false);
            Explode(aimedAt, lastSeen);
        };
        ball->Shoot(origin + way * kReach, kFlight, Ease::Linear, OnEnemy(burst));
    }
    // Counted once per target, with or without a ball, so a volley at three enemies uses three
    // shots.
    CountShot();
    if (MainUiHelper::Is_Lotto(StatManager::GetStatValue(StatType::Hero_Pierce_Bullet, team)))
        PierceBullet(origin, way);
}

// Around the one it was aimed at, wherever the ball has met somebody.
void Weapon_Cannon::Explode(const FighterRef& aimedAt, Vec2 lastSeen)
{
    for (BattleEntity* struck : InSplash(aimedAt ? aimedAt->GetPos() : lastSeen)) {
        onHit(struck);
        // The chance is drawn for each fighter struck, so one burst may stun some and spare
        // others.
        if (MainUiHelper::Is_Lotto(GetWeaponEffectValue(StunPer)))
            struck->AddCC(CC::Stun(GetWeaponEffectValue(StunTime)));
    }
}

void Weapon_Cannon::CountShot()
{
    if (IsReloading()) // the rest of the volley that has emptied it
        return;
    // With a magazine of 4 the gauge shows 0.25, 0.5 and 0.75, and the fourth shot clears the
    // count and starts the reload. Values below 1 act as 1: a reload after every shot.
    const int magazine = std::max(static_cast<int>(GetWeaponEffectValue(Magazine)), 1);
    if (++reloadCnt < magazine) {
        ShowGauge(static_cast<float>(reloadCnt) / static_cast<float>(magazine));
        return;
    }
    reloadCnt = 0;
    StartReload(GetWeaponEffectValue(ReloadTime), 1, 0);
}

void Weapon_Cannon::PierceBullet(Vec2 origin, Vec2 direction)
{
    constexpr StatType kStat = StatType::Hero_Pierce_Bullet;
    constexpr float kSpeed = 2;
    // Asked for as the base class, since Ef_Atk_Weapon_181_3_Ef adds nothing to it.
    auto* bullet =
        ProjectTileManager::Create<Ef_Atk_SUnit_16_2>(ProjectTileType::Ef_Atk_Weapon_181_3_Ef, origin, direction);
    if (!bullet)
        return;
    bullet->MultiplyScale(GetProjectTileSize());
    // The same stat holds three values: the chance, which Attack has already drawn, then the
    // bullet's lifetime and the length of its stun.
    bullet->SetDuration(StatManager::GetStatValue(kStat, team, 1));
    bullet->SetTrigger2D(OnEnemy([this, stun = StatManager::GetStatValue(kStat, team, 2)](BattleEntity* struck) {
        onHit(struck);
        struck->AddCC(CC::Stun(stun));
    }));
    bullet->Shoot(direction, kSpeed);
}

// ---- Weapon_181_5

void Weapon_181_5::Attack(BattleEntity& enemy, Vec2)
{
    onHit(&enemy);
    if (MainUiHelper::Is_Lotto(GetWeaponEffectValue(StunPer)))
        enemy.AddCC(CC::Stun(GetWeaponEffectValue(StunTime)));
    enemy.ShowEf(Ef_Type::Ef_Dmg_Weapon_181_5);
    // The first attack opens the firing window and later ones leave it alone. With a Magazine of 3
    // the gauge climbs evenly for 3 seconds, then the reload begins, however many hits fell in
    // between.
    if (window.Running() || IsReloading())
        return;
    window = Tween::Value(this, 0, 1, GetWeaponEffectValue(Magazine), [this](float value) { ShowGauge(value); })
                 .Ease(Ease::Linear)
                 .OnComplete([this] { StartReload(GetWeaponEffectValue(ReloadTime), 0, 1); });
}
