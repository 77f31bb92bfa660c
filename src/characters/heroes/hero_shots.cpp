/*
 * Moves the projectiles of the hero's weapons and powers and decides when they strike, explode or
 * vanish. Some compute their place in OnFrame from the time that has passed; others hand the
 * flight to a tween and go on when it completes. A touch finds the fighter by its collider and
 * compares teams. Explosions first change the state, so that frames and touches that follow are
 * ignored, and then play their animation.
 */
#include "characters/heroes/hero_shots.h"

#include "battle/fighters/battle_helper.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

#include <numbers>

const AtStart heroShots{[] {
    Types::Add<Ef_Atk_Hero_305, Ef_Hero_202_Poison, Ef_Hero_312_Mine, Ef_Hero_312_Missile, Ef_Synergy_17_Shoot,
               EfSkill_Boss_B_11, Weapon_151_8_Ef2, Weapon_151_Ef>();
}};

// ---- Ef_Atk_Hero_305

void Ef_Atk_Hero_305::Describe(TypeBuilder<Ef_Atk_Hero_305>& type)
{
    type.Base<ProjectTile_Collider2D_Animator>();
    OPERATIONS(type, EndAnimation_Boom);
}

// Undoes what Explode left behind, so the object can be used again. Until Shoot is called, frames
// and touches do nothing.
void Ef_Atk_Hero_305::Show(ProjectTileType newType)
{
    object->GetBelow<Collider>()->SetEnabled(true);
    isShooting = false;
    ProjectTile_Collider2D_Animator::Show(newType);
}

void Ef_Atk_Hero_305::Shoot(Vec2 vStartPos, Vec2 vDir)
{
    shootDir = vDir.Normalized();
    // A perpendicular whose y is never negative: both (1, 0) and (-1, 0) give (0, 1).
    upDir = shootDir.x < 0 ? Vec2{shootDir.y, -shootDir.x} : Vec2{-shootDir.y, shootDir.x}; // hops go up either way
    startPos = vStartPos;
    elapsed = 0;
    isShooting = true;
    SetPos(startPos);
}

void Ef_Atk_Hero_305::OnFrame()
{
    if (!isShooting)
        return;
    elapsed += Time::Delta();
    const float progress = elapsed / duration;
    // Without a touch it explodes when its time is up.
    if (progress >= 1)
        return Explode();
    // Three hops: the sine runs through three half waves, touching the ground at 0, 1/3, 2/3 and
    // 1, and is highest at 1/6, 1/2 and 5/6.
    const float height = std::abs(std::sin(progress * std::numbers::pi_v<float> * 3)) * bounceHeight;
    SetPos(startPos + shootDir * speed * elapsed + upDir * height);
}

void Ef_Atk_Hero_305::OnTriggerEnter(Collider&, Collider& other)
{
    const BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (isShooting && fighter && fighter->GetTeam() != team)
        Explode();
}

void Ef_Atk_Hero_305::Explode()
{
    // With the collider off and the flag cleared, neither another touch nor the end of the flight
    // can set it off twice.
    object->GetBelow<Collider>()->SetEnabled(false);
    isShooting = false;
    Play("Bomb");
}

void Ef_Atk_Hero_305::EndAnimation_Boom()
{
    // Called through a copy, which lives on even if the callback replaces or clears the member. It
    // gets null because the blast is not about one fighter, so it has to accept that.
    if (const OnFighter explode = onTriggered)
        explode(nullptr);
}

// ---- Small ones

void Ef_Hero_312_Missile::Describe(TypeBuilder<Ef_Hero_312_Missile>& type)
{
    type.Base<ProjectTile>();
    OPERATIONS(type, Animation_Special);
}

void Weapon_151_8_Ef2::Show(ProjectTileType newType)
{
    constexpr float kPatience = 20;
    ProjectTile_Collider2D_Animator::Show(newType);
    // Set after the base class has shown it, because Play stops this timer. An effect that is
    // never played again goes away after 20 seconds.
    timer = After(this, kPatience, [this] { Hide(); });
}

void Weapon_151_8_Ef2::Play(const std::string& animName)
{
    timer.Stop();
    ProjectTile_Collider2D_Animator::Play(animName);
}

// ---- Ef_Hero_312_Mine

constexpr float kWarningTime = 5;
constexpr float kLaunchHeight = 2.5f;

void Ef_Hero_312_Mine::Describe(TypeBuilder<Ef_Hero_312_Mine>& type)
{
    type.Base<ProjectTile>();
    OPERATIONS(type, Animation_Boom);
}

// Resets all of the state, so a used mine can be laid again. The duration starts to run only after
// the landing.
void Ef_Hero_312_Mine::Init(Vec2 from, Vec2 to, float launchTime, float newDuration, Action newOnExplode)
{
    launchStart = from;
    launchEnd = to;
    launchDuration = launchTime;
    launchTimer = 0;
    duration = newDuration;
    onExplode = std::move(newOnExplode);
    isWarning = isExploded = false;
    isLaunching = true;
    SetPos(from);
    Play("Idle");
}

void Ef_Hero_312_Mine::OnFrame()
{
    if (isExploded)
        return;
    if (isLaunching)
        return Launch();
    duration -= Time::Delta();
    if (duration <= 0)
        return Explode();
    // The exchange lets the warning start just once. A mine with 5 seconds or less warns as soon
    // as it counts down.
    if (duration <= kWarningTime && !std::exchange(isWarning, true))
        Play("Idle_Over");
}

void Ef_Hero_312_Mine::Launch()
{
    launchTimer += Time::Delta();
    // A launch time of 0 lands at once instead of dividing by zero, and the limit of 1 keeps a
    // long frame from carrying it past the end.
    const float progress = launchDuration > 0 ? std::min(launchTimer / launchDuration, 1.0f) : 1;
    // A parabola on top of the straight way: halfway it adds 4 * 2.5 * 0.5 * 0.5 = 2.5, at both
    // ends nothing.
    SetPos(Lerp(launchStart, launchEnd, progress) + Vec2{0, 4 * kLaunchHeight * progress * (1 - progress)});
    isLaunching = progress < 1;
}

void Ef_Hero_312_Mine::OnTriggerEnter(Collider&, Collider& other)
{
    const BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (!isLaunching && fighter && !fighter->IsDead() && fighter->GetTeam() != team)
        Explode();
}

void Ef_Hero_312_Mine::Explode()
{
    // Time and touch may both get here; only the first one plays the explosion.
    if (!std::exchange(isExploded, true))
        Play("Bomb");
}

// ---- Ef_Synergy_17_Shoot

void Ef_Synergy_17_Shoot::Shoot(Vec2 vTarget, float time, float back, Ease ease, Vec2 vEnd, OnFighter newOnTriggered)
{
    onTriggered = std::move(newOnTriggered);
    // The way back is started by the end of the way out, and the ghost turns round in between. The
    // callback stays the same for both ways.
    Fly(Tween::Move(object, vTarget, time).Ease(ease).OnComplete([this, back, ease, vEnd] {
        Look(vEnd - GetPos());
        Fly(Tween::Move(object, vEnd, back).Ease(ease).OnComplete([this] { Hide(); }));
    }));
}

// ---- Weapon_151_Ef

void Weapon_151_Ef::Shoot(Vec2 vTarget, float time, Ease ease, Object* home, OnFighter newOnTriggered)
{
    onTriggered = std::move(newOnTriggered);
    // The home may be destroyed during the flight out, so a reference is kept instead of a bare
    // pointer.
    Fly(Tween::Move(object, vTarget, time).Ease(ease).OnComplete([this, time, ease, home = Ref<Object>(home)] {
        FlyHome(time, ease, home);
    }));
}

void Weapon_151_Ef::FlyHome(float time, Ease ease, Object* home)
{
    // Home may move, so each step goes from the fixed start to where it is now: halfway, with the
    // start at 0 and home moved from 10 to 12, the weapon is at 6. If home vanishes on the way,
    // the weapon does, too.
    const auto fly = [this, start = GetPos(), target = Ref<Object>(home)](float progress) {
        if (!target)
            return Hide();
        Look(target->Position() - GetPos());
        SetPos(Lerp(start, target->Position(), progress));
    };
    if (home)
        Fly(Tween::Value(this, 0, 1, time, fly).Ease(ease).OnComplete([this] { Hide(); }));
    else
        Hide();
}

void Weapon_151_Ef::Shoot_Rebound(Vec2 vTarget, float time, Ease ease, OnFighter newOnTriggered)
{
    onTriggered = std::move(newOnTriggered);
    Fly(Tween::Move(object, vTarget, time).Ease(ease).OnComplete([this] { Hide(); }));
}

void Weapon_151_Ef::OnTriggerEnter(Collider& own, Collider& other)
{
    ProjectTile::OnTriggerEnter(own, other);
    if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other); fighter && fighter->GetTeam() != team)
        CheckRebound(*fighter);
}

void Weapon_151_Ef::CheckRebound(BattleEntity& hit) const
{
    constexpr float kReach = 5;
    constexpr float kSecondsPerUnit = 0.09f;
    if (!MainUiHelper::Is_Lotto(StatManager::GetStatValue(StatType::Hero_Projectile_Rebound, team)))
        return;
    // Looks for fighters on the side of the one just hit, within 5 units of the projectile.
    const auto near = UnitManager::GetRangeUnits(hit.GetTeam(), GetPos(), kReach);
    BattleEntity* next = BattleHelper::FindBestTargetSingle(nullptr, near, GetPos(), &hit);
    auto* rebound =
        next ? ProjectTileManager::Create<ProjectTile_Shoot>(ProjectTileType::Weapon_171_3_Ef_Rebound) : nullptr;
    if (!rebound)
        return;
    const Vec2 way = next->GetPos() - GetPos();
    rebound->SetPos(GetPos());
    rebound->Look(way);
    // The rebound may outlast this projectile and both fighters, so it takes a copy of the
    // callback and references. It starts where the first one was hit, so touching that one must
    // not count.
    const auto touch = [strike = onTriggered, first = FighterRef(&hit),
                        target = FighterRef(next)](const BattleEntity* touched) {
        if (target && touched != first && touched->GetTeam() == target->GetTeam())
            strike(target);
    };
    // Time in proportion to the distance keeps the speed even: 3 units take 0.27 seconds.
    rebound->Shoot(next->GetPos(), way.Length() * kSecondsPerUnit, Ease::Linear, touch);
}
