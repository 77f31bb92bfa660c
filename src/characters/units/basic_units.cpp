/*
 * Carries out the attacks of the basic units in Animation_Attack. Several hand AttackEach a
 * function that sends a shot at one enemy, whereas Unit_09 and Unit_10 take aim themselves and
 * therefore also roll the double attack themselves. Unit_12 acts when it dies, in SetState, and
 * the classes built on it inherit that. Others only raise a number, such as the count of shots or
 * the chance to strike twice.
 */
#include "characters/units/basic_units.h"

#include "battle/fighters/battle_helper.h"
#include "battle/fighters/crowd_control.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/weapons/shots.h"
#include "characters/weapons/unit_shots.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

void Unit_05::Animation_Attack()
{
    AttackEach([this](BattleEntity& enemy) {
        Shots::Chase(*this, enemy, ProjectTileType::Unit_05_Ef, trFire->Position(), Shots::StrikeAround);
    });
}

void Unit_09::Animation_Attack()
{
    const auto targets = TakeAim();
    if (targets.empty())
        return;
    // Captures nothing and reads the stats from self when the blow lands. The cast holds because
    // the area is sent by a Unit_09.
    const auto strike = [](Unit& self, BattleEntity& enemy) {
        Shots::Strike(self, enemy);
        auto& unit = static_cast<Unit_09&>(self);
        if (unit.HasTeamStat(StatType::Unit_09_Bleed))
            enemy.AddCC(
                CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_ByUnit09, 0, unit.OwnStat(StatType::Unit_09_Bleed)));
    };
    // Area may give nothing, so pulse is tested before it is scaled.
    if (ProjectTile* pulse = Shots::Area(*this, ProjectTileType::Unit_09_Atk, GetPos(), strike);
        pulse && HasTeamStat(StatType::Stat_212_AoeRangeUp))
        pulse->MultiplyScale(TeamStat(StatType::Stat_212_AoeRangeUp));
    RollDoubleAttack();
    PlaySound_Attack();
}

void Unit_12::SetState(State newState)
{
    // Worked out before the base changes the state, so that setting Dead a second time does not
    // draw again.
    const bool dies = newState == State::Dead && GetState() != State::Dead;
    Unit::SetState(newState);
    const BattleEntity* hero = UnitManager::GetHero(team);
    if (!dies || !hero || hero->IsDead() || !MainUiHelper::Is_Lotto(Value(1)))
        return;
    // Using its own unitType lets classes built on this one raise their own kind, and the new one
    // can bring another when it dies.
    UnitManager::Create({.t = unitType, .m = team, .p = hero->GetPos()}, {}); // belongs to no card
    PlaySound_Etc_1();
}

namespace {

class Unit_01 final : public Unit
{
};
class Unit_08 final : public Unit
{
};
class Unit_11 final : public Unit
{
};

class Unit_04 final : public Unit_12
{
};

// Often strikes twice.
class Unit_02 final : public Unit
{
public:
    float GetDoubleAttPer() const override { return Unit::GetDoubleAttPer() + Value(1); }
};

// Archers
class Unit_14 : public Unit
{
public:
    void Animation_Attack() override
    {
        AttackEach([this](BattleEntity& enemy) { Shots::Arrow(*this, enemy, ProjectTileType::Unit_03_Ef, GetPos()); });
    }
};
class Unit_03 final : public Unit_14
{
public:
    int GetProjectTileCnt() override { return Unit_14::GetProjectTileCnt() + Count(1); }
};

class Unit_06 final : public Spearman<Unit>
{
};
class Unit_07 final : public Spearman<Unit_12>
{
};

// Arrows that explode. If no enemy is left, one flies to where the target stood when the attack began.
class Unit_10 final : public Unit_05
{
public:
    void AttackEnemy() override
    {
        Unit_05::AttackEnemy();
        const auto enemies = GetValidRangeUnits();
        // If nobody is in range, the place noted at an earlier attack is kept.
        if (const BattleEntity* best = BattleHelper::FindBestTargetSingle(this, enemies, GetPos()))
            vTarget = best->GetPos();
    }

    void Animation_Attack() override
    {
        const auto targets = TakeAim();
        for (BattleEntity* enemy : targets)
            Shoot(enemy);
        if (targets.empty())
            Shoot(nullptr);
        else
            PlaySound_Attack();
    }

    float GetDoubleAttPer() const override { return Unit_05::GetDoubleAttPer() + Value(1); }

private:
    void Shoot(BattleEntity* enemy)
    {
        auto* arrow = ProjectTileManager::Create<ProjectTile_Arrow>(ProjectTileType::Ef_Atk_Unit_10_1);
        if (!arrow)
            return;
        // Meant for the arrow's arrival, when its shooter may be gone; then self is empty and
        // nothing explodes. The double attack is rolled here, so once for each arrow that arrives.
        const auto explode = [self = Ref(*this), arrow, main = FighterRef(enemy)] {
            if (!self)
                return;
            Shots::StrikeAround(*self, arrow->GetPos(), main);
            self->PlaySound_Etc_1();
            self->RollDoubleAttack();
        };
        arrow->SetPos(trFire->Position());
        if (enemy)
            arrow->Shoot(enemy, explode);
        else
            arrow->Shoot(vTarget, explode);
    }

    Vec2 vTarget; // the best target's place when the attack began
};

// Bolts that fly on for Value_1 seconds, through everybody.
class Unit_13 final : public Unit
{
public:
    void Animation_Attack() override
    {
        AttackEach([this](const BattleEntity& enemy) {
            constexpr float kSpeed = 5;
            // The reach is speed times time: 2 seconds give 10 units, so a longer flight goes
            // farther, not slower.
            Shots::Pierce(*this, ProjectTileType::Ef_Atk_Unit_13, enemy.GetPos(), kSpeed * Value(1), Value(1));
        });
    }
};

} // namespace

const AtStart units{[] {
    Types::Add<Unit_01, Unit_02, Unit_03, Unit_04, Unit_05, Unit_06, Unit_07, Unit_08, Unit_09, Unit_10, Unit_11,
               Unit_12, Unit_13, Unit_14>();
}};
