// Special units 21 to 30: cannoneer, swamp witch, vampire count, wild bear warrior, paladin, rolling armadillo,
// werewolf, mother mushroom with her little ones, star sage, ice queen. Each kind says what its Value_1
// to Value_7 mean.
#include "battle/fighters/aura.h"
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/periodic.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/rolling_unit.h"
#include "characters/weapons/unit_shots.h"
#include "core/events/event_manager.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "rules/stats/stat_type.h"

namespace {

// Cannoneer: aims at up to Value_1 - 1 more enemies. A hit explodes with a chance of Value_2.
class SUnit_21 final : public SpecialUnit
{
public:
    int GetProjectTileCnt() override
    {
        return SpecialUnit::GetProjectTileCnt() + MainUiHelper::GetRandom(0, std::max(Count(1), 1));
    }

    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        const GetDamageInfo result = SpecialUnit::Hit(enemy, info);
        const bool explodes = Chance(Value(2));
        constexpr float kRadius = 1.5f;
        if (explodes)
            for (BattleEntity* near : EnemiesNear(enemy.GetPos(), kRadius))
                near->GetDamage(info);
        enemy.ShowEf(explodes ? Ef_Type::Ef_Dmg_SUnit_21_2 : Ef_Type::Ef_Dmg_SUnit_21_1);
        return result;
    }
};

// Swamp witch: enemies around her are Value_1 percent slower. Each ally that falls adds Value_2 percent to her hit
// points, up to Value_3 percent.
class SUnit_22 final : public AuraUnit<SpecialUnit>
{
public:
    void OnEnabled() override { EventManager::Listen(UEventType::UnitReturned, this, &SUnit_22::OnUnitReturned); }

    void BeginLife() override
    {
        aspdUp = up = 0;
        burning = Periodic(1);
    }

    float GetHpPerUp() const override { return SpecialUnit::GetHpPerUp() + up; }
    float GetAspdUp() const override { return SpecialUnit::GetAspdUp() + aspdUp; }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        if (!burning.Flow(1) || !HasStat(StatType::SUnit_22_4))
            return;
        for (BattleEntity* inside : aura->GetInside())
            if (inside->team != team) {
                SetDamageInfo info = GetAttInfo(inside);
                info.dmg *= OwnStat(StatType::SUnit_22_4) / 100;
                inside->GetDamage(info);
            }
    }

    void Animation_Attack() override
    {
        SpecialUnit::Animation_Attack();
        if (!HasStat(StatType::SUnit_22_3))
            return;
        aspdUp += OwnStat(StatType::SUnit_22_3);
        SetStats();
    }

protected:
    std::vector<CC> GetGifts(const BattleEntity& inside) const override
    {
        if (inside.team == team)
            return {};
        const float slower = Value(1) + OwnStat(StatType::SUnit_22_2);
        return {Slowed(CrowdControl::Slow_BySUnit22, 0, slower), Hampered(CrowdControl::Aspd_BySUnit22, 0, slower)};
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(attackCnt++ % 2 ? Ef_Type::Ef_Dmg_SUnit_22_1 : Ef_Type::Ef_Dmg_SUnit_22_2);
    }

private:
    void OnUnitReturned(const BattleEntity* fallen)
    {
        if (IsLock() || !fallen || (fallen->team != team && !HasStat(StatType::SUnit_22_5)))
            return;
        up = std::min(up + Value(2) + OwnStat(StatType::SUnit_22_1), Value(3));
        HpChanged();
    }

    Periodic burning;
    float aspdUp = 0, up = 0; // percent
};

// Vampire count: drinks Value_2 percent of the damage he deals and strikes again at once with the same chance. After a
// kill he flies to the weakest enemy, every Value_4 seconds at most.
class SUnit_23 final : public SpecialUnit
{
public:
    void BeginLife() override { skillCoolTime = 0; }
    void BreakOff() override
    {
        dash.Kill();
        SpecialUnit::BreakOff();
    }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        skillCoolTime -= Time::Delta();
    }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets)
            Strike(*enemy);
        if (Chance(Value(2) + OwnStat(StatType::SUnit_23_2)))
            SetCoolTime(0.1f);
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        enemy.ShowEf(attackCnt++ % 2 ? Ef_Type::Ef_Dmg_SUnit_23_1 : Ef_Type::Ef_Dmg_SUnit_23_2);
        HealAmount(result.dmg * (Value(2) + OwnStat(StatType::SUnit_23_1)) / 100);
        PlaySound_Etc_1();
        if (!result.isKillCnt || skillCoolTime > 0)
            return;
        if (const BattleEntity* prey = GetNextPrey(enemy))
            FlyTo(prey->GetPos());
    }

private:
    void FlyTo(Vec2 point)
    {
        constexpr float kSecondsPerUnit = 0.06f;
        skillCoolTime = Value(4);
        Look(point - GetPos());
        ResetPath();
        EnableCollider(false);
        Activate_UnitRange(false);
        StateChanged(State::None);
        PlayAnimation("On");
        dash.Kill();
        dash = Tween::Move(object, point, Distance(GetPos(), point) * kSecondsPerUnit).OnComplete([this, point] {
            Teleport(point);
            EnableCollider(true);
            Activate_UnitRange(true);
            ToIdle();
        });
    }

    Tween dash;
    float skillCoolTime = 0;
};

// Wild bear: with a chance of Value_1, an enemy that it hits takes Value_3 percent more damage for Value_2 seconds.
// From Value_4 percent of its hit points down its attack is Value_5 percent higher.
class SUnit_24 final : public SpecialUnit
{
public:
    float GetAtt(int idx) const override
    {
        const bool isHurt = GetHpRatio() <= Value(4) / 100;
        return SpecialUnit::GetAtt(idx) * (1 + (isHurt ? Value(5) / 100 : 0));
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_24_1);
        if (Chance(Value(1) + OwnStat(StatType::SUnit_24_1)))
            enemy.AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_BySUnit24, Value(2),
                               Value(3) + OwnStat(StatType::SUnit_24_2)));
    }
};

// Paladin: a critical attack heals the others around him by Value_1 percent.
class SUnit_25 final : public CriticalUnit
{
public:
    void Animation_Attack() override
    {
        if (rangeUnits.empty())
            return;
        for (BattleEntity* enemy : TakeAim())
            Strike(*enemy);
        if (special) {
            for (BattleEntity* ally : AlliesNear(GetPos(), GetRange() + 1))
                if (ally != this)
                    ally->HealRatio((Value(1) + OwnStat(StatType::SUnit_25_2)) / 100);
            PlaySound_Etc_1();
        }
        RollDoubleAttack();
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        enemy.ShowEf(result.isCri ? Ef_Type::Ef_Dmg_SUnit_25_2 : Ef_Type::Ef_Dmg_SUnit_25_1);
    }
};

// Rolling armadillo: from wall to wall, each time towards the nearest enemy. It stuns with a chance of Value_1 for
// Value_2 seconds.
class SUnit_26 final : public RollingUnit
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        RollingUnit::SetUnit(newType, newTeam, extra);
        Aim();
    }

    void BreakOff() override
    {
        vDir = {};
        RollingUnit::BreakOff();
    }

    void FindEnemy() override
    {
        if (vDir == Vec2{}) // it hasn't aimed yet, or there was nobody
            Aim();
    }

protected:
    void Aim() override
    {
        const BattleEntity* nearest = FindNearest();
        Head(nearest ? nearest->GetPos() - GetPos() : Vec2{});
    }
    void Touch(BattleEntity& enemy) override
    {
        if (Chance(Value(1) + OwnStat(StatType::SUnit_26_2)))
            enemy.AddCC(CC::Stun(Value(2) + OwnStat(StatType::SUnit_26_3)));
        Strike(enemy);
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_26_1); }
};

// Werewolf: when he is hit he may turn into a wolf, with a chance of Value_1, for Value_4 seconds. The wolf is faster,
// by Value_2 percent, and drinks Value_3 percent of the damage that he deals.
class SUnit_27 final : public SpecialUnit
{
public:
    void BreakOff() override
    {
        isUp = false;
        manAgain.Stop();
        SpecialUnit::BreakOff();
    }

    GetDamageInfo GetDamage(SetDamageInfo info) override
    {
        const GetDamageInfo result = SpecialUnit::GetDamage(info);
        if (!isUp && !IsDead() && Chance(Value(1))) {
            Change(true);
            manAgain = After(this, Value(4), [this] { Change(false); });
            PlaySound_Etc_2();
        }
        return result;
    }

    void Animation_Attack() override
    {
        if (isUp)
            PlaySound_Etc_1();
        SpecialUnit::Animation_Attack();
    }

    float GetAspdUp() const override
    {
        return SpecialUnit::GetAspdUp() + (isUp ? Value(2) + OwnStat(StatType::SUnit_27_1) : 0);
    }
    std::string GetMoveAnimation() const override { return isUp ? "Move_2" : "Move"; }
    void PlayAnimation(const std::string& state, bool force) override
    {
        SpecialUnit::PlayAnimation(isUp ? state + "_2" : state, force);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        enemy.ShowEf(isUp ? Ef_Type::Ef_Dmg_SUnit_27_2 : Ef_Type::Ef_Dmg_SUnit_27_1);
        if (isUp)
            HealAmount(result.dmg * (Value(3) + OwnStat(StatType::SUnit_27_1, 1)) / 100);
    }

private:
    void Change(bool up)
    {
        EffectManager::CreateAt(Ef_Type::Ef_SUnit_27_Change, GetPos());
        isUp = up;
        SetStats();
        PlayAnimation("Idle", false);
    }

    bool isUp = false;
    Timer manAgain;
};

// A little mushroom: goes when its time is over.
class SUnit_28_Token final : public SpecialUnit
{
public:
    void SetDuration(float seconds) { duration = seconds; }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        duration -= Time::Delta();
        if (duration <= 0)
            Dead();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_28_1); }

private:
    float duration = 0;
};

// Mother mushroom: when she is hit she may call a little one, with a chance of Value_1, for Value_2 seconds. She has
// Value_3 of them at most.
class SUnit_28 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<SUnit_28>& type)
    {
        type.Base<Unit>();
        FIELDS(type, trSumon);
    }

    void BeginLife() override { listTokens.clear(); }

    GetDamageInfo GetDamage(SetDamageInfo info) override
    {
        const GetDamageInfo result = SpecialUnit::GetDamage(info);
        std::erase_if(listTokens, [](const FighterRef& token) { return !token || token->IsDead(); });
        const int most = Count(3) + static_cast<int>(OwnStat(StatType::SUnit_28_1));
        if (static_cast<int>(listTokens.size()) < most && Chance(Value(1) + OwnStat(StatType::SUnit_28_2)))
            Call();
        return result;
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_28_1); }

private:
    void Call()
    {
        const FieldUnitData card{.t = UnitType::SUnit_28_Token, .m = team, .p = trSumon->Position()};
        auto* token = dynamic_cast<SUnit_28_Token*>(UnitManager::Create(card, {}));
        if (!token)
            return;
        token->SetDuration(Value(2));
        listTokens.emplace_back(token);
        PlaySound_Etc_1();
    }

    Ref<Object> trSumon;
    std::vector<FighterRef> listTokens;
};

// Star sage: every Value_1 attacks he may, with a chance of Value_2, call Value_3 meteors that strike with Value_4
// percent of his attack. His other shots hurt those on their way and around their target.
class SUnit_29 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        if (rangeUnits.empty())
            return;
        if (special)
            CallMeteors();
        else
            Shoot();
    }

protected:
    std::string ChooseAttack() override
    {
        ++attackCnt;
        return Choose(IsNth(Count(1)) && Chance(Value(2) + OwnStat(StatType::SUnit_29_2)));
    }

private:
    static Fighters PickSome(const Fighters& from, int count)
    {
        Fighters picked;
        const int all = static_cast<int>(from.size());
        for (const int i : MainUiHelper::PickRand(all, std::min(count, all)))
            picked.push_back(from[i]);
        return picked;
    }

    void CallMeteors()
    {
        constexpr float kReach = 30, kRadius = 1.5f;
        const int count = Count(3) + static_cast<int>(OwnStat(StatType::SUnit_29_3));
        for (const BattleEntity* enemy : PickSome(EnemiesNear(GetPos(), kReach), count)) {
            auto* meteor = EffectManager::CreateAt<EffectSpecialCallBack>(Ef_Type::Ef_Atk_SUnit_29_2, enemy->GetPos());
            if (!meteor)
                return;
            meteor->SetSpecialCallBack([self = Ref(*this), at = enemy->GetPos()] {
                if (!self)
                    return;
                for (BattleEntity* hit : self->EnemiesNear(at, kRadius)) {
                    hit->ShowEf(Ef_Type::Ef_Dmg_SUnit_29_2);
                    self->HitWith(*hit, self->Value(4) + self->OwnStat(StatType::SUnit_29_1));
                }
                self->PlaySound_Etc_1();
            });
        }
    }

    void Shoot()
    {
        constexpr float kSecondsPerUnit = 0.05f;
        for (BattleEntity* enemy : PickSome(GetValidRangeUnits(), GetProjectTileCnt())) {
            Look(enemy->GetPos() - GetPos());
            const Vec2 from = GetPos(), way = enemy->GetPos() - from; // along the ground, where those on the way stand
            auto* star = ProjectTileManager::Create<Ef_Atk_SUnit_29_1>(ProjectTileType::Ef_Atk_SUnit_29_1, from, way);
            if (!star)
                return;
            const auto touched = [enemy](Unit& self, BattleEntity& onWay) {
                if (&onWay == enemy)
                    return;
                Shots::Strike(self, onWay);
                onWay.ShowEf(Ef_Type::Ef_Dmg_SUnit_29_2);
            };
            star->SetTrigger2D(Shots::OnlyEnemies(*this, touched));
            const auto arrive = [self = Ref(*this), star = Ref(*star), enemy, survivor = FighterRef(enemy)] {
                if (self && star)
                    self->Arrive(star->GetPos(), enemy, survivor);
            };
            star->SetTarget(enemy, from, way.Length() * kSecondsPerUnit, arrive, Muzzle().y - from.y);
        }
        PlaySound_Attack();
    }

    void Arrive(Vec2 at, const BattleEntity* aimedAt, BattleEntity* survivor)
    {
        constexpr float kRadius = 2;
        Fighters hits = EnemiesNear(at, kRadius);
        std::erase(hits, aimedAt);
        if (survivor)
            hits.push_back(survivor);
        for (BattleEntity* hit : hits) {
            Strike(*hit);
            hit->ShowEf(Ef_Type::Ef_Dmg_SUnit_29_1);
        }
    }
};

// Ice queen: every Value_1 attacks she may, with a chance of Value_2, strike up to Value_3 more enemies and lay ice
// under them, of which there are Value_4 sheets at most. The ice lies for Value_6 seconds, larger with a chance of
// Value_5.
class SUnit_30 final : public SpecialUnit
{
public:
    void BeginLife() override { listProjectTiles.clear(); }

    int GetProjectTileCnt() override
    {
        return SpecialUnit::GetProjectTileCnt() +
               (special ? static_cast<int>(MainUiHelper::GetRandom(0.0f, Value(3))) : 0);
    }

    void Animation_Attack() override
    {
        for (BattleEntity* enemy : TakeAim()) {
            Strike(*enemy);
            enemy->ShowEf(special ? Ef_Type::Ef_Dmg_SUnit_30_2 : Ef_Type::Ef_Dmg_SUnit_30_1);
            if (special)
                LayIce(enemy->GetPos());
        }
        PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override
    {
        ++attackCnt;
        return Choose(IsNth(Count(1)) && Chance(Value(2) + OwnStat(StatType::SUnit_30_2)));
    }

private:
    void LayIce(Vec2 at)
    {
        std::erase_if(listProjectTiles, [](const auto& ice) { return !ice || !ice->IsActive(); });
        if (static_cast<int>(listProjectTiles.size()) >= Count(4))
            return;
        auto* ice = ProjectTileManager::Create<Ef_Atk_SUnit_30_2_1>(ProjectTileType::Ef_Atk_SUnit_30_2_1);
        if (!ice)
            return;
        ice->team = team;
        ice->SetPos(at);
        ice->Set(Chance(Value(5)));
        ice->SetDuration(Value(6));
        listProjectTiles.emplace_back(*ice);
        PlaySound_Etc_1();
    }

    std::vector<Ref<Ef_Atk_SUnit_30_2_1>> listProjectTiles;
};

} // namespace

const AtStart specialUnits_21_30{[] {
    Types::Add<SUnit_21, SUnit_22, SUnit_23, SUnit_24, SUnit_25, SUnit_26, SUnit_27, SUnit_28, SUnit_28_Token, SUnit_29,
               SUnit_30>();
}};
