// HeroSkill: the charge of the hero's active skill and what its next use costs. One for each life of the hero.
#pragma once

#include "rules/units/unit_types.h"

#include <functional>

class HeroSkill
{
public:
    HeroSkill(UnitType hero, std::function<void()> newOnUse); // charged; without an effect it can't be used

    int NeedMana() const { return cost * (cnt + 1); }
    bool CanUse() const { return onUse && second >= CoolTime; }
    void Use(); // the caller has taken the mana
    void Update();

private:
    static constexpr float CoolTime = 50;
    static constexpr int cost = 5;

    UnitType t;
    std::function<void()> onUse;
    float second = CoolTime; // charged so far
    int cnt = 0;             // uses
};
