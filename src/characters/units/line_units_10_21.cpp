// Units of merge lines 10 to 21: ghosts, sprites of thunder, bell keepers, flails, totems, shields, assassins,
// powder golems, spinning blades, battery bots, hammers, gunblades. Each kind says what its Value_1 to Value_7 mean.
#include "battle/fighters/aura.h"
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/periodic.h"
#include "battle/maps/map.h"
#include "battle/maps/map_manager.h"
#include "battle/projectiles/chain.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/basic_units.h"
#include "characters/units/first_blow_unit.h"
#include "characters/units/rolling_unit.h"
#include "core/assets/atlas_loader.h"
#include "engine/animation/animator.h"
#include "engine/physics/body.h"
#include "engine/physics/physics.h"
#include "engine/widgets/image.h"
#include "field/effects/ef_type.h"
#include "field/ground/trigger_2d.h"
#include "rules/heroes/hero_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

namespace {

// Little ghost: bounces through the map, towards the nearest enemy where nothing is in the way.
class Unit_A_10_1 final : public RollingUnit
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        wallHitCount = 0;
        wallHitTimer = 0;
        RollingUnit::SetUnit(newType, newTeam, extra);
        Head(AnyWay());
        Aim();
    }

    void PassTime() override
    {
        RollingUnit::PassTime();
        outsideTimer -= Time::Delta();
        if (outsideTimer <= 0) {
            constexpr float kSecondsBetweenLooks = 5;
            outsideTimer = kSecondsBetweenLooks;
            if (const Map* map = MapManager::GetMap(); map && !map->IsInMap(GetPos()))
                Teleport({});
        }
        if (wallHitTimer > 0 && (wallHitTimer -= Time::Delta()) <= 0)
            wallHitCount = 0;
    }

protected:
    void OnWall() override
    {
        if (wallHitCount++ == 0)
            wallHitTimer = 1;
        constexpr int kStuck = 5; // hits within a second
        if (wallHitCount >= kStuck) {
            wallHitCount = 0;
            wallHitTimer = 0;
            Teleport({});
            Aim();
            return;
        }
        RollingUnit::OnWall();
    }

    void Aim() override
    {
        const BattleEntity* nearest = FindNearest();
        const Vec2 way = nearest ? nearest->GetPos() - GetPos() : Vec2{};
        if (nearest && !Physics::Ray(GetPos(), way.Normalized(), way.Length(), {Layers::Mask("NavObstacle")}))
            Head(way);
        else
            Reflect();
    }

    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_26_1);
        if (const float slower = TeamStat(StatType::Stat_210_OnTouch_Debuff_AtkSpdDown10_MoveSpdDown10); slower != 0) {
            enemy.AddCC(Hampered(CrowdControl::Aspd_BySUnitGhost, 0, slower));
            enemy.AddCC(Slowed(CrowdControl::Slow_BySUnitGhost, 0, slower));
        }
    }

private:
    static Vec2 AnyWay()
    {
        const float angle = MainUiHelper::GetRandom(0.0f, 360.0f);
        return Vec2::FromAngle(angle);
    }

    void Reflect()
    {
        const auto wall = Physics::Ray(GetPos(), vDir, 1, {Layers::Mask("NavObstacle; Tile_Wall")});
        constexpr float kAtMiddle = 0.1f;
        if (wall && wall->normal != Vec2{})
            Head(vDir - wall->normal * (2 * Dot(vDir, wall->normal)));
        else
            Head(GetPos().Length() > kAtMiddle ? -GetPos() : AnyWay());
    }

    float outsideTimer = 0; // until it checks whether it has left the map
    int wallHitCount = 0;
    float wallHitTimer = 0;
};

// Spark sprite
class Unit_A_11_1 : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) { Chase(enemy, ProjectTileType::Ef_Atk_SUnit_16_1); });
    }
};
// Aims at Value_2 more enemies with a chance of Value_1.
class Unit_A_11_3 final : public Unit_A_11_1
{
public:
    int GetProjectTileCnt() override { return Unit_A_11_1::GetProjectTileCnt() + (Chance(Value(1)) ? Count(2) : 0); }
};

// Thunder bell keeper: with a chance of Value_1 a hit changes an enemy's attack speed by Value_2 percent; no boss's.
class Unit_A_12_3 final : public Unit_09
{
public:
    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        const GetDamageInfo result = Unit_09::Hit(enemy, info);
        if (enemy.GetSort() != UnitSort::Boss && MainUiHelper::Is_Lotto(Value(1)))
            enemy.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_BySUnit12, 0, Value(2)));
        return result;
    }
};

// Flail knight: strikes whom his flail touches as he swings it, and stuns with a chance of Value_1 for Value_2 seconds.
class Unit_A_13_1 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<Unit_A_13_1>& type)
    {
        type.Base<Unit>();
        FIELDS(type, _trigger);
    }

    void OnCreated() override
    {
        SpecialUnit::OnCreated();
        _trigger->SetCallBack(Shots::EnemiesAmong(*this));
    }

    void Animation_Attack() override
    {
        AttackEach([](BattleEntity&) {}); // the flail strikes
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        if (enemy.GetSort() != UnitSort::Boss && Chance(Value(1)))
            enemy.AddCC(CC::Stun(Value(2)));
    }

private:
    Ref<Trigger2D> _trigger;
};

// Every Value_2 attacks it heals its side around it: the hero by Value_3 percent, the others by Value_4.
constexpr float kCareRadius = 3.5f;
class HealingUnit : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        SpecialUnit::Animation_Attack();
        ++attackCnt;
        if (!IsNth(Count(2)))
            return;
        for (BattleEntity* ally : AlliesNear(GetPos(), kCareRadius)) {
            const bool isHero = ally->GetSort() == UnitSort::Hero;
            ally->HealRatio(Value(isHero ? 3 : 4) / 100);
        }
    }
};

// Totem: stands where it was put, and enemies go for it first. Those around it take Value_1 percent more damage.
class Unit_A_14_1 final : public AuraUnit<HealingUnit>
{
public:
    float GetPriority() const override { return 1; }
    float GetMoveSpeed() const override { return 0; }
    bool IsStationary() const override { return true; }

protected:
    std::vector<CC> GetGifts(const BattleEntity& inside) const override
    {
        if (inside.team == team || inside.GetSort() == UnitSort::Hero)
            return {};
        std::vector<CC> gifts{CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_ByA141, 0,
                                     Value(1) + OwnStat(StatType::Unit_A_14_Bleed_Up))};
        if (HasStat(StatType::Unit_A_14_Slow))
            gifts.push_back(Slowed(CrowdControl::Slow_ByA141, 0, OwnStat(StatType::Unit_A_14_Slow)));
        return gifts;
    }
};

// Shield guard: taunts all around him every Value_1 seconds, for as long. Bosses ignore it.
class Unit_A_15_1 final : public HealingUnit
{
public:
    void BeginLife() override { taunts = Periodic(Value(1)); }

    void UpdateUnit() override
    {
        HealingUnit::UpdateUnit();
        if (!taunts.Flow(Value(1)))
            return;
        for (BattleEntity* enemy : EnemiesNear(GetPos(), kCareRadius))
            if (enemy->GetSort() != UnitSort::Boss)
                enemy->AddCC(CC::Taunt(Value(1), *this));
        PlayAnimation("On");
    }

private:
    Periodic taunts;
};

// Assassin: strikes each enemy once and then leaves it to the others. A kill heals everybody by Value_1 percent.
class Unit_A_16_1 final : public SpecialUnit
{
public:
    void BeginLife() override { targeted.clear(); }

    float GetCriDmgUp() const override { return SpecialUnit::GetCriDmgUp() + Value(3); }
    bool IsStationary() const override { return false; }

    BattleEntity* FindNearest() override
    {
        Fighters from = GetValidRangeUnits();
        if (from.empty()) {
            from = UnitManager::GetUnits(EnemyTeam());
            std::erase_if(from, [this](const BattleEntity* e) { return e->IsNotTargetAble() || HasStruck(*e); });
        }
        if (BattleEntity* hero = UnitManager::GetHero(team); from.empty() && hero && hero->GetState() == State::Move)
            from.push_back(hero);
        return BattleHelper::FindBestTargetSingle(this, from, GetPos());
    }

    void OnTriggerEnter2DWithUnit(Collider& other) override
    {
        if (const BattleEntity* fighter = UnitManager::GetUnitByCollider(other); fighter && !HasStruck(*fighter))
            SpecialUnit::OnTriggerEnter2DWithUnit(other);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        std::erase_if(targeted, [](const FighterRef& gone) { return !gone; });
        targeted.emplace_back(&enemy);
        OnTriggerExit2DWithUnit(*enemy.GetCollider2D());
        if (result.isKillCnt)
            for (BattleEntity* ally : UnitManager::GetUnits(team))
                ally->HealRatio(Value(1) / 100);
    }

private:
    bool HasStruck(const BattleEntity& enemy) const
    {
        return std::ranges::any_of(targeted, [&](const FighterRef& struck) { return struck == &enemy; });
    }

    std::vector<FighterRef> targeted;
};

// Powder golem: the third hit makes it stop and blast for Value_1 percent of its attack, and so does each one after,
// until nobody is near or strikes it any more. The blast stuns with a chance of Value_2 for Value_3 seconds.
class Unit_A_17_1 final : public SpecialUnit
{
public:
    void BreakOff() override
    {
        damagedCount = 0;
        SpecialUnit::BreakOff();
    }

    GetDamageInfo GetDamage(SetDamageInfo info) override
    {
        const GetDamageInfo result = SpecialUnit::GetDamage(info);
        ++damagedCount;
        quiet = 0;
        if (IsLit() && !IsAnimationPlaying("On")) {
            PlayAnimation("On");
            PlaySound_Etc_1();
        }
        return result;
    }

    void UpdateUnit() override
    {
        constexpr float kPatience = 2; // seconds
        quiet += Time::Delta();
        if (IsLit() && !IsAnimationPlaying("On") && (quiet > kPatience || GetValidRangeUnits().empty()))
            damagedCount = 0; // otherwise it would stand still for good
        SpecialUnit::UpdateUnit();
    }
    void OnPhysicsStep() override
    {
        if (IsLit())
            rg->SetVelocity({});
        else
            SpecialUnit::OnPhysicsStep();
    }
    void AttackEnemy() override
    {
        if (!IsLit())
            SpecialUnit::AttackEnemy();
    }
    bool DoNotPlayAnimation() const override { return IsAnimationPlaying("On"); }

    void Animation_Attack() override
    {
        if (!IsLit()) {
            SpecialUnit::Animation_Attack();
            return;
        }
        constexpr float kRadius = 2;
        for (BattleEntity* enemy : EnemiesNear(GetPos(), kRadius + OwnStat(StatType::Splash_Range_Up))) {
            SetDamageInfo info = GetAttInfo(enemy);
            info.dmg *= Value(1) / 100;
            enemy->GetDamage(info);
            if (Chance(Value(2)))
                enemy->AddCC(CC::Stun(Value(3)));
        }
    }

private:
    bool IsLit() const
    {
        constexpr int kHits = 3;
        return damagedCount >= kHits;
    }

    int damagedCount = 0;
    float quiet = 0; // since the last hit
};

// Spinning blade: circles the hero for Value_1 seconds, cuts whom it touches and falls. With a chance of Value_2 that
// slows by Value_4 percent for Value_3 seconds. All blades of a line share the circle.
class Unit_A_18_1 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<Unit_A_18_1>& type)
    {
        type.Base<Unit>();
        OPERATIONS(type, EndAnimation_Off);
    }

    void BreakOff() override
    {
        duration = Value(1);
        animator->Play("Idle");
        SpecialUnit::BreakOff();
    }
    void EndAnimation_Off()
    {
        SetState(State::Dead);
        Dead();
    }

    bool IsNotTargetAble() const override { return true; }
    void PlayAnimation(const std::string&, bool) override {}
    void OnPhysicsStep() override {}
    void FindEnemy() override {}
    void RecallToHero() override {}
    EffectBase* ShowEf(Ef_Type type) override
    {
        const bool isLanding = type == Ef_Type::Ef_Landing || type == Ef_Type::Ef_Landing_Legend;
        return isLanding ? nullptr : SpecialUnit::ShowEf(type);
    }

    void Update() override
    {
        SpecialUnit::Update();
        if (MapManager::battle()) // while a fight is prepared it rests where it has been put
            Circle();
    }
    void PassTime() override
    {
        SpecialUnit::PassTime();
        if (duration > 0 && (duration -= Time::Delta()) <= 0)
            animator->Play("Off");
    }

    void OnTriggerEnter2DWithUnit(Collider& other) override
    {
        BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
        if (IsLock() || !fighter || fighter->team == team || fighter->IsNotTargetAble())
            return;
        Strike(*fighter);
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        if (!Chance(Value(2)))
            return;
        enemy.AddCC(Slowed(CrowdControl::Slow_BySUnit18, Value(3), Value(4)));
        enemy.AddCC(Hampered(CrowdControl::AspdDown_BySUnit18, Value(3), Value(4)));
    }

private:
    void Circle()
    {
        Fighters blades = UnitManager::GetUnits(team);
        std::erase_if(blades, [this](const BattleEntity* b) {
            return !UnitHelper::IsInLine(b->unitType, unitType) || !b->IsActive();
        });
        const auto own = std::ranges::find(blades, this);
        const BattleEntity* leader = UnitManager::GetHero(team);
        if (own == blades.end() || !leader)
            return;
        constexpr float kRadius = 2, kDegreesPerSecond = 60, kHaste = 24;
        const float share = static_cast<float>(own - blades.begin()) / static_cast<float>(blades.size());
        const float angle = 360 * share + static_cast<float>(std::fmod(Time::SceneTime() * kDegreesPerSecond, 360.0));
        const Vec2 hero = leader->GetPos();
        const float faster = 1 + OwnStat(StatType::Unit_A_18_Rotate_Speed_Up) / 100;
        SetPos(Lerp(GetPos(), hero + Vec2::FromAngle(angle) * kRadius,
                    std::clamp(faster * kHaste * Time::Delta(), 0.0f, 1.0f)));
        Look(hero - GetPos());
    }

    float duration = 0; // seconds until it falls
};

// Battery bot: aims at Value_3 to Value_4 - 1 more enemies. Its lightning leaps on from each with a chance of Value_1.
// When it falls it stays, and works again after the hero has stood beside it for Value_2 seconds.
class Unit_A_19_1 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<Unit_A_19_1>& type)
    {
        type.Base<Unit>();
        FIELDS(type, triggerWithHero, needed, timerImage);
    }

    void BreakOff() override
    {
        _isDead = false;
        SpecialUnit::BreakOff();
    }

    bool IsNotTargetAble() const override { return _isDead || SpecialUnit::IsNotTargetAble(); }
    bool IsLock() const override { return _isDead || SpecialUnit::IsLock(); }

    int GetProjectTileCnt() override
    {
        return SpecialUnit::GetProjectTileCnt() + MainUiHelper::GetRandom(Count(3), std::max(Count(4), Count(3) + 1));
    }

    void Animation_Attack() override
    {
        constexpr float kReach = 5;
        const auto strike = [self = Ref(*this)](BattleEntity* struck) {
            if (self)
                self->Strike(*struck);
        };
        AttackEach([&](BattleEntity& enemy) { Chain{EnemyTeam(), Value(1), kReach, strike}.Start(GetPos(), enemy); });
    }

    void EndDamaged() override
    {
        if (!IsDead() || _isDead || CheckRevival())
            return;
        PlayAnimation("NoBattery", true);
        SetState(State::Dead);
        rg->SetVelocity({});
        _isDead = true;
        _heroInTimer = Value(2);
        if (const BattleEntity* hero = UnitManager::GetHero(team))
            needed->sprite =
                AtlasLoader::GetSprite(HeroHelper::GetHeroIcon(hero->unitType, UnitManager::GetSkin(team)));
    }

    void PassTime() override
    {
        SpecialUnit::PassTime();
        if (!_isDead)
            return;
        if (!IsHeroBeside())
            _heroInTimer = Value(2);
        else if ((_heroInTimer -= Time::Delta()) <= 0)
            Revive();
        timerImage->amount = 1 - _heroInTimer / Value(2);
    }

    void Revive() override
    {
        _isDead = false;
        StateChanged(State::None);
        SetStats(); // while it lay there, stats that its side gained were not applied to it
        SetHp(GetFullHp());
        SetState(State::Idle);
        Activate_UnitRange(true);
    }

private:
    bool IsHeroBeside() const
    {
        return std::ranges::any_of(triggerWithHero->GetContacts(), [this](const Collider* other) {
            const BattleEntity* hero = UnitManager::GetUnitByCollider(*other);
            return hero && hero->team == team;
        });
    }

    Ref<Trigger2D> triggerWithHero;
    Ref<Image> needed, timerImage; // over it while it lies there: who has to come, and how long he has stayed
    bool _isDead = false;
    float _heroInTimer = 0; // seconds that the hero still has to stay
};

// Hammerer
class Unit_A_20_1 final : public FirstBlowUnit
{
public:
    Unit_A_20_1() : FirstBlowUnit(Ef_Type::Ef_Dmg_SUnit_12_1) {}
};

// Gunblade: cuts who is near and shoots the others, up to Value_1 - 1 more of them.
class Unit_A_21_1 final : public SpecialUnit
{
public:
    int GetProjectTileCnt() override
    {
        return special ? SpecialUnit::GetProjectTileCnt() + MainUiHelper::GetRandom(0, std::max(Count(1), 1)) : 1;
    }

    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) {
            Strike(enemy);
            enemy.ShowEf(special ? Ef_Type::Ef_Dmg_Unit_A_21_1 : Ef_Type::Ef_Dmg_SUnit_04_1);
        });
    }

protected:
    std::string ChooseAttack() override { return Choose(!IsAnyWithin(2)); }
};

} // namespace

const AtStart lineUnits_10_21{[] {
    Types::Add<Unit_A_10_1, Unit_A_11_1, Unit_A_11_3, Unit_A_12_3, Unit_A_13_1, Unit_A_14_1, Unit_A_15_1, Unit_A_16_1,
               Unit_A_17_1, Unit_A_18_1, Unit_A_19_1, Unit_A_20_1, Unit_A_21_1>();
}};
