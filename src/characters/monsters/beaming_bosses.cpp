// Bosses that fire a beam at the hero every Value_1 seconds. It takes Value_2 percent of the hit points of whoever it
// touches.
#include "characters/monsters/bosses.h"
#include "rules/main_ui_helper.h"

namespace {

template <class Pattern, Ef_Type Sign, ProjectTileType Ray>
class Beamer : public Pattern
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        Pattern::SetUnit(newType, newTeam, extra);
        clock = Periodic(this->Value(1));
    }
    void UpdateUnit() override
    {
        Pattern::UpdateUnit();
        if (clock.Flow(this->Value(1)))
            this->Beam();
    }
    void OnBeam(BattleEntity& enemy) override { Bosses::StrikeShare(*this, enemy); }
    Ef_Type GetSignEfType() const override { return Sign; }
    ProjectTileType GetBeamProjectTileType() const override { return Ray; }

private:
    Periodic clock;
};

class Boss_A_4 final : public Beamer<Boss_Beam, Ef_Type::EfSkill_Boss_A_4_Sign, ProjectTileType::EfSkill_Boss_A_4>
{
};

// Calls helpers while it rages.
using Caller = Beamer<Raging<Boss_Beam>, Ef_Type::EfSkill_Boss_A_5_Sign, ProjectTileType::EfSkill_Boss_A_5>;
class Boss_A_5 final : public Caller
{
public:
    void BeginLife() override { helpers = Periodic(Value(3)); }
    void UpdateUnit() override
    {
        Caller::UpdateUnit();
        if (isRagePhase && helpers.Flow(Value(3)))
            Bosses::Summon(*this, Kind(MainUiHelper::Is_Lotto(Value(4)) ? 5 : 6), 1);
    }

private:
    Periodic helpers;
};

// Its beam freezes while it rages.
using Freezer = Beamer<Raging<Boss_Beam>, Ef_Type::EfSkill_Boss_A_6_Sign, ProjectTileType::EfSkill_Boss_A_6>;
class Boss_A_6 final : public Freezer
{
public:
    void OnBeam(BattleEntity& enemy) override
    {
        Freezer::OnBeam(enemy);
        if (isRagePhase)
            enemy.AddCC(CC::Stun(Value(3)));
    }
};

} // namespace

const AtStart beamingBosses{[] { Types::Add<Boss_A_4, Boss_A_5, Boss_A_6>(); }};
