/*
 * Runs boss moves that stretch over several clips, signs and tweens. Each step starts something
 * that calls the next one: a clip calls a registered operation, a sign or tween calls its
 * callback. Boss_Jump and Boss_Rush set isSkill when a move begins and clear it when it ends;
 * meanwhile the boss counts as locked and refuses ordinary animations. Boss_Beam sets no such
 * lock. Callbacks of signs check a FighterRef before they touch the boss, which may have fallen in
 * the meantime.
 */
#include "characters/monsters/boss_patterns.h"

#include "battle/maps/map_manager.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/roster/unit_manager.h"
#include "characters/weapons/shots.h"
#include "core/sound/sound_manager.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "field/ground/trigger_2d.h"

// ---- Boss_Jump

void Boss_Jump::Describe(TypeBuilder<Boss_Jump>& type)
{
    type.Base<Monster>();
    OPERATIONS(type, EndAnimation_Jump, EndAnimation_Impact, EndAnimation_Down);
}

void Boss_Jump::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    isSkill = false; // before the rest: a boss that counts as jumping would not play its entry
    Monster::SetUnit(newType, newTeam, extra);
}

// The lock set here is lifted by EndAnimation_Down, or by SetUnit when the boss is set up anew.
void Boss_Jump::Jump()
{
    Activate_UnitRange(false);
    EnableCollider(false);
    ResetPath();
    PlayAnimation("Skill1_Jump", true);
    isSkill = true;
}

// Where the hero stands. If that is beside a nexus, the boss lands some steps away from the nexus: it has leapt over
// all defences, and the player needs a last chance to stop it.
Vec2 Boss_Jump::GetLanding() const
{
    constexpr float kFromNexus = 2.5f;
    // Without a hero the boss comes down where it leapt.
    const Vec2 hero = UnitManager::GetHero() ? UnitManager::GetHeroPosition() : GetPos();
    const auto nexus = MapManager::GetMap() ? MapManager::GetMap()->GetNexusPos() : std::nullopt;
    if (!nexus || Distance(hero, *nexus) >= kFromNexus)
        return hero;
    // The boss lands on its own side of the nexus. With the nexus at (0, 0), the boss at (10, 0)
    // and the hero at (1, 0), it lands at (2.5, 0). The boss has not been moved yet, so GetPos
    // still gives the place of its leap.
    return *nexus + (GetPos() - *nexus).Normalized() * kFromNexus;
}

void Boss_Jump::EndAnimation_Jump()
{
    constexpr float kWarning = 2.5f;
    // The place is fixed before the warning starts, so the hero has 2.5 seconds to walk out of it.
    const Vec2 at = GetLanding();
    auto* landing = EffectManager::CreateAt<Ef_Boss_01_Landing>(Ef_Type::Ef_Boss_Landing, at);
    // Without the effect there is no timer to bring the boss down, and it would stay locked. It
    // lands at once on its own spot.
    if (!landing) {
        Land(GetPos());
        return;
    }
    landing->SetTimer(kWarning, [this, self = FighterRef(this), at] {
        if (self && !IsDead())
            Land(at);
    });
}

void Boss_Jump::Land(Vec2 at)
{
    Teleport(at);
    PlayAnimation("Skill1_Down", true);
}

// This only shakes the camera and plays the sound. A kind whose landing should hurt must override
// it.
void Boss_Jump::Impact()
{
    MainCamera::Shake(0.2f, 0.4f, 16, 50);
    Sound_Manager::Play_Sound("MonJumpDown");
}

void Boss_Jump::EndAnimation_Down()
{
    Activate_UnitRange(true);
    // This must come before EnableCollider(true), whose override keeps the collider off as long as
    // isSkill is set.
    isSkill = false;
    EnableCollider(true);
}

// ---- Boss_Beam

void Boss_Beam::Describe(TypeBuilder<Boss_Beam>& type)
{
    type.Base<Monster>();
    FIELDS(type, trBeam);
}

void Boss_Beam::Beam()
{
    if (!UnitManager::GetHero())
        return;
    // The position is taken once and handed on to Fire, so the hero can step aside while the sign
    // shows. Only the sign is held back to 15 units: for a hero 20 units away it stands at 15, but
    // the beam still aims at 20.
    const Vec2 hero = UnitManager::GetHeroPosition(), way = hero - GetPos();
    constexpr float kFarthestSign = 15;
    EffectBase* sign =
        EffectManager::CreateAt(GetSignEfType(), GetPos() + way.Normalized() * std::min(way.Length(), kFarthestSign));
    if (!sign)
        return;
    sign->AddCallBack([this, self = FighterRef(this), hero] {
        if (self)
            Fire(hero);
    });
}

void Boss_Beam::Fire(Vec2 at)
{
    PlayAnimation("Skill");
    const Vec2 from = trBeam->Position();
    // The cast holds because the area is created for this very boss. OnBeam is virtual, so the
    // kind decides what a touch does.
    const auto touched = [](Unit& self, BattleEntity& enemy) { static_cast<Boss_Beam&>(self).OnBeam(enemy); };
    // The direction is measured from the beam's origin, not from the boss's position, so that the
    // ray passes through the marked place.
    if (ProjectTile* beam = Shots::Area(*this, GetBeamProjectTileType(), from, touched))
        beam->Look(at - from, {0, -1});
}

// ---- Boss_Area

void Boss_Area::Describe(TypeBuilder<Boss_Area>& type)
{
    type.Base<Monster>();
    FIELDS(type, trigger2D);
}

void Boss_Area::OnCreated()
{
    Monster::OnCreated();
    // The contact goes through the virtual method, so a kind can replace the plain strike.
    const auto touched = [](Unit& self, BattleEntity& enemy) {
        static_cast<Boss_Area&>(self).OnTriggerEnter2DWithUnitBySkill(enemy);
    };
    trigger2D->SetCallBack(Shots::EnemiesAmong(*this, touched));
}

void Boss_Area::OnTriggerEnter2DWithUnitBySkill(BattleEntity& enemy)
{
    Shots::Strike(*this, enemy);
}

// ---- Boss_Rush

void Boss_Rush::Describe(TypeBuilder<Boss_Rush>& type)
{
    type.Base<Monster>();
    FIELDS(type, triggerWithUnit);
    OPERATIONS(type, AnimationCallBack_Skill);
}

void Boss_Rush::OnCreated()
{
    Monster::OnCreated();
    triggerWithUnit->SetCallBack(Shots::EnemiesAmong(*this));
}

void Boss_Rush::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    // A dash left from an earlier life would go on moving the boss, and a set isSkill would keep
    // it from playing animations during the setup.
    EndDash();
    Monster::SetUnit(newType, newTeam, extra);
    charges = Periodic(Value(1));
}

void Boss_Rush::SetState(State newState)
{
    // Otherwise the tween would carry the dead boss on, with its trigger still striking.
    if (newState == State::Dead)
        EndDash();
    Monster::SetState(newState);
}

void Boss_Rush::UpdateUnit()
{
    if (charges.Flow(Value(1)))
        Ready();
    else
        Monster::UpdateUnit();
}

void Boss_Rush::Ready()
{
    ResetPath();
    // The clip is started before isSkill is set, because from then on DoNotPlayAnimation answers
    // true.
    PlayAnimation("Skill_Gauge");
    isSkill = true;
}

void Boss_Rush::AnimationCallBack_Skill()
{
    constexpr float kBeyondHero = 1.2f; // of the way to him
    constexpr float kSeconds = 1;
    triggerWithUnit->EnableTrigger(true);
    // With the hero 10 units away the goal lies 12 units away. The dash takes one second whatever
    // the distance, so a farther hero is rushed faster. Without a hero the boss dashes on the
    // spot.
    Vec2 goal = UnitManager::GetHero() ? Lerp(GetPos(), UnitManager::GetHeroPosition(), kBeyondHero) : GetPos();
    if (const Map* map = MapManager::GetMap())
        goal = map->NearestInMap(goal); // a tween passes walls
    Look(goal - GetPos());
    dash = Tween::Move(object, goal, kSeconds).OnComplete([this] {
        // The lock goes first, so that ToIdle meets a boss that is free again.
        EndDash();
        ToIdle();
    });
}

// Serves a finished dash, one cut short by death, and a setup where none is running.
void Boss_Rush::EndDash()
{
    dash.Kill();
    isSkill = false;
    triggerWithUnit->EnableTrigger(false);
}
