// What a unit's numbers are made of: its chart row and level, and its side's stats.
#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit.h"
#include "battle/fighters/unit_range.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "engine/animation/animator.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

namespace {

// The units of a side that a stat is for.
enum class For
{
    All,
    Grade, // by the number of the unit's in-battle grade
    Normal,
    UpToUnique,
    FromLegend,
    Near,
    Range,
    HalfShield,
    Line // of the unit whose type is `line`
};
struct Bonus
{
    // One entry of the tables below: a stat, and the units it applies to. ValueOf turns it into a
    // number for a given unit, which is 0 when the stat is absent or meant for others.
    StatType stat;
    For whom;
    int line = 0;
    int index = 0; // which value of the stat
};

// Percentages that are added together before they are applied: 10 for all units and 5 for near
// ones make 15, not 15.5.
constexpr Bonus kHpPer[] = {
    {StatType::Unit_Ingrade_HpPer_Up, For::Grade},
    {StatType::All_Unit_Hp_Per_Up, For::All},
    {StatType::Guild_Unit_Hp_Per_Up, For::All},
    {StatType::Normal_Unit_Hp_Per_Up, For::Normal},
    {StatType::Legend_God_Unit_Hp_Per_Up, For::FromLegend},
    {StatType::Near_Unit_Hp_Per_Up, For::Near},
    {StatType::Dist_Unit_Hp_Per_Up, For::Range},
};
constexpr Bonus kAttPer[] = {
    {StatType::Unit_Ingrade_AtkPer_Up, For::Grade},
    {StatType::All_Unit_Atk_Per_Up, For::All},
    {StatType::Guild_Unit_Atk_Per_Up, For::All},
    {StatType::Normal_Unit_Atk_Per_Up, For::UpToUnique},
    {StatType::Legend_God_Unit_Atk_Per_Up, For::FromLegend},
    {StatType::Near_Unit_Atk_Per_Up, For::Near},
    {StatType::Dist_Unit_Atk_Per_Up, For::Range},
};
// Flat amounts. SetStats and HpChanged add them after all percentages and factors, so nothing
// multiplies them.
constexpr Bonus kHp[] = {{StatType::Unit_Ingrade_Hp_Up, For::Grade}, {StatType::Normal_Unit_Hp_Up, For::UpToUnique}};
constexpr Bonus kAtt[] = {{StatType::Unit_Ingrade_Atk_Up, For::Grade}, {StatType::Normal_Unit_Att_Up, For::UpToUnique}};
// Percentages of attack rate. SetStats divides the basic value by them, so a higher sum means a
// shorter time between attacks.
constexpr Bonus kAspd[] = {
    {StatType::Unit_Ingrade_Aspd_Up, For::Grade},     {StatType::All_Unit_Aspd_Up, For::All},
    {StatType::Stat_211_AtkSpdUp_10, For::Line, 211}, {StatType::Stat_206_AtkSpdUp_20, For::Line, 206},
    {StatType::Normal_Unit_Aspd_Up, For::UpToUnique},
};
constexpr Bonus kMoveSpeed[] = {
    {StatType::Unit_Ingrade_MoveSpeed_Up, For::Grade},     {StatType::Near_Unit_Speed_Up, For::Near},
    {StatType::Normal_Unit_MoveSpeed_Up, For::UpToUnique}, {StatType::Half_Dmg_Unit_Speed_Up, For::HalfShield},
    {StatType::Stat_201_MoveSpdUp, For::Line, 201},        {StatType::Stat_202_MoveSpdUp, For::Line, 202},
    {StatType::Stat_207_MoveSpdUp, For::Line, 207},
};
// Added to the basic range as they are, not as percentages.
constexpr Bonus kRange[] = {
    {StatType::All_Unit_Range_Up, For::All},
    {StatType::Unit_Ingrade_Range_Up, For::Grade},
    {StatType::Stat_203_RangeUp_1, For::Line, 203},
    {StatType::Synergy_10, For::Range},
};
// Synergy_14 and Synergy_10 hold more than one value. The one at index 1 is used here, while
// kHpFactors and kRange take the one at index 0.
constexpr Bonus kCri[] = {
    {StatType::Unit_Ingrade_Cri_Up, For::Grade},     {StatType::All_Unit_Cri_Up, For::All},
    {StatType::Normal_Unit_Cri_Up, For::UpToUnique}, {StatType::Near_Unit_Cri_Up, For::Near},
    {StatType::Synergy_14, For::Near, 0, 1},         {StatType::Dist_Unit_Cri_Up, For::Range},
    {StatType::Synergy_10, For::Range, 0, 1},        {StatType::Stat_202_CriUp, For::Line, 202},
    {StatType::Stat_207_CriUp, For::Line, 207},
};
constexpr Bonus kCriDmg[] = {
    {StatType::Unit_Ingrade_CriDmg_Up, For::Grade},     {StatType::All_Unit_CriDmg_Up, For::All},
    {StatType::Normal_Unit_CriDmg_Up, For::UpToUnique}, {StatType::Near_Unit_CriDmg_Up, For::Near},
    {StatType::Dist_Unit_CriDmg_Up, For::Range},
};
constexpr Bonus kHpFactor[] = {{StatType::InGame_All_Unit_Hp_Per_Up, For::All},
                               {StatType::InGame_All_Unit_Grade_Hp_Per_Up, For::Grade}};
constexpr Bonus kAttFactor[] = {{StatType::InGame_All_Unit_Atk_Per_Up, For::All},
                                {StatType::InGame_All_Unit_Grade_Atk_Per_Up, For::Grade},
                                {StatType::InGame_All_Unit_Hero_Atk_Per_Up, For::All}};
// Each of these is a factor of its own.
constexpr Bonus kHpFactors[] = {{StatType::Synergy_14, For::Near}, {StatType::Hero_313_Hp_Mul, For::All}};
constexpr Bonus kAttFactors[] = {
    {StatType::InGame_All_Unit_Atk_Minus, For::All},
    {StatType::Synergy_19, For::All},
    {StatType::Hero_312_Atk_Mul, For::All},
    {StatType::Hero_313_Atk_Mul, For::All},
    {StatType::Buff_All_Atk_Mul, For::All},
    {StatType::Unit_Grade_Atk_Mul_When_Merge, For::FromLegend},
    {StatType::Hero_308_3_Grade_Atk_Mul, For::FromLegend},
    {StatType::Hero_310_1_Grade_Atk_Mul, For::FromLegend},
};
// Chances that GetDoubleAttPer adds to the unit's own one.
constexpr Bonus kDoubleAttack[] = {
    {StatType::Stat_203_ChanceDoubleAttack_20, For::Line, 203},
    {StatType::Stat_209_ChanceDoubleAttack_10, For::Line, 209},
    {StatType::Stat_212_ChanceDoubleAttack_10, For::Line, 212},
    {StatType::Near_Unit_DoubleAttPer, For::Near},
};

// The grade tests compare enumerators by their order, so a grade added to UnitGrade in the wrong
// place would change who gets these bonuses. For::Grade lets every unit through, because ValueOf
// then looks the amount up by the grade's number.
bool Concerns(const Bonus& bonus, const UnitRow& row)
{
    switch (bonus.whom) {
    case For::All:
    case For::Grade:
        return true;
    case For::Normal:
        return row.InGrade == UnitGrade::Normal;
    case For::UpToUnique:
        return row.InGrade <= UnitGrade::Unique;
    case For::FromLegend:
        return row.InGrade >= UnitGrade::Legend;
    case For::Near:
        return row.DistType == DistType::Near;
    case For::Range:
        return row.DistType == DistType::Range;
    case For::HalfShield:
        return row.ShieldType == 1;
    case For::Line:
        return UnitHelper::IsInLine(row.t, static_cast<UnitType>(bonus.line));
    }
    return false;
}

float ValueOf(const Bonus& bonus, const Unit& unit)
{
    const UnitRow& row = UnitManager::GetData(unit.unitType);
    // The stat's presence is tested first, so a value is only asked for when the side has the stat
    // and the unit is concerned.
    if (!StatManager::IsStat(bonus.stat, unit.team) || !Concerns(bonus, row))
        return 0;
    // The grade's number serves as the ID within the stat, so units of different grades can get
    // different amounts from the same entry.
    return bonus.whom == For::Grade
               ? StatManager::GetStatValueWithID(bonus.stat, unit.team, static_cast<int>(row.InGrade), bonus.index)
               : StatManager::GetStatValue(bonus.stat, unit.team, bonus.index);
}

// Entries that don't apply add 0, so an empty or irrelevant list leaves the result at 0.
float Sum(std::span<const Bonus> bonuses, const Unit& unit)
{
    float sum = 0;
    for (const Bonus& bonus : bonuses)
        sum += ValueOf(bonus, unit);
    return sum;
}

float Product(std::span<const Bonus> bonuses, const Unit& unit)
{
    float product = 1;
    // Each value is a percentage change: 25 multiplies by 1.25 and -20 by 0.8. An entry that
    // doesn't apply gives 0 and so multiplies by 1.
    for (const Bonus& bonus : bonuses)
        product *= 1 + ValueOf(bonus, unit) / 100;
    return product;
}

// Some offers make a side stronger for each card whose members have all died, up to a limit.
float DeadCardFactor(StatType stat, Team team)
{
    if (!StatManager::IsStat(stat, team))
        return 1;
    const auto dead = std::ranges::count_if(UnitManager::GetMyCards(),
                                            [](const auto& card) { return UnitManager::IsAllDead(*card); });
    // The stat's first value is the percentage for each dead card and its second the limit. With 5
    // and 30, four dead cards give 1.2, while eight would reach 40 and are held at 1.3.
    return 1 + std::min(StatManager::GetStatValue(stat, team) * static_cast<float>(dead),
                        StatManager::GetStatValue(stat, team, 1)) /
                   100;
}

} // namespace

float Unit::GetBasicHp() const
{
    // Health and attack depend on the unit's level as well as its type. The other basic values
    // come straight from the chart row.
    return UnitHelper::GetUnitHp(unitType, GameManager::outData().GetUnitLv(unitType));
}

float Unit::GetBasicAtt() const
{
    return UnitHelper::GetUnitAtk(unitType, GameManager::outData().GetUnitLv(unitType));
}

float Unit::GetBasicMoveSpeed() const
{
    return UnitManager::GetData(unitType).MoveSpeed;
}

float Unit::GetBasicAspd() const
{
    return UnitManager::GetData(unitType).AttackSpeed;
}

float Unit::GetBasicRange() const
{
    return UnitManager::GetData(unitType).Range;
}

void Unit::SetStats()
{
    HpChanged();
    // Percentages first, then factors, then flat amounts: a basic 100 with 20 percent, a factor of
    // 1.5 and 10 on top gives 100 * 1.2 * 1.5 + 10 = 190.
    SetAtt(GetBasicAtt() * (1 + GetAttPerUp() / 100) * GetAttMultiply() + GetAttUp());
    // This value is a time between attacks, so bonuses divide it: a basic 1 with 25 percent
    // becomes 0.8. It has to be set before AspdChanged, which reads it back for the animation.
    SetAspd(GetBasicAspd() / ((1 + GetAspdUp() / 100) * GetAspdMultiply()));
    AspdChanged();
    RangeChanged();
    SetMoveSpeed(GetBasicMoveSpeed() * (1 + GetMoveSpeedUp() / 100) * GetMoveSpeedMultiply());
    constexpr float kCriDmg = 50;
    // Critical chance and damage only have additions. Critical damage starts from the same 50 for
    // every unit.
    SetCri(UnitManager::GetData(unitType).Cri + GetCriUp());
    SetCriDmg(kCriDmg + GetCriDmgUp());
}

void Unit::HpChanged()
{
    // The ratio is read before the full health changes, so the unit keeps its share and not its
    // amount: with 50 of 100, a new total of 140 leaves it at 70.
    const float ratio = GetHpRatio();
    SetFullHp(GetBasicHp() * (1 + GetHpPerUp() / 100) * GetHpMultiply() + GetHpUp());
    SetHp(ratio * GetFullHp());
}

void Unit::AspdChanged()
{
    // The animation keeps pace with the attacks: when 1 has become 0.8, it plays at 1 / 0.8 = 1.25
    // times its speed. A unit without an animator is skipped.
    if (animator)
        animator->SetFloat("Speed", UnitManager::GetData(unitType).AttackSpeed / GetAspd());
}

void Unit::RangeChanged()
{
    // The stored range and the size of the circle have to change together, since enemies are found
    // by the circle.
    SetRange(GetBasicRange() + GetRangeUp());
    unitRange->SetRange(GetRange());
}

int Unit::GetProjectTileCnt()
{
    // Every unit has one projectile to begin with. The stats are floats, and the casts drop
    // fractions, so 1.9 adds just 1.
    int count = 1 + static_cast<int>(OwnStat(StatType::Projecttile_Cnt)) +
                static_cast<int>(GetCCValue(CrowdControl::ProjectTileUp));
    constexpr Bonus kCrossbows{StatType::Stat_209_ProjectileUp_1, For::Line, 209};
    count += static_cast<int>(ValueOf(kCrossbows, *this));
    // This part is rolled at every call, so the count may differ between two calls.
    // Animation_Attack and TakeAim each ask once per attack.
    if (HasStat(StatType::Random_Extra_Projectile))
        count += MainUiHelper::GetRandom(static_cast<int>(OwnStat(StatType::Random_Extra_Projectile)),
                                         static_cast<int>(OwnStat(StatType::Random_Extra_Projectile, 1)) + 1);
    return count;
}

float Unit::GetDoubleAttPer() const
{
    // A percentage, rolled by RollDoubleAttack after each attack.
    return OwnStat(StatType::DoubleAttPer) + Sum(kDoubleAttack, *this);
}

float Unit::GetFullHp() const
{
    // The factor is applied on reading and isn't stored by SetFullHp, so a card that dies or
    // returns counts at once, without another SetStats.
    return BattleEntity::GetFullHp() * DeadCardFactor(StatType::Dead_Unit_Count_Hp_Up, team);
}

float Unit::GetAtt(int idx) const
{
    // As with full health, the dead cards are counted at each call, so the stored attack must not
    // include them as well.
    return BattleEntity::GetAtt(idx) * DeadCardFactor(StatType::Dead_Unit_Count_Atk_Up, team);
}

float Unit::GetHpPerUp() const
{
    // This getter and those below extend what the base class finds with the bonuses of the side.
    // They return sums only; SetStats and HpChanged apply them.
    return BattleEntity::GetHpPerUp() + Sum(kHpPer, *this);
}

float Unit::GetAttPerUp() const
{
    return BattleEntity::GetAttPerUp() + Sum(kAttPer, *this);
}

float Unit::GetHpUp() const
{
    return BattleEntity::GetHpUp() + Sum(kHp, *this);
}

float Unit::GetAttUp() const
{
    return BattleEntity::GetAttUp() + Sum(kAtt, *this);
}

float Unit::GetAspdUp() const
{
    // A percentage of attack rate, which SetStats turns into a divisor.
    return BattleEntity::GetAspdUp() + Sum(kAspd, *this);
}

float Unit::GetMoveSpeedUp() const
{
    return BattleEntity::GetMoveSpeedUp() + Sum(kMoveSpeed, *this);
}

float Unit::GetRangeUp() const
{
    // A flat distance, unlike the movement bonus above.
    return BattleEntity::GetRangeUp() + Sum(kRange, *this);
}

float Unit::GetCriUp() const
{
    return BattleEntity::GetCriUp() + Sum(kCri, *this);
}

float Unit::GetCriDmgUp() const
{
    return BattleEntity::GetCriDmgUp() + Sum(kCriDmg, *this);
}

float Unit::GetHpMultiply() const
{
    // The summed factor and the separate ones multiply: 20 percent from kHpFactor and 10 from one
    // entry of kHpFactors give 1.2 * 1.1 = 1.32.
    return BattleEntity::GetHpMultiply() * (1 + Sum(kHpFactor, *this) / 100) * Product(kHpFactors, *this);
}

float Unit::GetAttMultiply() const
{
    // Only the player's side profits from the stack. It is one more percentage factor: a stack of
    // 15 multiplies by 1.15, and for other sides the factor is 1.
    const float birds = team == kPlayer ? SynergyManager::GetBirdAtkStack() : 0;
    return BattleEntity::GetAttMultiply() * (1 + Sum(kAttFactor, *this) / 100) * Product(kAttFactors, *this) *
           (1 + birds / 100);
}
