// What the hero's numbers are made of: its chart row and level, its weapon, and its side's stats.
#include "battle/fighters/unit_range.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/main_weapon.h"
#include "engine/lists.h"
#include "rules/items/item_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

namespace {

constexpr float kPerLevel = 0.2f; // of attack and hit points, for each level of the battle
constexpr float kCriDmg = 50;

// Depends on the slot's level and on the worn item; 0 without one.
float WeaponAttack(ItemType type)
{
    const OutGameData& loadout = GameManager::outData();
    const auto* worn = FindEntry(loadout.l_items, type, &ItemData::Item::t);
    if (!worn)
        return 0;
    // The slot's level may be above what this item allows, so the lower of the two counts: level
    // 30 with a limit of 20 gives the attack for 20.
    const int lv = std::min(loadout.GetSortLv(ItemSort::MainWeapon), ItemHelper::GetMaxLv(worn->g));
    return ItemHelper::GetMainWeaponAtk(type, worn->g, lv, worn->awakening);
}

} // namespace

// Percentages are summed and applied once, multipliers come on top: 1000 hit points with 50
// percent up and a multiplier of 1.2 become 1800.
void Hero::SetStats()
{
    const UnitRow& row = UnitManager::GetData(unitType);
    const int lobbyLv = GameManager::outData()._hero.l;
    // Taken before the full value changes, so that a hero at half stays at half. With no hit
    // points left he counts as full and gets all of the new ones.
    const float hpRatio = GetHp() > 0 ? GetHpRatio() : 1;
    SetFullHp(UnitHelper::GetUnitHp(unitType, lobbyLv) * (1 + GetHpPerUp() / 100) * GetHpMultiply());
    SetHp(hpRatio * GetFullHp());

    // The unit's attack works as a percentage of the weapon's: 200 from the weapon and 150 from
    // the unit make 300.
    SetAtt(mainWeapon ? WeaponAttack(mainWeapon->weaponType) * UnitHelper::GetUnitAtk(unitType, lobbyLv) / 100 *
                            (1 + GetAttPerUp() / 100) * GetAttMultiply()
                      : 0);
    const float aspd = mainWeapon ? mainWeapon->GetOriginSpeed() : row.AttackSpeed;
    // Bonuses divide here, so a faster hero has a smaller value: 1.0 with 25 percent up becomes
    // 0.8. AspdChanged reads the result and has to come after this.
    SetAspd(aspd / ((1 + GetAspdUp() / 100) * GetAspdMultiply()));
    AspdChanged();
    RangeChanged();
    SetMoveSpeed(row.MoveSpeed * (1 + GetMoveSpeedUp() / 100) * GetMoveSpeedMultiply());
    SetCri(row.Cri + GetCriUp());
    SetCriDmg(kCriDmg + GetCriDmgUp());
}

void Hero::AspdChanged()
{
    // The weapon gets the ratio, which grows as the value shrinks: 1.0 / 0.8 plays it at 1.25.
    if (mainWeapon)
        mainWeapon->SetSpeed(mainWeapon->GetOriginSpeed() / GetAspd());
}

void Hero::RangeChanged()
{
    // The weapon's range replaces the unit's own; the two are not added.
    const float range =
        mainWeapon ? ItemHelper::GetData(mainWeapon->weaponType).Range : UnitManager::GetData(unitType).Range;
    SetRange(range + GetRangeUp());
    unitRange->SetRange(GetRange());
}

float Hero::GetHpPerUp() const
{
    // Hero_Atk_Hp_Up holds two percentages: the value at index 1 is for hit points, and
    // GetAttPerUp takes the other.
    return BattleEntity::GetHpPerUp() + TeamStat(StatType::Hero_Atk_Hp_Up, 1) + TeamStat(StatType::Hero_Hp) +
           TeamStat(StatType::Guild_Hero_Hp_Per_Up);
}

float Hero::GetHpMultiply() const
{
    // At lv 3 the level's factor is 1 + 0.2 * 3 = 1.6.
    return BattleEntity::GetHpMultiply() * (1 + kPerLevel * static_cast<float>(lv)) *
           TeamFactors({StatType::InGame_Hero_Hp, StatType::Hero_313_Hp_Mul});
}

float Hero::GetAttPerUp() const
{
    return BattleEntity::GetAttPerUp() + TeamStat(StatType::Hero_Atk_Hp_Up) + TeamStat(StatType::Hero_Atk) +
           TeamStat(StatType::Guild_Hero_Atk_Per_Up);
}

float Hero::GetAttMultiply() const
{
    // These two are summed before they become a factor: 20 and 30 make 1.5, not 1.2 * 1.3 = 1.56.
    const float inBattle = TeamStat(StatType::InGame_Hero_Atk) + TeamStat(StatType::InGame_All_Unit_Hero_Atk_Per_Up);
    return BattleEntity::GetAttMultiply() * (1 + kPerLevel * static_cast<float>(lv)) * (1 + inBattle / 100) *
           TeamFactors({StatType::Hero_Atk_2, StatType::Hero_312_Atk_Mul, StatType::Hero_313_Atk_Mul,
                        StatType::Buff_All_Atk_Mul});
}

float Hero::GetMoveSpeedUp() const
{
    return BattleEntity::GetMoveSpeedUp() + TeamStat(StatType::Hero_MoveSpeed);
}

float Hero::GetAspdUp() const
{
    return BattleEntity::GetAspdUp() + TeamStat(StatType::Hero_Aspd);
}

float Hero::GetAspdMultiply() const
{
    return BattleEntity::GetAspdMultiply() * TeamFactors({StatType::InGame_Hero_Aspd});
}

float Hero::GetRangeUp() const
{
    return BattleEntity::GetRangeUp() + TeamStat(StatType::Hero_Range);
}

float Hero::GetCriUp() const
{
    return BattleEntity::GetCriUp() + TeamStat(StatType::Hero_Cri) + TeamStat(StatType::Hero_DoubleAttPer_Cri_Up, 1);
}

float Hero::GetCriDmgUp() const
{
    return BattleEntity::GetCriDmgUp() + TeamStat(StatType::Hero_CriDmg);
}

float Hero::GetAvoid() const
{
    return BattleEntity::GetAvoid() + TeamStat(StatType::Hero_Avoid);
}

float Hero::GetDoubleAttPer() const
{
    // Hero_DoubleAttPer_Cri_Up counts here, too; its value at index 1 goes to GetCriUp.
    return TeamStat(StatType::Hero_DoubleAttPer) + TeamStat(StatType::Hero_DoubleAttPer_Cri_Up);
}

// Each of these percentages is a factor of its own.
float Hero::TeamFactors(std::initializer_list<StatType> stats) const
{
    // Starting from 1, a stat of 0 changes nothing, while 20 and 50 give 1.2 * 1.5 = 1.8.
    float product = 1;
    for (const StatType stat : stats)
        product *= 1 + TeamStat(stat) / 100;
    return product;
}
