// Special units 31 to 38: twin dragon, shadow cat, gatling gunner, scythe reaper, bomb inventor, storm caller,
// patient sniper, firework archer. Each kind says what its Value_1 to Value_7 mean.
#include "battle/fighters/battle_helper.h"
#include "battle/projectiles/chain.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/special_unit.h"
#include "engine/physics/body.h"
#include "field/effects/ef_skill_bar.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "field/ground/trigger_2d.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"

namespace {

// Twin dragon: with a chance of Value_1 both heads spit, at up to Value_2 more enemies. Its fire burns all around whom
// it hits. With a chance of Value_3 another one rises where it falls.
class SUnit_31 final : public SpecialShooter
{
public:
    static void Describe(TypeBuilder<SUnit_31>& type)
    {
        type.Base<SpecialShooter>();
        FIELDS(type, trFire2, trFire3);
    }

    int GetProjectTileCnt() override
    {
        return SpecialShooter::GetProjectTileCnt() +
               (special ? static_cast<int>(MainUiHelper::GetRandom(0.0f, Value(2))) : 0);
    }

    void Animation_Attack() override
    {
        AttackEach([this, isOther = false](BattleEntity& enemy) mutable {
            const Vec2 from = !special ? Muzzle() : isOther ? trFire3->Position() : trFire2->Position();
            Shots::Chase(*this, enemy, ProjectTileType::Ef_Atk_SUnit_31_1, from);
            isOther = !isOther;
        });
    }

    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        const GetDamageInfo result = SpecialShooter::Hit(enemy, info);
        constexpr float kRadius = 1.5f;
        for (BattleEntity* near : EnemiesNear(enemy.GetPos(), kRadius)) {
            near->GetDamage(info);
            near->ShowEf(Ef_Type::EfDmg_FireSplash);
        }
        return result;
    }

    void SetState(State newState) override
    {
        const bool dies = newState == State::Dead && GetState() != State::Dead;
        SpecialShooter::SetState(newState);
        if (dies && Chance(Value(3)))
            UnitManager::Create({.t = unitType, .m = team, .p = GetPos()}, {}); // belongs to no card
    }

protected:
    std::string ChooseAttack() override { return Choose(Chance(Value(1))); }

private:
    Ref<Object> trFire2, trFire3;
};

// Shadow cat: nobody can attack it, and it goes straight for its prey. After a kill it jumps onto the weakest enemy,
// with a chance of Value_1.
class SUnit_32 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<SUnit_32>& type)
    {
        type.Base<Unit>();
        OPERATIONS(type, EndAnimation_Attack);
    }

    bool IsNotTargetAble() const override { return true; }
    bool IsNavAgentEnabled() const override { return false; }

    void BeginLife() override { next = {}; }

    void OnPhysicsStep() override
    {
        constexpr float kNear = 1;
        const Vec2 way = target ? target->GetPos() - GetPos() : Vec2{};
        const bool isWalking = way.Length() > kNear && !IsStationary();
        rg->SetVelocity(isWalking ? way.Normalized() * GetMoveSpeed() : Vec2{});
        if (target)
            Look(way);
        if (isWalking && IsAnimationPlaying("Idle"))
            PlayAnimation("Move");
        else if (!isWalking && IsAnimationPlaying("Move"))
            PlayAnimation("Idle");
    }

    void EndAnimation_Attack()
    {
        if (!next)
            return;
        Teleport(next->GetPos());
        target = next;
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        if (result.isKillCnt && Chance(Value(1)))
            next = GetNextPrey(enemy);
    }

private:
    FighterRef next; // the enemy onto which it jumps at the end of an attack
};

// After Value_1 attacks it stands still and reloads for Value_2 seconds. A gauge shows both.
class MagazineUnit : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<MagazineUnit>& type)
    {
        type.Base<Unit>();
        FIELDS(type, efSkillBar);
    }

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        SpecialUnit::SetUnit(newType, newTeam, extra);
        efSkillBar->SetValue(0);
    }
    void BreakOff() override
    {
        if (std::exchange(reloadTime, 0.0f) > 0)
            efSkillBar->SetValue(0);
        SpecialUnit::BreakOff();
    }

    void AttackEnemy() override
    {
        if (!IsReloading())
            SpecialUnit::AttackEnemy();
    }
    bool DoNotPlayAnimation() const override { return IsReloading() || SpecialUnit::DoNotPlayAnimation(); }
    bool IsNotMoveAble() const override { return IsReloading() || SpecialUnit::IsNotMoveAble(); }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        if (!IsReloading())
            return;
        reloadTime -= Time::Delta();
        if (!IsReloading()) {
            ToIdle();
            PlayAnimation("Idle");
            SetCoolTime(0);
        }
        efSkillBar->SetValue(std::max(reloadTime, 0.0f) / Value(2));
    }

protected:
    virtual float GetReloadTime() const = 0;

    void UseRound()
    {
        ++attackCnt;
        efSkillBar->SetValue(std::min(static_cast<float>(attackCnt) / Value(1), 1.0f));
        if (attackCnt < Count(1))
            return;
        attackCnt = 0;
        reloadTime = GetReloadTime();
        PlayAnimation("On", true);
    }

private:
    bool IsReloading() const { return reloadTime > 0; }

    Ref<Ef_SkillBar> efSkillBar;
    float reloadTime = 0;
};

// Gatling: aims at Value_4 more enemies with a chance of Value_3. It may learn to fire faster the longer it strikes the
// same one.
class SUnit_33 final : public MagazineUnit
{
public:
    void BeginLife() override
    {
        aspdUp = 0;
        last = {};
    }

    int GetProjectTileCnt() override { return MagazineUnit::GetProjectTileCnt() + projectTileUp; }
    float GetAspdUp() const override { return MagazineUnit::GetAspdUp() + aspdUp; }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        for (BattleEntity* enemy : targets)
            Strike(*enemy);
        if (!targets.empty()) {
            Follow(*targets[0]); // only the first target: changing to the others would reset its speed each time
            RollDoubleAttack();
            PlaySound_Attack();
        }
        UseRound();
    }

protected:
    std::string ChooseAttack() override
    {
        projectTileUp = Chance(Value(3)) ? Count(4) : 0;
        return "Attack";
    }
    float GetReloadTime() const override { return Value(2) / ((1 + GetAspdUp() / 100) * GetAspdMultiply()); }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        constexpr Ef_Type kSparks[] = {Ef_Type::Ef_Dmg_SUnit_33_1, Ef_Type::Ef_Dmg_SUnit_33_2,
                                       Ef_Type::Ef_Dmg_SUnit_33_3, Ef_Type::Ef_Dmg_SUnit_33_4};
        enemy.ShowEf(kSparks[attackCnt % std::size(kSparks)]);
    }

private:
    void Follow(BattleEntity& enemy)
    {
        constexpr StatType kFaster = StatType::SameTarget_Aspd_Stack_Up;
        const float before = aspdUp;
        if (last != &enemy)
            aspdUp = 0;
        else if (HasStat(kFaster))
            aspdUp = std::min(aspdUp + OwnStat(kFaster), OwnStat(kFaster, 1));
        last = &enemy;
        if (aspdUp != before)
            SetStats();
    }

    int projectTileUp = 0; // more targets of this attack
    float aspdUp = 0;      // percent
    FighterRef last;       // whom it aimed at first
};

// Scythe reaper: cuts all around each target. Every Value_1 attacks it swings about itself and strikes whom the scythe
// touches, with Value_2 percent of its attack.
class SUnit_34 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<SUnit_34>& type)
    {
        type.Base<Unit>();
        FIELDS(type, trigger2D);
    }

    void OnCreated() override
    {
        SpecialUnit::OnCreated();
        const auto touched = [this](Unit&, BattleEntity& enemy) { HitWith(enemy, Value(2)); };
        trigger2D->SetCallBack(Shots::EnemiesAmong(*this, touched));
    }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        const Vec2 way = targets[0]->GetPos() - GetPos();
        constexpr float kRadius = 1.5f;
        for (const BattleEntity* aimed : targets) {
            for (BattleEntity* enemy : EnemiesNear(aimed->GetPos(), kRadius))
                Strike(*enemy);
            if (EffectBase* cut = EffectManager::CreateAt(Ef_Type::Ef_Atk_SUnit_34_1, aimed->GetPos()))
                cut->Look(way);
        }
        RollDoubleAttack();
        PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override
    {
        const float learned = OwnStat(StatType::SUnit_34_1);
        ++attackCnt;
        const std::string animation = Choose(IsNth(learned > 0 ? static_cast<int>(learned) : Count(1)));
        if (special)
            PlaySound_Etc_1();
        return animation;
    }

private:
    Ref<Trigger2D> trigger2D; // sweeps around him
};

// Mad bomber: every Value_1 attacks he drops a great bomb on somebody in range, which stuns for Value_2 seconds.
class SUnit_35 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = special ? GetValidRangeUnits() : TakeAim();
        if (targets.empty())
            return;
        if (special) {
            DropBomb(PickOne(targets)->GetPos());
            ThrowMore(targets);
        } else {
            for (BattleEntity* enemy : targets)
                Chase(*enemy, ProjectTileType::Ef_Atk_SUnit_35_1);
            PlaySound_Attack();
        }
        RollDoubleAttack();
    }

protected:
    std::string ChooseAttack() override
    {
        ++attackCnt;
        return Choose(IsNth(Count(1)));
    }

private:
    void DropBomb(Vec2 at)
    {
        auto* bomb = EffectManager::CreateAt<EffectSpecialCallBack>(Ef_Type::Ef_Atk_SUnit_35_2, at);
        if (!bomb)
            return;
        bomb->SetSpecialCallBack([self = Ref(*this), at] {
            if (!self)
                return;
            constexpr float kRadius = 2.5f;
            const float learned = self->OwnStat(StatType::SUnit_35_1, 2);
            for (BattleEntity* hit : self->EnemiesNear(at, kRadius)) {
                self->HitWith(*hit, learned > 0 ? learned : 100);
                hit->AddCC(CC::Stun(static_cast<float>(self->Count(2))));
            }
            self->PlaySound_Etc_1();
        });
    }

    // Small ones for the others, once he has learned it.
    void ThrowMore(const Fighters& enemies)
    {
        if (!HasStat(StatType::SUnit_35_1))
            return;
        const int least = static_cast<int>(OwnStat(StatType::SUnit_35_1));
        const int most = static_cast<int>(OwnStat(StatType::SUnit_35_1, 1));
        const size_t count = static_cast<size_t>(MainUiHelper::GetRandom(least, most + 1));
        for (size_t i = 0; i < std::min(count, enemies.size()); ++i)
            Chase(*enemies[i], ProjectTileType::Ef_Atk_SUnit_35_1);
    }
};

// Storm caller: his shots pierce far enemies, and he strikes near ones. Lightning may leap on from an enemy he hits:
// with a chance of Value_1 far away, Value_2 near. A near attack shortens the wait for the next one by Value_3 percent.
class SUnit_36 final : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        if (special) {
            for (const BattleEntity* enemy : targets)
                Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_36_2, enemy->GetPos(), 10, 3, Shock);
            PlaySound_Etc_1();
            return;
        }
        for (BattleEntity* enemy : targets) {
            Strike(*enemy);
            enemy->ShowEf(Ef_Type::Ef_Dmg_SUnit_36_1);
            if (!enemy->IsDead() && Chance(Value(2)))
                StaticField(*enemy, enemy->GetPos());
        }
        ReduceCoolTime(Value(3));
        PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override
    {
        const BattleEntity* best = BattleHelper::FindBestTargetSingle(this, GetValidRangeUnits(), GetPos());
        constexpr float kNear = 2.5f;
        return Choose(best && Distance(best->GetPos(), GetPos()) > kNear);
    }

private:
    static void Shock(Unit& unit, BattleEntity& enemy)
    {
        auto& self = static_cast<SUnit_36&>(unit);
        self.Strike(enemy);
        constexpr float kRadius = 5;
        if (!Chance(self.Value(1)))
            return;
        Fighters others = self.EnemiesNear(enemy.GetPos(), kRadius);
        std::erase(others, &enemy);
        if (!others.empty())
            self.StaticField(*others[0], enemy.GetPos());
    }

    void StaticField(BattleEntity& first, Vec2 vStart)
    {
        constexpr float kLeapPercent = 50, kReach = 10;
        Chain{EnemyTeam(), kLeapPercent, kReach,
              [self = Ref(*this)](BattleEntity* struck) {
                  if (self)
                      self->Strike(*struck);
              }}
            .Start(vStart, first);
    }
};

// Siege sniper: after the hero has stood still for a second, he shoots Value_1 units farther, with a burst that is
// Value_2 larger.
class SUnit_37 final : public SpecialUnit
{
public:
    void BreakOff() override
    {
        _isOn = false;
        second = 1;
        SpecialUnit::BreakOff();
    }

    void PassTime() override
    {
        SpecialUnit::PassTime();
        const BattleEntity* hero = UnitManager::GetHero(team);
        const bool isMoving = hero && hero->GetState() == State::Move;
        if (_isOn ? isMoving : !isMoving && !IsLock() && (second -= Time::Delta()) <= 0)
            Mutation(!_isOn);
    }

    float GetRangeUp() const override { return SpecialUnit::GetRangeUp() + (_isOn ? Value(1) : 0); }
    void PlayAnimation(const std::string& state, bool force) override
    {
        const bool isLong = _isOn && (state == "Idle" || state == "Attack");
        SpecialUnit::PlayAnimation(isLong ? "Long_" + state : state, force);
    }

    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& aimed) {
            const float radius = 1.5f + (_isOn ? Value(2) : 0);
            for (BattleEntity* enemy : EnemiesNear(aimed.GetPos(), radius))
                enemy->GetDamage(GetAttInfo(enemy));
            aimed.ShowEf(_isOn ? Ef_Type::Ef_Dmg_SUnit_37_2 : Ef_Type::Ef_Dmg_SUnit_37_1);
        });
    }

private:
    void Mutation(bool on)
    {
        _isOn = on;
        second = 1;
        PlayAnimation(on ? "On" : "Idle", false);
        SetStats();
    }

    bool _isOn = false;
    float second = 1; // that the hero still has to stand
};

// Rocket archer: his rockets burst where they come down. He aims at Value_4 more enemies with a chance of Value_3.
class SUnit_38 final : public MagazineUnit
{
public:
    int GetProjectTileCnt() override
    {
        return MagazineUnit::GetProjectTileCnt() + (Chance(Value(3) + OwnStat(StatType::SUnit_38_3)) ? Count(4) : 0);
    }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        for (BattleEntity* enemy : targets)
            Shots::Bomb(*this, *enemy, ProjectTileType::Ef_Atk_SUnit_38_1, GetPos(),
                        [](Unit& self, Vec2 at, BattleEntity*) {
                            constexpr float kRadius = 1.5f;
                            for (BattleEntity* hit : UnitManager::GetRangeUnits(self.EnemyTeam(), at, kRadius))
                                Shots::Strike(self, *hit);
                        });
        if (!targets.empty()) {
            RollDoubleAttack();
            PlaySound_Attack();
        }
        UseRound();
    }

protected:
    float GetReloadTime() const override { return Value(2) - OwnStat(StatType::SUnit_38_1); }
};

} // namespace

const AtStart specialUnits_31_38{
    [] { Types::Add<SUnit_31, SUnit_32, SUnit_33, SUnit_34, SUnit_35, SUnit_36, SUnit_37, SUnit_38>(); }};
