// Special units 1 to 10: twin-axe reaver, moon dancer, field medic, stone giant, horn captain, iron warden, blood
// knight, grove spirit, duelist, gunslinger. Each kind says what its Value_1 to Value_7 mean.
#include "battle/fighters/aura.h"
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/periodic.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/special_unit.h"
#include "field/effects/ef_type.h"
#include "rules/stats/stat_type.h"

namespace {

// Twin-axe reaver: cleaves everybody around each target. Value_1 is the chance to strike twice.
class SUnit_01 final : public SpecialUnit
{
public:
    float GetDoubleAttPer() const override { return SpecialUnit::GetDoubleAttPer() + Value(1); }

    void Animation_Attack() override
    {
        AttackEach([this](const BattleEntity& aimed) {
            for (BattleEntity* enemy : EnemiesNear(aimed.GetPos(), 1 + OwnStat(StatType::Splash_Range_Up))) {
                enemy->ShowEf(enemy == &aimed ? Ef_Type::Ef_Dmg_SUnit_01_1 : Ef_Type::EfDmg_FireSplash);
                Strike(*enemy);
            }
        });
    }
};

// Moon dancer: strikes Value_1 enemies at once and, with a chance of Value_2, sends moonlight through them.
class SUnit_02 final : public SpecialUnit
{
public:
    int GetProjectTileCnt() override { return SpecialUnit::GetProjectTileCnt() + Count(1) - 1; }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets) {
            constexpr float kPast = 11; // times the way to the target
            const Vec2 at = enemy->GetPos();
            Strike(*enemy);
            if (special)
                Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_02_2, at, Distance(GetPos(), at) * kPast, 3);
        }
        special ? PlaySound_Etc_1() : PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override { return Choose(Chance(Value(2) + OwnStat(StatType::SUnit_02_Per))); }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_02_1); }
};

// Field medic: every Value_1 attacks also heal the most wounded mercenaries. If none is near, the next attack tries.
class SUnit_03 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        for (BattleEntity* enemy : targets)
            Chase(*enemy, ProjectTileType::Ef_Atk_SUnit_03_1);
        if (!targets.empty())
            PlaySound_Attack();
        if (special)
            Heal();
    }

protected:
    std::string ChooseAttack() override { return Choose(++attackCnt >= Count(1)); }

private:
    void Heal()
    {
        constexpr float kRadius = 5;
        Fighters allies = AlliesNear(GetPos(), kRadius);
        std::erase_if(allies, [this](const BattleEntity* a) { return a == this || a == UnitManager::GetHero(team); });
        if (allies.empty())
            return;
        attackCnt = 0;
        const int count = static_cast<int>(OwnStat(StatType::SUnit_03_TargetCnt)) + 1;
        for (BattleEntity* ally : BattleHelper::GetMinBy(allies, &BattleEntity::GetHpRatio, count))
            ally->HealAmount(GetAtt() * (1 + OwnStat(StatType::SUnit_03_HealPer) / 100));
    }
};

// Stone giant: smashes the ground with a chance of Value_1. That stuns with a chance of Value_2 for Value_3 seconds.
class SUnit_04 final : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets) {
            Strike(*enemy);
            enemy->ShowEf(Ef_Type::Ef_Dmg_SUnit_04_1);
        }
        if (!special) {
            PlaySound_Attack();
            return;
        }
        constexpr float kRadius = 2;
        for (BattleEntity* enemy : EnemiesNear(GetPos(), kRadius)) {
            Strike(*enemy);
            if (Chance(Value(2)))
                enemy->AddCC(CC::Stun(Value(3)));
        }
        ShowEf(Ef_Type::Ef_Dmg_SUnit_04_2);
        PlaySound_Etc_1();
    }

protected:
    std::string ChooseAttack() override { return Choose(Chance(Value(1) + OwnStat(StatType::SUnit_04_1))); }
};

// Horn captain: allies around him strike harder by Value_1 percent. His arrows burst, and whoever was hit takes Value_2
// percent more damage from then on.
class SUnit_05 final : public AuraUnit<SpecialShooter>
{
public:
    void Animation_Attack() override
    {
        constexpr auto burst = [](Unit& self, Vec2 at, BattleEntity*) {
            constexpr float kRadius = 1.5f;
            for (BattleEntity* hit : UnitManager::GetRangeUnits(self.EnemyTeam(), at, kRadius)) {
                Shots::Strike(self, *hit);
                hit->ShowEf(Ef_Type::EfDmg_FireSplash);
            }
        };
        AttackEach([&](BattleEntity& enemy) {
            Shots::Bomb(*this, enemy, ProjectTileType::Ef_Atk_SUnit_05_1, Muzzle(), burst);
        });
    }

protected:
    std::vector<CC> GetGifts(const BattleEntity& inside) const override
    {
        if (inside.team != team)
            return {};
        return {CC::Of(CrowdControl::Att, CrowdControl::AttUpBySUnit05, 0, Value(1) + OwnStat(StatType::SUnit_05_3))};
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_BySUnit05, 0, Value(2)));
    }
};

// Iron warden: allies around him take Value_1 percent less damage.
class SUnit_06 final : public AuraUnit<SpecialUnit>
{
public:
    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        if (!HasStat(StatType::SUnit_06_1))
            return;
        const CC haste = Haste();
        if (!GetCC(haste.type, haste.id)) // one who leaves takes it from all others
            AddCC(haste);
    }

    void SetStats() override
    {
        SpecialUnit::SetStats();
        aura->SetSize(1 + OwnStat(StatType::SUnit_06_3) / 100);
    }

protected:
    std::vector<CC> GetGifts(const BattleEntity& inside) const override
    {
        if (inside.team != team || inside.GetSort() == UnitSort::Hero)
            return {};
        std::vector<CC> gifts{CC::Of(CrowdControl::ReduceDmg, CrowdControl::ReduceDmg_BySUnit06, 0,
                                     Value(1) + OwnStat(StatType::SUnit_06_2))};
        if (HasStat(StatType::SUnit_06_1))
            gifts.push_back(Haste());
        return gifts;
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_06_1); }

private:
    CC Haste() const
    {
        return CC::Of(CrowdControl::Slow, CrowdControl::Fast_BySUnit06, 0, OwnStat(StatType::SUnit_06_1));
    }
};

// Blood knight: from Value_2 percent of his hit points up, he loses Value_3 percent a second. A kill gives him
// Value_4 percent back, unless it was by the wave of blood that he sends off with a chance of Value_1.
class SUnit_07 final : public SpecialUnit
{
public:
    void BeginLife() override { burning = Periodic(1); }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        if (burning.Flow(1) && GetHpRatio() >= Value(2) / 100)
            GetDamage({nullptr, GetFullHp() * Value(3) / 100});
    }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        if (special) {
            const auto touched = [](Unit& self, BattleEntity& enemy) {
                self.Unit::Hit(enemy, self.GetAttInfo(&enemy));
            };
            if (auto* wave = Shots::Area(*this, ProjectTileType::Ef_Atk_SUnit_07_2, GetPos(), touched))
                wave->Look(vLookDir);
        } else
            for (BattleEntity* enemy : targets)
                Strike(*enemy);
        PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override { return Choose(Chance(Value(1) + OwnStat(StatType::SUnit_07_2))); }
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        if (result.isKillCnt)
            HealRatio(Value(4) / 100);
        enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_07_1);
    }

private:
    Periodic burning;
};

// Grove spirit: heals the units around it by Value_2 percent every Value_1 seconds. It lashes out at everybody in
// range, twice with each attack.
class SUnit_08 final : public AuraUnit<SpecialUnit>
{
public:
    void BeginLife() override { timer = 0; }

    void SetStats() override
    {
        SpecialUnit::SetStats();
        aura->SetSize(1 + OwnStat(StatType::SUnit_08_1) / 100);
    }

    void UpdateUnit() override
    {
        SpecialUnit::UpdateUnit();
        timer += Time::Delta();
        if (timer < Value(1))
            return;
        timer = 0;
        for (BattleEntity* ally : aura->GetInside())
            if (ally->team == team && ally->GetSort() != UnitSort::Hero)
                ally->HealRatio((Value(2) + OwnStat(StatType::SUnit_08_2)) / 100);
        PlayAnimation("On");
    }

    void AttackEnemy() override
    {
        SpecialUnit::AttackEnemy();
        Animation_Attack();
    }

    void Animation_Attack() override
    {
        const Fighters enemies = GetValidRangeUnits();
        if (enemies.empty())
            return;
        for (BattleEntity* enemy : enemies)
            Strike(*enemy);
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_08_1); }

private:
    float timer = 0;
};

// Duelist
class SUnit_09 final : public CriticalUnit
{
protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        enemy.ShowEf(result.isCri ? Ef_Type::Ef_Dmg_SUnit_09_2 : Ef_Type::Ef_Dmg_SUnit_09_1);
    }
};

// Gunslinger: fires Value_2 to Value_3 shots in a row with a chance of Value_1. With a chance of Value_4 his shots go
// through everybody. Both may happen at once.
class SUnit_10 final : public SpecialShooter
{
public:
    float GetAvoid() const override { return SpecialShooter::GetAvoid() + OwnStat(StatType::SUnit_10_1); }

    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets) {
            const int shots = isSequence ? MainUiHelper::GetRandom(Count(2), Count(3) + 1) : 1;
            Every(this, Ticks{.period = 0.1f, .count = shots},
                  [this, enemy = FighterRef(enemy), pierces = special, isSequence = isSequence] {
                      if (enemy)
                          Shoot(*enemy, pierces, isSequence);
                  });
        }
        ++attackCnt;
        RollDoubleAttack();
    }

protected:
    std::string ChooseAttack() override
    {
        isSequence = Chance(Value(1));
        const std::string animation = Choose(Chance(Value(4)));
        return isSequence && !special ? "Attack_2" : animation;
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(attackCnt % 2 ? Ef_Type::Ef_Dmg_SUnit_10_2 : Ef_Type::Ef_Dmg_SUnit_10_1);
    }

private:
    void Shoot(BattleEntity& enemy, bool pierces, bool inSequence)
    {
        constexpr float kFar = 15, kSecondsPerUnit = 0.2f;
        if (pierces) {
            Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_10_1, enemy.GetPos(), kFar, kFar * kSecondsPerUnit,
                          Burst);
            PlaySound_Etc_2();
            return;
        }
        Chase(enemy, ProjectTileType::Ef_Dmg_SUnit_10_3, [](Unit& self, Vec2, BattleEntity* hit) {
            if (hit)
                Burst(self, *hit);
        });
        inSequence ? PlaySound_Etc_1() : PlaySound_Attack();
    }

    // Some hits reach those beside the target as well.
    static void Burst(Unit& unit, BattleEntity& enemy)
    {
        auto& self = static_cast<SUnit_10&>(unit);
        if (!Chance(self.OwnStat(StatType::SUnit_10_2))) {
            self.Strike(enemy);
            return;
        }
        for (BattleEntity* near : self.EnemiesNear(enemy.GetPos(), 1))
            self.Strike(*near);
    }

    bool isSequence = false;
};

} // namespace

const AtStart specialUnits_01_10{[] {
    Types::Add<SUnit_01, SUnit_02, SUnit_03, SUnit_04, SUnit_05, SUnit_06, SUnit_07, SUnit_08, SUnit_09, SUnit_10>();
}};
