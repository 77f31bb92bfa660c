// Fighters that only stand there, for modes that defend something.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "core/pool/pool_generic.h"

// Falls at the first hit, whatever the table says.
class Nexus final : public BattleEntity
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
};

// Marks an object as a tower.
class Tower final : public Component
{
};

// The pool of fighters that belong to no card and to no wave.
class TowerManager final : public PoolGeneric<BattleEntity, UnitType>
{
public:
    static inline SceneInstance<TowerManager> instance;

    BattleEntity* Create(UnitType unitType, Team team); // none without a template
    void Return(BattleEntity& entity) { PoolGeneric::Return(entity, entity.unitType); }

    std::string GetResourceName(UnitType type) override;
    void OnCreated() override { instance.Set(this); }
};
