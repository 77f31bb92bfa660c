// The boss of the ghost slime's mode, which the mode makes stronger as time passes.
#pragma once

#include "characters/monsters/monster_ways.h"

constexpr UnitType Mon_R6_1{1501}, Mon_R6_6{1506}; // the first and the last of its six servants

// The hero can't hurt it, and while a furnace burns, units hardly can.
class Mon_R6_Boss final : public ScoreBoss<Monster_Rooted>
{
public:
    void AddExtraProjectile(int count);
    void SetBossAtkMultiplier(float multiplier);

    void BeginLife() override
    {
        extraProjectileCount = 0;
        bossAtkMultiplier = 1;
    }
    void Animation_Attack() override;
    void DamageChanged(SetDamageInfo& info) override;
    bool IsNotAttackableBySort(UnitSort sort) const override { return sort == UnitSort::Hero; }
    float GetBasicAtt() const override { return Monster::GetBasicAtt() * bossAtkMultiplier; }
    void PlayAnimation(const std::string& state, bool force = false) override;

private:
    int extraProjectileCount = 0;
    float bossAtkMultiplier = 1;
};
