// Special units 11 to 20: hook pirate king, thunder monk, grave keeper, pack leader, frost archer, bolt master, hive
// guard, dragonling, wind blade, clockmaker. Each kind says what its Value_1 to Value_7 mean.
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/periodic.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/units/special_unit.h"
#include "core/events/event_manager.h"
#include "field/effects/effect_manager.h"
#include "rules/stats/stat_type.h"

namespace {

int CountFighters(Team team)
{
    return static_cast<int>(UnitManager::GetUnits(team).size());
}

// Hook pirate: a kill drags the farthest enemy in front of him. Bosses stay where they are.
class SUnit_11 final : public SpecialUnit
{
public:
    void BeginLife() override { isMustCri = false; }

    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        info.isCri |= std::exchange(isMustCri, false);
        return SpecialUnit::Hit(enemy, info);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo& result) override
    {
        enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_11_1);
        if (result.isKillCnt)
            Pull();
    }

private:
    void Pull()
    {
        Fighters enemies = UnitManager::GetUnits(EnemyTeam());
        std::erase_if(enemies, [](const BattleEntity* enemy) {
            return enemy->IsNotTargetAble() || UnitManager::GetData(enemy->unitType).IsBoss;
        });
        if (enemies.empty())
            return;
        const int count = static_cast<int>(OwnStat(StatType::SUnit_11_2)) + 1;
        for (BattleEntity* enemy : BattleHelper::GetFarthestUnit(enemies, GetPos(), count))
            if (EffectBase* hook = enemy->ShowEf(Ef_Type::Ef_Atk_SUnit_11_2))
                hook->AddCallBack([self = FighterRef(this), this, enemy = FighterRef(enemy)] {
                    if (!self || !enemy)
                        return;
                    enemy->Teleport(GetPos() + vLookDir);
                    isMustCri = HasStat(StatType::SUnit_11_3);
                });
        PlaySound_Etc_1();
    }

    bool isMustCri = false; // the next hit shows as a critical one
};

// Thunder monk: stuns with a chance of Value_1 for Value_2 seconds.
class SUnit_12 final : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets) {
            Strike(*enemy);
            if (special)
                enemy->AddCC(CC::Stun(Value(2)));
        }
        special ? PlaySound_Etc_1() : PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override { return Choose(Chance(Value(1) + OwnStat(StatType::SUnit_12_2))); }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(attackCnt++ % 2 ? Ef_Type::Ef_Dmg_SUnit_12_2 : Ef_Type::Ef_Dmg_SUnit_12_1);
    }
};

// Grave keeper: Value_1 percent more attack for each ally that falls, up to Value_4 times. Every Value_2 seconds he
// heals those around him by Value_3 percent, even while he is stunned.
class SUnit_13 final : public SpecialUnit
{
public:
    void OnEnabled() override { EventManager::Listen(UEventType::UnitReturned, this, &SUnit_13::OnUnitReturned); }

    void BeginLife() override
    {
        attUp = 0;
        healing = Periodic();
    }

    void PassTime() override
    {
        SpecialUnit::PassTime();
        constexpr float kRadius = 2;
        if (!healing.Flow(Value(2)))
            return;
        for (BattleEntity* ally : AlliesNear(GetPos(), kRadius))
            ally->HealRatio(Value(3) / 100);
    }

    float GetAtt(int idx) const override { return SpecialUnit::GetAtt(idx) * (1 + attUp / 100); }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        constexpr float kStrong = 50;
        enemy.ShowEf(attUp > kStrong ? Ef_Type::Ef_Dmg_SUnit_13_1 : Ef_Type::Ef_Dmg_SUnit_13_2);
    }

private:
    void OnUnitReturned(const BattleEntity* fallen)
    {
        if (IsLock() || attackCnt >= Count(4) || !fallen || (fallen->team != team && !HasStat(StatType::SUnit_13_3)))
            return;
        attUp += Value(1) + OwnStat(StatType::SUnit_13_1);
        ++attackCnt;
    }

    float attUp = 0; // percent
    Periodic healing;
};

// Pack leader: Value_1 percent more attack for every other fighter of his side.
class SUnit_14 final : public SpecialShooter
{
public:
    float GetAtt(int idx) const override
    {
        return SpecialShooter::GetAtt(idx) * (1 + Value(1) * static_cast<float>(CountFighters(team) - 1) / 100);
    }
    float GetAspd(int idx) const override
    {
        return SpecialShooter::GetAspd(idx) / (1 + OwnStat(StatType::SUnit_14_1) / 100);
    }

    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) { Chase(enemy, ProjectTileType::Ef_Atk_SUnit_14_1); });
    }
};

// Frost archer: slows by Value_2 percent for Value_1 seconds and pierces with a chance of Value_3.
class SUnit_15 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        const bool pierces = Chance(Value(3) + OwnStat(StatType::SUnit_15_2));
        for (BattleEntity* enemy : targets)
            if (pierces) {
                constexpr float kPast = 4; // times the way to the target
                Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_15_2, enemy->GetPos(),
                              Distance(GetPos(), enemy->GetPos()) * kPast, 1, [](Unit& self, BattleEntity& touched) {
                                  Shots::Strike(self, touched);
                                  touched.ShowEf(Ef_Type::Ef_Dmg_SUnit_15_2);
                              });
                PlaySound_Etc_1();
            } else {
                Chase(*enemy, ProjectTileType::Ef_Atk_SUnit_15_1);
                PlaySound_Attack();
            }
        RollDoubleAttack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        const float slower = Value(2) + OwnStat(StatType::SUnit_15_1);
        enemy.AddCC(Slowed(CrowdControl::Slow_BySUnit15, Value(1), slower));
        enemy.AddCC(Hampered(CrowdControl::Aspd_BySUnit15, Value(1), slower));
    }
};

// Bolt master: every Value_1 shots, the first one included, one may pierce, with a chance of Value_2.
class SUnit_16 final : public SpecialShooter
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets) {
            const bool mayPierce = attackCnt == 0 || IsNth(Count(1));
            ++attackCnt;
            if (mayPierce && Chance(Value(2) + OwnStat(StatType::SUnit_16_1))) {
                Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_16_2, enemy->GetPos(), 10, 1);
                PlaySound_Etc_1();
            } else {
                Chase(*enemy, ProjectTileType::Ef_Atk_SUnit_16_1);
                PlaySound_Attack();
            }
        }
        RollDoubleAttack();
    }
};

// Hive guard: attacks Value_1 percent faster for every fighter of his side, up to Value_2 percent.
class SUnit_17 final : public CriticalUnit
{
public:
    void OnEnabled() override { EventManager::Listen(UEventType::UnitCountChanged, this, &SUnit_17::AspdChanged); }

    float GetAspd(int idx) const override
    {
        const int count = CountFighters(team) + (HasStat(StatType::SUnit_17_3) ? CountFighters(EnemyTeam()) : 0);
        return CriticalUnit::GetAspd(idx) / (1 + std::min(Value(1) * static_cast<float>(count), Value(2)) / 100);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override { enemy.ShowEf(Ef_Type::Ef_Dmg_SUnit_17_1); }
};

// Dragonling: breathes fire. Those burnt take Value_3 percent more damage for Value_2 seconds, with a chance of
// Value_1.
class SUnit_18 final : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        constexpr float kMouth = 0.9f; // its height above the ground
        for (const BattleEntity* enemy : targets) {
            auto* fire = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(
                ProjectTileType::Ef_Atk_SUnit_18_2, GetPos(), enemy->GetPos() - GetPos());
            if (!fire)
                return;
            fire->MultiplyScale(GetRange() / GetBasicRange()); // the fire has to reach as far as the unit's range
            fire->Lift(kMouth);
            fire->SetDuration(0.85f);
            fire->SetTick(0.5f);
            fire->SetTrigger([strike = Shots::OnlyEnemies(*this)](Collider& burnt) {
                if (BattleEntity* fighter = UnitManager::GetUnitByCollider(burnt))
                    strike(fighter);
            });
        }
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        if (!enemy.IsDead() && Chance(Value(1) + OwnStat(StatType::SUnit_18_1)))
            enemy.AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_BySUnit18, Value(2),
                               Value(3) + OwnStat(StatType::SUnit_18_2)));
    }
};

// Wind blade: a cut sends off a blade of wind with a chance of Value_1.
class SUnit_19 final : public SpecialUnit
{
public:
    void Animation_Attack() override
    {
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        for (BattleEntity* enemy : targets)
            Strike(*enemy);
        if (Chance(Value(1) + OwnStat(StatType::SUnit_19_1))) {
            const size_t blades = static_cast<size_t>(OwnStat(StatType::SUnit_19_2)) + 1;
            for (size_t i = 0; i < std::min(blades, targets.size()); ++i)
                Shots::Pierce(*this, ProjectTileType::Ef_Atk_SUnit_19_2, targets[i]->GetPos(), 10, 3);
        }
        PlaySound_Attack();
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        EffectManager::CreateAt(Ef_Type::Ef_Atk_SUnit_19_1, enemy.GetPos());
    }
};

// Clockmaker: every Value_1 attacks he may, with a chance of Value_2, throw a volley of Value_3 cogs and more. The
// fallen of his side come back Value_4 percent sooner, for the rest of the battle.
class SUnit_20 final : public SpecialShooter
{
public:
    void BeginLife() override { GiveStat(StatType::All_Unit_Hero_ReviveTimeReduce, {Value(4)}); }

    int GetProjectTileCnt() override
    {
        const int more = special ? Count(3) + static_cast<int>(OwnStat(StatType::SUnit_20_2)) - 1 : 0;
        return SpecialShooter::GetProjectTileCnt() + more;
    }

    void Animation_Attack() override
    {
        const int total = GetProjectTileCnt();
        const Fighters targets = TakeAim();
        if (targets.empty())
            return;
        const std::vector<int> shares = MainUiHelper::DistributeProjectiles(total, static_cast<int>(targets.size()));
        for (size_t i = 0; i < targets.size(); ++i)
            if (!special)
                Strike(*targets[i]);
            else if (shares[i] > 0)
                Every(this, Ticks{.period = 0.05f, .count = shares[i]}, [this, enemy = FighterRef(targets[i])] {
                    if (enemy)
                        Chase(*enemy, ProjectTileType::Ef_Atk_SUnit_20_2);
                });
        special ? PlaySound_Etc_1() : PlaySound_Attack();
    }

protected:
    std::string ChooseAttack() override
    {
        ++attackCnt;
        return Choose(IsNth(Count(1) - static_cast<int>(OwnStat(StatType::SUnit_20_1))) && Chance(Value(2)));
    }
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        EffectManager::CreateAt(Ef_Type::Ef_Dmg_SUnit_20_1, enemy.GetPos());
    }
};

} // namespace

const AtStart specialUnits_11_20{[] {
    Types::Add<SUnit_11, SUnit_12, SUnit_13, SUnit_14, SUnit_15, SUnit_16, SUnit_17, SUnit_18, SUnit_19, SUnit_20>();
}};
