// The boss of the swamp. The mode decides at its arrival whether it lies hidden under water.
#pragma once

#include "characters/monsters/monster_ways.h"

class Trigger2D;

// The smaller crocodiles. The curses protect their side, and once the player has accepted one it keeps coming back.
constexpr UnitType Crocodile_Normal{1301}, Crocodile_Curse1{1302}, Crocodile_Curse2{1303}, Crocodile_Curse3{1304};

constexpr bool IsSwampCurse(UnitType type)
{
    return type >= Crocodile_Curse1 && type <= Crocodile_Curse3;
}

// Hidden, only the hero can hurt it; above water only units can. It taunts those who can hurt it.
class Mon_R5_Boss final : public Monster_Wayside
{
public:
    static void Describe(TypeBuilder<Mon_R5_Boss>& type);

    void SetHide(bool hide);
    bool isHide() const { return _isHide; }

    void OnCreated() override;
    void BeginLife() override { _isHide = false; }
    void DamageChanged(SetDamageInfo& info) override;
    void PlayAnimation(const std::string& state, bool force = false) override;
    std::string GetIdleAnimation() const override { return _isHide ? "Hide_Idle" : "Idle"; }
    std::string GetMoveAnimation() const override { return _isHide ? "Hide_Move" : "Move"; }

private:
    Ref<Trigger2D> trigger2D; // the area in which it taunts
    bool _isHide = false;
};
