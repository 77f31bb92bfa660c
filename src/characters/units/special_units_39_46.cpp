// Special units 39 to 46: boxing hare, fire hydra, guardian lion, mystery box, ancient rune, spirit owl, chameleon
// gunner, tipsy master; and the herb porter. Each kind says what its Value_1 to Value_7 mean.
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/first_blow_unit.h"
#include "engine/physics/body.h"
#include "field/effects/effect_manager.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"

namespace {

// Boxing hare: stuns with a chance of Value_1 for Value_2 seconds. A blow on somebody stunned lets the next one follow
// at once, every Value_3 seconds at most.
class SUnit_39 final : public SpecialUnit
{
public:
    void BeginLife() override { stunAttackCooldown = 0; }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        stunAttackCooldown -= Time::Delta();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        constexpr std::array efDmgTypes = {Ef_Type::Ef_Dmg_SUnit_33_1, Ef_Type::Ef_Dmg_SUnit_33_2,
                                           Ef_Type::Ef_Dmg_SUnit_33_3, Ef_Type::Ef_Dmg_SUnit_33_4};
        enemy.ShowEf(PickOne(efDmgTypes));
        if (Chance(Value(1)))
            enemy.AddCC(CC::Stun(Value(2)));
        if (!enemy.IsCC(CrowdControl::Stun) || stunAttackCooldown > 0)
            return;
        stunAttackCooldown = Value(3);
        SetCoolTime(0.1f);
    }

private:
    float stunAttackCooldown = 0;
};

// Fire hydra: spits at Value_1 enemies, from a head each. The fire burns all within Value_2.
class SUnit_40 final : public SpecialUnit
{
public:
    static void Describe(TypeBuilder<SUnit_40>& type)
    {
        type.Base<Unit>();
        FIELDS(type, listTrFire);
    }

    int GetProjectTileCnt() override { return SpecialUnit::GetProjectTileCnt() + Count(1) - 1; }

    void Animation_Attack() override
    {
        AttackEach([this, head = size_t{}](BattleEntity& enemy) mutable {
            Shots::Chase(*this, enemy, ProjectTileType::Unit_06_Ef, GetFirePosition(head++), Burn);
        });
    }

private:
    Vec2 GetFirePosition(size_t index) const
    {
        const int heads = static_cast<int>(listTrFire.size());
        return listTrFire[index < listTrFire.size() ? index : MainUiHelper::GetRandom(0, heads)]->Position();
    }

    static void Burn(Unit& unit, Vec2 at, BattleEntity*)
    {
        auto& self = static_cast<SUnit_40&>(unit);
        for (BattleEntity* hit : self.EnemiesNear(at, self.Value(2) + self.OwnStat(StatType::Splash_Range_Up)))
            self.Strike(*hit);
    }

    std::vector<Ref<Object>> listTrFire;
};

// Guardian lion. Value_4 is the chance to be offered to a player who has the units it is made of.
class SUnit_41 final : public FirstBlowUnit
{
public:
    SUnit_41() : FirstBlowUnit(Ef_Type::Ef_Dmg_SUnit_12_2) {}
};

// Surprises and runes only wait to be merged.
class SUnit_42 : public Unit
{
public:
    bool IsNotTargetAble() const override { return true; }
    bool IsStationary() const override { return true; }
    void AttackEnemy() override {}
    void Animation_Attack() override {}
};
class SUnit_43 final : public SUnit_42
{
};

// Spirit owl
class SUnit_44 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) { Chase(enemy, ProjectTileType::Ef_Atk_SUnit_44); });
    }
};

// Chameleon gunner: shoots at Value_1 enemies, in bursts of the size Value_2, and strikes whoever comes near. Both may
// stun for Value_5 seconds, with a chance of Value_3 from afar and Value_4 near.
//
// Instead of dying it hides: nobody can attack it, and it shoots slowly, until the hero has stood beside it for Value_6
// seconds or Value_7 seconds are over.
class SUnit_45 final : public SpecialShooter
{
public:
    static void Describe(TypeBuilder<SUnit_45>& type)
    {
        type.Base<SpecialShooter>();
        FIELDS(type, oTimer, timer);
    }

    void BreakOff() override
    {
        isHiding = false;
        hidings = 0;
        oTimer->SetActive(false);
        SpecialShooter::BreakOff();
    }

    bool IsNotTargetAble() const override { return isHiding || SpecialShooter::IsNotTargetAble(); }
    // Only the first time it hides does it count as fighting on: otherwise a fight against it might never end.
    bool IsHelpless() const override { return isHiding ? hidings > 1 : SpecialShooter::IsHelpless(); }
    float GetMoveSpeedMultiply() const override { return isHiding ? 0 : SpecialShooter::GetMoveSpeedMultiply(); }
    float GetAspd(int idx) const override
    {
        constexpr float kSlower = 4;
        return SpecialShooter::GetAspd(idx) * (isHiding ? kSlower : 1);
    }
    int GetProjectTileCnt() override
    {
        return isHiding || !special ? 1 : SpecialShooter::GetProjectTileCnt() + Count(1) - 1;
    }
    void PlayAnimation(const std::string& state, bool force) override
    {
        const bool isHidden = !isHiding || state == "Hide_Attack";
        SpecialShooter::PlayAnimation(isHidden ? state : "Hide_Idle", force);
    }

    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) {
            if (special || isHiding) {
                Shoot(enemy);
                return;
            }
            Strike(enemy);
            enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_08_1);
        });
    }

    void EndDamaged() override
    {
        if (!IsDead() || isHiding)
            SpecialShooter::EndDamaged();
        else if (!CheckRevival())
            EnterHideState();
    }

    void UpdateUnit() override
    {
        if (!isHiding) {
            SpecialShooter::UpdateUnit();
            return;
        }
        GetBattleData().TimeFlow();
        ToIdle();
        if (!rangeUnits.empty() && GetBattleData().coolTime <= 0)
            AttackEnemy();

        constexpr float HERO_NEAR_RANGE = 3;
        const BattleEntity* hero = UnitManager::GetHero(team);
        const bool isHeroNear = hero && !hero->IsDead() && Distance(hero->GetPos(), GetPos()) <= HERO_NEAR_RANGE;
        heroNearTimer = isHeroNear ? heroNearTimer + Time::Delta() : 0;
        reviveTimer -= Time::Delta();
        timer->SetLocalScale({std::max(isHeroNear ? 1 - heroNearTimer / Value(6) : reviveTimer / Value(7), 0.0f), 1});
        if (reviveTimer <= 0 || (isHeroNear && heroNearTimer >= Value(6)))
            ExitHideState();
    }

protected:
    std::string ChooseAttack() override
    {
        constexpr float MELEE_RANGE = 2;
        special = !IsAnyWithin(MELEE_RANGE);
        return isHiding ? "Hide_Attack" : special ? "Attack" : "On";
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        if (enemy.GetSort() != UnitSort::Boss && Chance(Value(special ? 3 : 4)))
            enemy.AddCC(CC::Stun(Value(5)));
    }

private:
    void Shoot(const BattleEntity& enemy)
    {
        auto* shot = ProjectTileManager::Create<ProjectTile_Shoot_Animator>(ProjectTileType::Ef_Atk_SUnit_45, Muzzle(),
                                                                            enemy.GetPos() - Muzzle());
        if (!shot)
            return;
        constexpr float kFar = 10, kSeconds = 0.7f;
        const auto burst = [shot](Unit& unit, BattleEntity&) {
            auto& self = static_cast<SUnit_45&>(unit);
            shot->Play("Boom");
            shot->ForceComplete(false);
            const float radius = self.Value(2) + self.OwnStat(StatType::Splash_Range_Up);
            for (BattleEntity* hit : self.EnemiesNear(shot->GetPos(), radius))
                self.Strike(*hit);
        };
        shot->Shoot(Muzzle() + (enemy.GetPos() - Muzzle()).Normalized() * kFar, kSeconds, Ease::Linear,
                    Shots::OnlyEnemies(*this, burst));
    }

    void EnterHideState()
    {
        isHiding = true;
        ++hidings;
        reviveTimer = Value(7);
        heroNearTimer = 0;
        SetHp(1);
        ResetPath();
        rg->SetVelocity({});
        PlayAnimation("Hide_Idle", true);
        oTimer->SetActive(true);
        SetStats();
    }

    void ExitHideState()
    {
        isHiding = false;
        oTimer->SetActive(false);
        SetStats();
        SetHp(GetFullHp());
        EffectManager::CreateAt(Ef_Type::Ef_Resurrection, GetPos());
        PlayAnimation("Idle", false);
        if (const BattleEntity* hero = UnitManager::GetHero(team); hero && !hero->IsDead())
            RecallToHero();
    }

    Ref<Object> oTimer, timer; // a gauge: how long it still hides
    bool isHiding = false;
    int hidings = 0; // in this life
    float reviveTimer = 0;
    float heroNearTimer = 0; // how long he has been there
};

// Drunken master: Value_1 percent more damage to stunned enemies. He may stun himself, with a chance of Value_2 for
// Value_3 seconds. Value_4 is the chance to be offered to a player who has the units he is made of.
class SUnit_46 final : public SpecialUnit
{
public:
    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        if (enemy.IsCC(CrowdControl::Stun))
            info.dmg += std::floor(info.dmg * Value(1) / 100);
        return SpecialUnit::Hit(enemy, info);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_12_2);
        if (Chance(Value(2)))
            AddCC(CC::Stun(Value(3)));
    }
};

// Leaves a potion where it falls, with a chance of Value_1.
class Token_SUnit_02 final : public Unit
{
public:
    void SetState(State newState) override
    {
        const bool dies = newState == State::Dead && GetState() != State::Dead;
        Unit::SetState(newState);
        if (dies && MainUiHelper::Is_Lotto(Value(1)))
            MapObjManager::CreateMapObj(MapObjType::Object_Potion_1, GetPos());
    }
};

} // namespace

const AtStart specialUnits_39_46{[] {
    Types::Add<SUnit_39, SUnit_40, SUnit_41, SUnit_42, SUnit_43, SUnit_44, SUnit_45, SUnit_46, Token_SUnit_02>();
}};
