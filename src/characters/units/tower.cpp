/*
 * Adds the tower types to the registry and hands out pooled towers, which set themselves up
 * through their own SetUnit.
 */
#include "characters/units/tower.h"

#include "rules/units/unit_helper.h"

const AtStart towers{[] { Types::Add<Nexus, Tower, TowerManager>(); }};

void Nexus::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    BattleEntity::SetUnit(newType, newTeam, extra);
    // Comes after the base call, so that one point replaces whatever that set.
    SetFullHp(1);
    SetHp(1);
}

BattleEntity* TowerManager::Create(UnitType unitType, Team team)
{
    BattleEntity* tower = Get(unitType);
    if (tower)
        tower->SetUnit(unitType, team, {});
    return tower;
}

std::string TowerManager::GetResourceName(UnitType type)
{
    return UnitHelper::GetResourceName(type, 0);
}
