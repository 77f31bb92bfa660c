// How a unit chooses and strikes its enemies.
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/unit.h"
#include "battle/fighters/unit_range.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

// ---- Enemies in range

bool Unit::IsAttackTargetInRange(const BattleEntity* enemy) const
{
    // The null test has to come first because the later ones read the enemy. Contains answers no
    // for a missing collider, so an enemy without one is never in range.
    return enemy && enemy->team != team && !enemy->IsNotTargetAble() && unitRange->Contains(enemy->GetCollider2D());
}

std::vector<BattleEntity*> Unit::GetValidRangeUnits()
{
    // This trims rangeUnits itself, not a copy, so whoever fails the test is forgotten until the
    // circle reports it entering again.
    std::erase_if(rangeUnits, [this](const FighterRef& enemy) { return !IsAttackTargetInRange(enemy); });
    return {rangeUnits.begin(), rangeUnits.end()};
}

BattleEntity* Unit::FindNearest()
{
    if (BattleEntity* enemy = Walker::FindNearest(); enemy || GetSort() != UnitSort::Unit)
        return enemy;
    BattleEntity* hero = UnitManager::GetHero(team); // nobody is left to fight: the units follow their hero
    return hero && hero->GetState() == State::Move ? hero : nullptr;
}

// ---- The blow

void Unit::AttackEnemy()
{
    const auto enemies = GetValidRangeUnits();
    if (enemies.empty()) {
        FindEnemy();
        return;
    }
    // This starts the swing but deals no damage, which is left to Animation_Attack. The cool time
    // therefore counts from the start of the swing.
    PlayAnimation(ChooseAttack());
    ResetCoolTime();
    Look(enemies[0]->GetPos() - GetPos());
}

void Unit::Animation_Attack()
{
    // The list is taken afresh, because an enemy that was there when the swing began may have died
    // or walked off since.
    const auto enemies = GetValidRangeUnits();
    if (enemies.empty())
        return;
    const auto targets = BattleHelper::FindBestTarget(this, enemies, GetPos(), GetProjectTileCnt());
    if (targets.empty())
        return;
    Look(targets[0]->GetPos() - GetPos());
    // Each target is tested again right before its blow, as an earlier Hit in this loop can change
    // who may still be struck.
    for (BattleEntity* enemy : targets)
        if (IsAttackTargetInRange(enemy))
            Hit(*enemy, GetAttInfo(enemy));
    RollDoubleAttack();
    PlaySound_Attack();
}

void Unit::RollDoubleAttack()
{
    // The short wait replaces the one AttackEnemy has set. If ResetCoolTime ran after this, the
    // second blow would be lost.
    constexpr float kSecondBlow = 0.1f;
    if (MainUiHelper::Is_Lotto(GetDoubleAttPer()))
        SetCoolTime(kSecondBlow);
}

void Unit::AttackEach(const std::function<void(BattleEntity& enemy)>& act)
{
    const auto targets = TakeAim();
    if (targets.empty())
        return;
    for (BattleEntity* enemy : targets)
        act(*enemy);
    RollDoubleAttack();
    PlaySound_Attack();
}

// A shot may go after somebody who has just stepped out of the circle, unlike a blow.
std::vector<BattleEntity*> Unit::TakeAim()
{
    // Filtering a copy leaves rangeUnits alone, so enemies outside the circle aren't forgotten by
    // aiming at them.
    std::vector<BattleEntity*> enemies(rangeUnits.begin(), rangeUnits.end());
    std::erase_if(enemies, [](const BattleEntity* enemy) { return !enemy || enemy->IsDead(); });
    if (enemies.empty())
        return {};
    auto targets = BattleHelper::FindBestTarget(this, enemies, GetPos(), GetProjectTileCnt());
    if (!targets.empty())
        Look(targets[0]->GetPos() - GetPos());
    return targets;
}

SetDamageInfo Unit::GetAttInfo(BattleEntity* enemy)
{
    SetDamageInfo info = BattleEntity::GetAttInfo(enemy);
    const UnitSort sort = enemy ? enemy->GetSort() : UnitSort::None;
    // The stat is a percentage taken from the player's side: at 20, a damage of 50 becomes 40. A
    // null enemy has the sort None and skips the cut.
    if (sort == UnitSort::Monster || sort == UnitSort::Boss || sort == UnitSort::EnemyObject)
        info.dmg *= 1 - StatManager::GetStatValue(StatType::Curse_Unit_Atk_To_Monster_Down, kPlayer) / 100;
    return info;
}
