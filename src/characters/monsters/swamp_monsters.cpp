/*
 * Turns the boss's two guises on the single flag _isHide, which SetHide changes. DamageChanged
 * weighs each blow by the sort of its attacker, the trigger taunts the sort that can hurt it at
 * that moment, and PlayAnimation picks the clips to match. The three shielding monsters share one
 * template and differ only in the stat they give.
 */
#include "characters/monsters/swamp_monsters.h"

#include "characters/weapons/shots.h"
#include "field/ground/trigger_2d.h"
#include "rules/stats/stat_type.h"

void Mon_R5_Boss::Describe(TypeBuilder<Mon_R5_Boss>& type)
{
    type.Base<Monster>();
    FIELDS(type, trigger2D);
}

void Mon_R5_Boss::OnCreated()
{
    Monster::OnCreated();
    const auto entered = [](Unit& self, BattleEntity& enemy) {
        const UnitSort drawn = static_cast<Mon_R5_Boss&>(self).isHide() ? UnitSort::Hero : UnitSort::Unit;
        if (enemy.GetSort() == drawn)
            enemy.AddCC(CC::Taunt(0, self));
    };
    trigger2D->SetCallBack(Shots::EnemiesAmong(*this, entered));
}

void Mon_R5_Boss::SetHide(bool hide)
{
    _isHide = hide;
    PlayAnimation("Set");
}

// The limits come after the base has had its say, so nothing it adds gets past them. From the
// wrong sort 50 becomes 1 and 0.4 stays 0.4; without an attacker it is 0.
void Mon_R5_Boss::DamageChanged(SetDamageInfo& info)
{
    Monster::DamageChanged(info);
    const UnitSort attacker = info.attacker ? info.attacker->GetSort() : UnitSort::None;
    if (attacker == UnitSort::None)
        info.dmg = 0;
    else if (attacker == (_isHide ? UnitSort::Unit : UnitSort::Hero))
        info.dmg = std::min(info.dmg, 1.0f);
}

void Mon_R5_Boss::PlayAnimation(const std::string& state, bool force)
{
    Monster::PlayAnimation(_isHide ? "Hide_" + state : state, force);
}

namespace {

// Its side takes Value_1 percent less damage from the hero, from units or from both, also after its death.
template <StatType Shield>
class Shielding final : public Monster
{
public:
    void BeginLife() override { GiveStat(Shield, {Value(1)}); }
};
using Mon_R5_2 = Shielding<StatType::Damage_Reduced_By_Hero>;
using Mon_R5_3 = Shielding<StatType::Damage_Reduced_By_Unit>;
using Mon_R5_4 = Shielding<StatType::Damage_Reduced_By_Hero_And_Unit>;

} // namespace

const AtStart swampMonsters{[] {
    Types::Add<Mon_R5_Boss>();
    Types::Add<Mon_R5_2>("Mon_R5_2");
    Types::Add<Mon_R5_3>("Mon_R5_3");
    Types::Add<Mon_R5_4>("Mon_R5_4");
}};
