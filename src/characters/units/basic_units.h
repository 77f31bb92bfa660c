// The units that every player begins with, as far as others build on them. All kinds are chosen by templates.
#pragma once

#include "battle/fighters/unit.h"
#include "battle/projectiles/contact_areas.h"
#include "characters/weapons/shots.h"
#include "rules/stats/stat_type.h"

// Throws balls of fire that burn all around their target.
class Unit_05 : public Unit
{
public:
    static void Describe(TypeBuilder<Unit_05>& type)
    {
        type.Base<Unit>();
        FIELDS(type, trFire);
    }

    void Animation_Attack() override;

protected:
    Ref<Object> trFire; // where shots leave it
};

// Strikes everybody around it.
class Unit_09 : public Unit
{
public:
    void Animation_Attack() override;
};

// Another one may rise beside the hero when it dies: Value_1 is the chance.
class Unit_12 : public Unit
{
public:
    void SetState(State newState) override;
};

// Spears that pierce whoever stands in the line.
template <class Base>
class Spearman : public Base
{
public:
    void Animation_Attack() override
    {
        this->AttackEach([this](const BattleEntity& enemy) {
            if (ProjectTile* spear = Shots::Area(*this, ProjectTileType::Unit_06_Atk, this->GetPos())) {
                spear->MultiplyScale(1 + this->OwnStat(StatType::Projecttile_Size_Up) / 100);
                spear->Look(enemy.GetPos() - this->GetPos());
            }
        });
    }
};
