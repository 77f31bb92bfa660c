#include "battle/fighters/battle_entity.h"

#include "battle/fighters/battle_helper.h"
#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/maps/map_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "engine/physics/collider.h"
#include "field/effects/ef_damaged.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

namespace {

// An ordinary monster. Dozens of them fight at a time, and signs over each would hide them all.
bool IsOneOfMany(const BattleEntity& fighter)
{
    constexpr float kLarge = 0.45f; // radius
    const UnitSort sort = fighter.GetSort();
    const Collider* body = fighter.GetCollider2D();
    return (sort == UnitSort::Monster || sort == UnitSort::Token) && fighter.GetTeam() == kEnemy && body &&
           body->WorldRadius() < kLarge;
}

} // namespace

void BattleEntity::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    unitType = newType;
    team = newTeam;
    extraData = extra;
    battleData = {};
    InitCC();
    ef.HideAll();
    BeginLife();
    SetActivate(true);
}

// No time runs while the player prepares a fight: what a fighter has gained by then lasts as long as promised.
void BattleEntity::OnFrame()
{
    if (MapManager::battle())
        UpdateCC();
    MeetAnew();
    Update();
    if (MapManager::battle() && IsActive())
        PassTime();
}

// A range circle reports a fighter only once, when it enters, and ignores one that can't be attacked then. So a fighter
// that can be attacked again, after hiding, a revival or a drag, has to enter all circles around it anew.
void BattleEntity::MeetAnew()
{
    Collider* body = GetCollider2D();
    const bool isThere = body && body->Enabled();
    if (!std::exchange(isPassedOver, isThere && IsNotTargetAble()) || !isThere || isPassedOver)
        return;
    body->SetEnabled(false);
    body->SetEnabled(true);
}

void BattleEntity::MyDestroy()
{
    Dead();
}

void BattleEntity::Dead()
{
    ++life;
    ef.HideAll();
    battleData.hp = 0; // the other numbers stay for its shots that are still in flight
    SetActivate(false);
}

bool BattleEntity::IsDead() const
{
    return GetHp() <= 0 || !IsActive() || _state == State::Dead;
}

void BattleEntity::HealRatio(float ratio)
{
    Heal(GetFullHp() * ratio);
}

void BattleEntity::HealAmount(float heal)
{
    Heal(heal);
}

// The dead can't be healed: a killed unit has already counted as a kill while its last hit is still being shown.
// Fighters that only count as dead for others, and fight on, can be: so this asks the base's IsDead.
void BattleEntity::Heal(float heal)
{
    if (BattleEntity::IsDead())
        return;
    SetHp(GetHp() + heal);
    ShowEf(Ef_Type::Ef_Heal);
}

float BattleEntity::GetHpRatio() const
{
    const float full = GetFullHp();
    return full <= 0 ? 1 : GetHp() / full;
}

float BattleEntity::GetAtt(int) const
{
    return GetBattleData().att * (1 + GetCCValue(CrowdControl::Att) / 100);
}

float BattleEntity::GetMoveSpeed() const
{
    // Several slows may add up to more than 100 %. The fighter stands still then, rather than walk backwards.
    return GetBattleData().moveSpeed * std::max(1 + GetCCValue(CrowdControl::Slow) / 100, 0.0f);
}

float BattleEntity::GetAspd(int) const
{
    return GetBattleData().aspd / GetCCValue(CrowdControl::Aspd);
}

float BattleEntity::GetCri() const
{
    return GetBattleData().cri + GetCCValue(CrowdControl::Cri);
}

void BattleEntity::SetHp(float hp)
{
    // 0 hit points are stored as -1, so that later arithmetic can't round a corpse back to life.
    GetBattleData().hp = AboutEqual(hp, 0) ? -1 : std::clamp(hp, 0.0f, std::max(GetFullHp(), 0.0f));
}

void BattleEntity::ReduceCoolTime(float percent)
{
    GetBattleData().coolTime *= 1 - percent / 100;
}

void BattleEntity::ResetCoolTime(int)
{
    constexpr float kFastest = 0.1f;
    GetBattleData().coolTime = std::max(GetAspd(), kFastest);
}

float BattleEntity::GetHpPerUp() const
{
    return OwnStat(StatType::Hp_Percent_Up) + TeamStat(StatType::All_Hp_Per_Up);
}

float BattleEntity::GetHpMultiply() const
{
    return OwnStatProduct(StatType::Hp_Multiply);
}

float BattleEntity::GetAttPerUp() const
{
    return OwnStat(StatType::Att_Percent_Up) + TeamStat(StatType::All_Atk_Per_Up);
}

float BattleEntity::GetAttMultiply() const
{
    return OwnStatProduct(StatType::Att_Multiply);
}

float BattleEntity::GetMoveSpeedUp() const
{
    return OwnStat(StatType::MoveSpeed_Up_Per) + TeamStat(StatType::All_MoveSpeed_Up);
}

float BattleEntity::GetAspdUp() const
{
    return OwnStat(StatType::Aspd_Up) + TeamStat(StatType::All_Aspd_Up);
}

float BattleEntity::GetRangeUp() const
{
    return OwnStat(StatType::Range_Up);
}

float BattleEntity::GetCriUp() const
{
    return OwnStat(StatType::Cri_Up) + OwnStat(StatType::CriCriDmg_Up) + TeamStat(StatType::All_Cri_Up);
}

float BattleEntity::GetCriDmgUp() const
{
    return OwnStat(StatType::CriDmg_Up) + OwnStat(StatType::CriCriDmg_Up, 1) + TeamStat(StatType::All_CriDmg_Up);
}

bool BattleEntity::IsLock() const
{
    return !MapManager::battle() || IsCC(CrowdControl::Stun) || (unitDragger && unitDragger->isDragging);
}

EffectBase* BattleEntity::ShowEf(Ef_Type type)
{
    return ShouldHideEf(type) ? nullptr : ef.ShowEf(type);
}

bool BattleEntity::ShouldHideEf(Ef_Type type) const
{
    constexpr Ef_Type kSigns[] = {Ef_Type::Ef_Stun,  Ef_Type::Ef_Slow,    Ef_Type::Ef_Weak,  Ef_Type::Ef_Taunt,
                                  Ef_Type::Ef_Wound, Ef_Type::Ef_PowerUp, Ef_Type::Ef_Shield};
    return type == Ef_Type::Ef_Heal ? LocalSaving::GetOption().low : IsOneOfMany(*this) && Contains(kSigns, type);
}

void BattleEntity::ShowText(std::string_view key)
{
    Say(Lan::Get(key));
}

void BattleEntity::Say(const std::string& text)
{
    if (auto* shown = ef.ShowEf<Ef_Damaged>(Ef_Type::Ef_Text))
        shown->SetText(text, false);
}

Team BattleEntity::EnemyTeam() const
{
    return BattleHelper::GetOtherTeam(team);
}

UnitSort BattleEntity::GetSort() const
{
    return UnitHelper::GetData(unitType).Sort;
}

void BattleEntity::SetUnitDragger()
{
    if (unitDragger) // from an earlier life
        return;
    const Ref<Object> made = Instantiate("UnitDragger", object, {.active = true});
    if (!made)
        return;
    made->SetLocalPosition({});
    made->SetLocalRotation(0);
    made->SetLocalScale(1);
    unitDragger = made->Get<UnitDragger>();
}

void BattleEntity::Tint(Color newColor)
{
    color = newColor;
    ColorChanged();
}

float BattleEntity::OwnStat(StatType type, int index) const
{
    return StatManager::GetStatValueWithID(type, team, static_cast<int>(unitType), index);
}

float BattleEntity::OwnStatProduct(StatType type) const
{
    return StatManager::GetStatValueWithID(type, team, static_cast<int>(unitType), 0, 1, true);
}

float BattleEntity::TeamStat(StatType type, int index) const
{
    return StatManager::GetStatValue(type, team, index);
}

bool BattleEntity::HasStat(StatType type) const
{
    return StatManager::IsStat(type, team, static_cast<int>(unitType));
}

bool BattleEntity::HasTeamStat(StatType type) const
{
    return StatManager::IsStat(type, team);
}

void BattleEntity::GiveStat(StatType type, std::vector<float> values) const
{
    StatManager::SetStat(type, team, Stat(type, static_cast<int>(unitType), std::move(values)));
}
