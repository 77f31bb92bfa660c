/*
 * Gives summoned fighters their numbers, their time limit and their tie to a hero. A basic number
 * comes from extraData if it is above 0 there and from Unit otherwise. SetUnit clears the duration
 * and the owner, so SetDuration or Init has to come after it. PassTime then counts down and calls
 * TimeIsUp, which means death unless a class overrides it, as the exploding spider does.
 */
#include "characters/heroes/hero_tokens.h"

#include "battle/fighters/battle_helper.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/main_weapon.h"
#include "engine/physics/body.h"
#include "engine/time/timer.h"
#include "field/effects/effect_manager.h"
#include "field/effects/hp_bar.h"
#include "rules/stats/stat_type.h"

const AtStart heroTokens{[] { Types::Add<Hero_309_Token, Hero_314_Token_1, Hero_314_Token_2, Token_Hero310>(); }};

// ---- HeroToken

void HeroToken::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    duration = 0;
    Unit::SetUnit(newType, newTeam, extra);
}

void HeroToken::TakeOver(const ExtraData& share)
{
    // Hit points are left out, so a change in the hero's numbers doesn't touch them. A 0 in the
    // share makes the getters below fall back to Unit's number.
    extraData.att = share.att;
    extraData.moveSpeed = share.moveSpeed;
    extraData.aspd = share.aspd;
    extraData.range = share.range;
    SetStats();
}

float HeroToken::GetBasicHp() const
{
    return extraData.hp > 0 ? extraData.hp : Unit::GetBasicHp();
}

float HeroToken::GetBasicAtt() const
{
    return extraData.att > 0 ? extraData.att : Unit::GetBasicAtt();
}

float HeroToken::GetBasicMoveSpeed() const
{
    return extraData.moveSpeed > 0 ? extraData.moveSpeed : Unit::GetBasicMoveSpeed();
}

float HeroToken::GetBasicAspd() const
{
    return extraData.aspd > 0 ? extraData.aspd : Unit::GetBasicAspd();
}

float HeroToken::GetBasicRange() const
{
    return extraData.range > 0 ? extraData.range : Unit::GetBasicRange();
}

void HeroToken::PassTime()
{
    Unit::PassTime();
    // The first test keeps 0 as "no limit" and lets TimeIsUp run once only: with 0.01 left and a
    // frame of 0.02 the duration ends at -0.01 and fails the test from then on.
    if (duration > 0 && (duration -= Time::Delta()) <= 0)
        TimeIsUp();
}

// ---- The skull

float Token_Hero310::GetAttMultiply() const
{
    const int legends = UnitManager::CountKinds(UnitGrade::Legend, UnitGrade::Legend);
    // The stat is a percentage for each kind counted: 5 percent and 3 kinds give 1 + 15 / 100 =
    // 1.15.
    return HeroToken::GetAttMultiply() * (1 + TeamStat(StatType::Hero_308_3, 1) * static_cast<float>(legends) / 100);
}

// ---- HeroServant

void HeroServant::Init(Hero& newOwner, float seconds)
{
    owner = newOwner;
    SetDuration(seconds);
}

void HeroServant::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    // Forgets the hero of an earlier use. Until Init names a new one, GetLeader answers with the
    // hero of its side.
    owner = {};
    HeroToken::SetUnit(newType, newTeam, extra);
    hpBar->Show(false);
}

Hero* HeroServant::GetLeader() const
{
    return owner ? owner.Get() : Hero::Get(team);
}

SetDamageInfo HeroServant::GetAttInfo(BattleEntity* enemy)
{
    SetDamageInfo info = HeroToken::GetAttInfo(enemy);
    info.attacker = GetLeader();
    return info;
}

// ---- The clone

void Hero_309_Token::Describe(TypeBuilder<Hero_309_Token>& type)
{
    type.Base<Unit>();
    FIELDS(type, trWeapon, trSub, trEtc);
}

void Hero_309_Token::EquipItem(ItemType weapon, ItemType sub, ItemType etcType)
{
    if (mainWeapon)
        Destroy(mainWeapon->object);
    Destroy(subWeapon);
    Destroy(etc);

    const Ref<Object> model = Hero::Mount(weapon, trWeapon);
    mainWeapon = model ? model->Get<MainWeapon>() : nullptr;
    if (mainWeapon) {
        mainWeapon->SetWeaponType(weapon, team);
        mainWeapon->SetOwner(*this);
    }
    subWeapon = Hero::Mount(sub, trSub);
    etc = Hero::Mount(etcType, trEtc);
    // The new weapon has an origin speed of its own, so its speed must be worked out again.
    AspdChanged();
}

void Hero_309_Token::AspdChanged()
{
    HeroServant::AspdChanged();
    // Starts from the origin speed, not from the present one, so repeated calls don't pile up: 1.5
    // with an aspd of 0.5 gives 3.
    if (mainWeapon)
        mainWeapon->SetSpeed(mainWeapon->GetOriginSpeed() / GetAspd());
}

void Hero_309_Token::Animation_Attack()
{
    if (!mainWeapon || GetValidRangeUnits().empty())
        return;
    mainWeapon->HeroAttack(GetLeader(), MainWeapon::BlowOf(*this), [this] {
        if (!mainWeapon->IsReloading())
            RollDoubleAttack();
    });
}

void Hero_309_Token::OnPhysicsStep()
{
    constexpr float kNear = 1.5f;
    // While he follows, IsNavAgentEnabled is false, so the velocity has to be set here by hand.
    if (!isFollowHero)
        return HeroServant::OnPhysicsStep();
    const Hero* leader = GetLeader();
    const Vec2 way = leader ? leader->GetPos() - GetPos() : Vec2{};
    const bool walks = way.Length() > kNear;
    // Within 1.5 of the hero he stands still. Without a leader the way is zero, which stops him
    // too.
    rg->SetVelocity(walks ? way.Normalized() * GetMoveSpeed() : Vec2{});
    // With somebody in range the clip is left alone, so that walking doesn't cut off an attack.
    // The check for a clip already playing keeps it from starting afresh at each step.
    if (rangeUnits.empty() && GetState() != State::Summoned) {
        if (walks)
            Look(way);
        if (const std::string animation = walks ? GetMoveAnimation() : GetIdleAnimation();
            !IsAnimationPlaying(animation))
            PlayAnimation(animation);
    }
}

// ---- The guard spider

void Hero_314_Token_1::FindEnemy()
{
    constexpr float MAX_DIST_FROM_HERO = 7;
    Hero* leader = GetLeader();
    // Farther than 7 from a living hero, the hero himself becomes the target and enemies are
    // ignored until it is near again.
    if (!leader || leader->IsDead() || Distance(GetPos(), leader->GetPos()) <= MAX_DIST_FROM_HERO)
        return HeroServant::FindEnemy();
    target = leader;
    if (CalcPath(GetPos(), leader->GetPos()))
        SetState(State::Move);
}

// ---- The exploding spider

void Hero_314_Token_2::Init(Hero& newOwner, float seconds, float newExplosionDmgPercent)
{
    HeroServant::Init(newOwner, seconds);
    explosionDmgPercent = newExplosionDmgPercent;
}

void Hero_314_Token_2::Animation_Attack()
{
    const BattleEntity* enemy = BattleHelper::FindBestTargetSingle(this, GetValidRangeUnits(), GetPos());
    if (!enemy)
        return;
    Look(enemy->GetPos() - GetPos());
    TriggerExplode();
}

void Hero_314_Token_2::TriggerExplode()
{
    constexpr float bombAnimDelay = 0.4f;
    // Both an enemy and the end of its time lead here. The first one lights the fuse, and later
    // calls do nothing until BeginLife clears the flag.
    if (std::exchange(exploded, true))
        return;
    PlayAnimation("Bomb", true);
    // The spider may be gone before the 0.4 seconds are over, hence the check of self.
    After(this, bombAnimDelay, [self = FighterRef(this), this] {
        if (!self)
            return;
        DealExplosionDamage();
        Dead();
    });
}

void Hero_314_Token_2::DealExplosionDamage()
{
    constexpr float explosionRange = 2.5f;
    EffectManager::CreateAt(Ef_Type::Ef_Hero_314_Token_Bomb, GetPos());
    PlaySound_Etc_1();
    const Hero* leader = GetLeader();
    if (!leader)
        return;
    for (BattleEntity* enemy : UnitManager::GetRangeUnits(EnemyTeam(), GetPos(), explosionRange)) {
        SetDamageInfo info = GetAttInfo(enemy);
        // Replaces the spider's own damage but keeps the attacker that GetAttInfo has set: a
        // hero's attack of 200 at 150 percent makes 300.
        info.dmg = leader->GetAtt() * explosionDmgPercent / 100;
        Hit(*enemy, info);
    }
}
