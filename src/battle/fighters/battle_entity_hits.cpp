// One blow: the attacker's GetAttInfo and Hit, then the target's GetDamage, which asks DamageChanged what is left of
// it. The order of the steps is part of the rules: later ones build on the damage that earlier ones left.
#include "battle/fighters/crowd_control.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/local/local_saving.h"
#include "field/effects/ef_damaged.h"
#include "field/records/statistics_manager.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

namespace {

// Hit measures this around the struck enemy's position, not around the attacker.
constexpr float kSplashRadius = 1;

// Units of a line that may stun once the side has learned it.
struct LineStun
{
    int line; // its lowest unit
    StatType stat;
};
// LeaveCC rolls each row on its own. The chance in percent is the team stat's first value and the
// seconds of stun its second, so the numbers that count come from the stat and not from its name.
constexpr LineStun kLineStuns[] = {{201, StatType::Stat_201_OnHit_Stun_25_2s},
                                   {205, StatType::Stat_205_OnHit_Stun_10_2s},
                                   {211, StatType::Stat_211_OnHit_Stun_20_2s},
                                   {203, StatType::Stat_203_OnHit_Stun_20_2s}};

// What a hit leaves on the enemy, as strong as the attacker's stat says.
struct OnHit
{
    StatType stat;
    // Together these are the key of the record: a repeated hit strengthens the record that is
    // already there, while records of another source add up with it in GetCCValue.
    CrowdControl type, source;
    // The stats hold positive strengths, and this turns them into what the record needs: a Slow
    // stat of 30 becomes a value of -30.
    float sign;
    bool timed = false; // for as long as the stat's second value; the others stay until the enemy has died
};
// Slow has two rows with different sources, so a lasting and a timed slow can sit on one enemy and
// add up.
constexpr OnHit kOnHits[] = {
    {StatType::Bleed, CrowdControl::Bleed, CrowdControl::Bleed_ByStat, 1},
    {StatType::Slow, CrowdControl::Slow, CrowdControl::Slow_ByStat, -1},
    {StatType::Slow_Duration_Up, CrowdControl::Slow, CrowdControl::Slow_Duration_Up_ByStat, -1, true},
    {StatType::ReduceDmg, CrowdControl::ReduceDmg, CrowdControl::ReduceDmg_ByStat, 1},
    {StatType::AspdDown, CrowdControl::Aspd, CrowdControl::AspdDown_ByStat, -1},
};

constexpr float Percent(float value)
{
    return value / 100;
}

} // namespace

SetDamageInfo::SetDamageInfo(BattleEntity* newAttacker, float newDmg) : attacker(newAttacker), dmg(newDmg) {}

GetDamageInfo::GetDamageInfo(BattleEntity* newTarget, float newDmg) : target(newTarget), dmg(newDmg) {}

bool BattleEntity::IsCri()
{
    return MainUiHelper::Is_Lotto(GetCri());
}

// Rolls and multiplies everything that is known before the target defends itself. With 100 attack,
// a critical bonus of 50 and a boss bonus of 20, the damage goes 100, 150, 180. Without a target
// only the bonuses that depend on it are left out.
SetDamageInfo BattleEntity::GetAttInfo(BattleEntity* target)
{
    SetDamageInfo info(this, GetAtt());
    info.isCri = IsCri();
    if (info.isCri)
        info.dmg *= 1 + Percent(GetCriDmg());
    if (target) {
        const UnitSort sort = target->GetSort();
        if (sort == UnitSort::Monster || sort == UnitSort::Token)
            info.dmg *= 1 + Percent(OwnStat(StatType::Monster_Dmg_Up));
        else if (sort == UnitSort::Boss) {
            const bool isHero = GetSort() == UnitSort::Hero;
            // Percentages inside one factor add up, while separate factors multiply: 20 and 10
            // give 1.30 here, not 1.32.
            info.dmg *= 1 + Percent(OwnStat(StatType::Boss_Dmg_Up) + (isHero ? TeamStat(StatType::Hero_BossDmg) : 0));
        }
        if (target->IsCC(CrowdControl::Stun))
            info.dmg *=
                1 + Percent(OwnStat(StatType::Stun_Target_Dmg_Up) + TeamStat(StatType::All_Unit_Stun_Target_Dmg_Up));
        if (target->IsCC(CrowdControl::Slow))
            info.dmg *= 1 + Percent(OwnStat(StatType::Slow_Target_Dmg_Up));
    }
    // Rolled once for the whole blow, like the critical hit, so a splash copied from this info
    // shares the result.
    info.execution = MainUiHelper::Is_Lotto(OwnStat(StatType::Execution));
    // Only carried along: DamageChanged compares it with the target's health at the moment of the
    // blow.
    info.Execution_UnderHp = OwnStat(StatType::Execution_UnderHp);
    info.perDmg = OwnStat(StatType::Per_Dmg);
    info.perDmgOverHp = OwnStat(StatType::Per_Dmg_OverHp);
    // The stat's first value is the health threshold, its second the share of full health to add.
    // With 80 and 5, a target of 1000 full health takes 50 more while it has at least 800.
    info.perDmgOverHpRatio = OwnStat(StatType::Per_Dmg_OverHp, 1);
    return info;
}

// Crowd control comes before the damage is known: a blow that misses still leaves it.
void BattleEntity::LeaveCC(BattleEntity& enemy)
{
    if (MainUiHelper::Is_Lotto(OwnStat(StatType::Stun)))
        enemy.AddCC(CC::Stun(OwnStat(StatType::Stun, 1)));
    // Stuns have no source, so several lucky rolls merge into one record that keeps the longest
    // time.
    for (const auto& [line, stat] : kLineStuns)
        if (HasTeamStat(stat) && UnitHelper::IsInLine(unitType, static_cast<UnitType>(line)) &&
            MainUiHelper::Is_Lotto(TeamStat(stat)))
            enemy.AddCC(CC::Stun(TeamStat(stat, 1)));
    for (const OnHit& onHit : kOnHits)
        if (const float value = OwnStat(onHit.stat); value > 0)
            enemy.AddCC(CC::Of(onHit.type, onHit.source, onHit.timed ? OwnStat(onHit.stat, 1) : 0, value * onHit.sign));
}

// The blow's info is already worked out here, so a stun left by LeaveCC does not raise this blow's
// bonus against stunned targets. A bleed does count at once, because DamageChanged reads it from
// the enemy afterwards.
GetDamageInfo BattleEntity::Hit(BattleEntity& enemy, SetDamageInfo info)
{
    LeaveCC(enemy);
    if (HasStat(StatType::Splash_Attack)) {
        // Only the plain damage is scaled: 200 with a splash of 30 gives 60. Neighbours take it
        // through GetDamage and not through Hit, so they get no crowd control from it and cause no
        // further splash.
        SetDamageInfo splash = info;
        splash.dmg *= Percent(OwnStat(StatType::Splash_Attack));
        for (BattleEntity* near : UnitManager::GetRangeUnits(EnemyTeam(), enemy.GetPos(), kSplashRadius))
            if (near != &enemy) {
                near->GetDamage(splash);
                near->ShowEf(Ef_Type::EfDmg_FireSplash);
            }
    }
    // Healing is based on the damage before the target's own reductions.
    if (HasStat(StatType::BloodSucking))
        HealAmount(Percent(OwnStat(StatType::BloodSucking)) * info.dmg);

    // Read before the blow, because GetDamage may destroy the enemy.
    const UnitType enemyType = enemy.unitType;
    const GetDamageInfo result = enemy.GetDamage(info);
    if (result.isKillCnt) {
        if (HasStat(StatType::HealOnMonsterKill))
            HealRatio(Percent(OwnStat(StatType::HealOnMonsterKill)));
        if (HasStat(StatType::Synergy_11)) {
            // A second record of this source would only keep the larger value, so the sum is made
            // here and replaces the old one. With a step of 5 and a limit of 20, kills give 5, 10,
            // 15, 20 and then stay at 20.
            const CC* present = GetCC(CrowdControl::Att, static_cast<int>(CrowdControl::AttUp_BySynergy11));
            const float stronger = OwnStat(StatType::Synergy_11) + (present ? present->value : 0);
            AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUp_BySynergy11, 0,
                         std::min(stronger, OwnStat(StatType::Synergy_11, 1))));
        }
        if (HasStat(StatType::Synergy_23) && enemyType != UnitType::Mon_Scarecrow)
            SynergyManager::AddBirdAtkStack(OwnStat(StatType::Synergy_23), OwnStat(StatType::Synergy_23, 1));
    }
    return result;
}

GetDamageInfo BattleEntity::HitWith(BattleEntity& enemy, float percent)
{
    SetDamageInfo info = GetAttInfo(&enemy);
    info.dmg *= Percent(percent);
    return Hit(enemy, info);
}

// Percent of the damage that shields and the side's stats take off; it depends on the attacker.
float BattleEntity::GetReduction(const BattleEntity* attacker) const
{
    if (!attacker)
        return 0;
    constexpr float kShield = 50;
    const UnitRow& own = UnitManager::GetData(unitType);
    const UnitRow& other = UnitManager::GetData(attacker->unitType);
    float reduction = 0;
    // Shield type 1 halves ranged damage and type 2 halves near damage. The side's stats against
    // ranged attackers come on top of the shield.
    if (other.DistType == DistType::Range) {
        reduction = own.ShieldType == 1 ? kShield : 0;
        if (own.Sort == UnitSort::Hero)
            reduction += TeamStat(StatType::Hero_GetLessDamage_ByDist);
        else if (own.Sort == UnitSort::Unit)
            reduction += TeamStat(StatType::All_Unit_GetLessDamage_ByDist);
        reduction += TeamStat(StatType::All_GetLessDamage_ByDist);
    } else if (other.DistType == DistType::Near && own.ShieldType == 2)
        reduction = kShield;

    if (other.Sort == UnitSort::Unit)
        reduction += TeamStat(StatType::Damage_Reduced_By_Unit) + OwnStat(StatType::Damage_Reduced_By_Hero_And_Unit);
    else if (other.Sort == UnitSort::Hero)
        reduction += OwnStat(StatType::Damage_Reduced_By_Hero) + OwnStat(StatType::Damage_Reduced_By_Hero_And_Unit);
    // At least one percent of the damage gets through, and a negative sum never makes the blow
    // stronger. A shield's 50 with stats of 20 and 10 gives 80, so 200 damage becomes 40.
    return std::clamp(reduction, 0.0f, 99.0f);
}

// Percentages come first, then the flat reduction, then shares of full health, which the earlier
// defences therefore don't lessen. For example, 200 with a reduction of 50 is 100, a bleed of 20
// makes it 120, GetLessDamage of 25 makes it 90, and a flat 10 leaves 80.
void BattleEntity::DamageChanged(SetDamageInfo& info)
{
    if (IsNotTargetAble()) {
        info.dmg = 0;
        return;
    }
    if (const float reduction = GetReduction(info.attacker); reduction > 0) {
        info.dmg *= 1 - Percent(reduction);
        ShowEf(Ef_Type::Ef_Shield);
    }
    info.dmg *= 1 + Percent(GetCCValue(CrowdControl::Bleed));
    // Poison from this one source raises the damage, on top of bleed; other poison records don't.
    if (const CC* poison = GetCC(CrowdControl::Poison, static_cast<int>(CrowdControl::Poison_ByHero314)))
        info.dmg *= 1 + Percent(poison->value);
    info.dmg *= 1 - Percent(GetCCValue(CrowdControl::ReduceDmg));
    if (const float less = Percent(OwnStat(StatType::GetLessDamage)); less >= 0)
        info.dmg *= 1 - std::min(less, 0.99f);
    // The floor keeps a large flat reduction from turning the blow into healing.
    info.dmg = std::max(info.dmg - OwnStat(StatType::Damage_Reduction), 0.0f);

    const bool isBoss = GetSort() == UnitSort::Boss;
    // Bosses are spared this share, but not the one below that depends on a health threshold.
    if (!isBoss && info.perDmg > 0)
        info.dmg += GetFullHp() * Percent(info.perDmg);
    if (info.perDmgOverHp > 0 && GetHpRatio() >= Percent(info.perDmgOverHp))
        info.dmg += GetFullHp() * Percent(info.perDmgOverHpRatio);
    // The health ratio runs on a scale where 1 is full, hence Percent: a stat of 10 executes at
    // 0.1 or below. Zero switches the rule off.
    info.execution |= info.Execution_UnderHp > 0 && GetHpRatio() <= Percent(info.Execution_UnderHp);
    // Clearing the flag also makes GetDamage show a boss's damage as an ordinary number.
    if (isBoss)
        info.execution = false;
    else if (info.execution)
        info.dmg = std::numeric_limits<float>::max();

    // Comes last so that an escape cancels everything before it, even an execution. IsInevitable
    // has the same result whatever the roll says.
    if (MainUiHelper::Is_Lotto(GetAvoid() + OwnStat(StatType::Skip_Damage_Per)) || IsInevitable()) {
        info.dmg = 0;
        ShowText("Str_Escape");
    }
}

// The info is taken by value: DamageChanged rewrites this copy, and Hit can pass the same splash
// to several neighbours.
GetDamageInfo BattleEntity::GetDamage(SetDamageInfo info)
{
    // Must be read before the health changes, so that a blow on a dead fighter brings no second
    // kill, statistics or MyDestroy.
    const bool wasDead = IsDead();
    DamageChanged(info);
    if (!MapManager::battle()) // nothing hurts between fights: neither a merge's effects nor late shots
        info.dmg = 0;
    if (team == kEnemy && !AboutEqual(info.dmg, 0) && LocalSaving::GetOption().dmgTxt)
        if (auto* number = ef.ShowEf<Ef_Damaged>(Ef_Type::Ef_Damaged)) {
            number->SetText(info.execution ? "" : MainUiHelper::FormatNumberWithCommas(info.dmg), info.execution);
            number->SetCri(info.isCri);
        }
    // The upper limit is full health, not the health left, so the result can exceed what the
    // target still had. The inner max keeps the limits in order, which std::clamp requires.
    GetDamageInfo result(this, std::clamp(info.dmg, 0.0f, std::max(GetFullHp(), 0.0f)));
    result.isCri = info.isCri;
    SetHp(GetHp() - result.dmg);
    result.isDead = IsDead();
    if (wasDead)
        return result;

    const BattleEntity* attacker = info.attacker;
    // A death without an attacker still destroys the fighter, but nobody is credited with a kill.
    result.isKillCnt = result.isDead && attacker;
    if (attacker) {
        StatisticsManager::AddStatistics(attacker->team, attacker->unitType, result.dmg);
        if (result.isKillCnt)
            StatisticsManager::AddKillCount(attacker->team, attacker->unitType, 1);
    }
    // Stays after the statistics and the result, which are filled from the fighter's state before
    // it is destroyed.
    if (result.isDead)
        MyDestroy();
    return result;
}
