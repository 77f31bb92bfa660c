/*
 * Extends the plain hit with a follow-up, Struck, and answers what attacks need to know: who
 * stands near, whom to jump at next, whether a blow is critical.
 */
#include "characters/units/special_unit.h"

#include "battle/fighters/battle_helper.h"
#include "battle/roster/unit_manager.h"

GetDamageInfo SpecialUnit::Hit(BattleEntity& enemy, SetDamageInfo info)
{
    // SUnit_07's wave calls Unit::Hit directly and so bypasses Struck: its kills heal nothing.
    const GetDamageInfo result = Unit::Hit(enemy, info);
    Struck(enemy, result);
    return result;
}

std::string SpecialUnit::Choose(bool isSpecial)
{
    special = isSpecial;
    return special ? "On" : "Attack";
}

SpecialUnit::Fighters SpecialUnit::EnemiesNear(Vec2 point, float radius) const
{
    return UnitManager::GetRangeUnits(EnemyTeam(), point, radius);
}

SpecialUnit::Fighters SpecialUnit::AlliesNear(Vec2 point, float radius) const
{
    return UnitManager::GetRangeUnits(team, point, radius);
}

bool SpecialUnit::IsAnyWithin(float distance) const
{
    return std::ranges::any_of(
        rangeUnits, [&](const FighterRef& enemy) { return enemy && Distance(enemy->GetPos(), GetPos()) <= distance; });
}

BattleEntity* SpecialUnit::GetNextPrey(const BattleEntity& killed) const
{
    if (IsStationary())
        return nullptr;
    // Searches the whole enemy team, not just rangeUnits, so the prey may stand far out of range.
    Fighters others = UnitManager::GetUnits(EnemyTeam());
    std::erase_if(others, [](const BattleEntity* other) { return other->IsDead(); });
    const Fighters weakest = BattleHelper::GetMinBy(others, &BattleEntity::GetHp, 1, &killed);
    return weakest.empty() ? nullptr : weakest[0];
}

float CriticalUnit::GetCri() const
{
    // While either animation plays, 100 or 0 ties the hits to what is shown; otherwise the usual
    // chance applies.
    return IsAnimationPlaying("On") ? 100 : IsAnimationPlaying("Attack") ? 0 : SpecialUnit::GetCri();
}
