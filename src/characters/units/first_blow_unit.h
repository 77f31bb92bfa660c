#pragma once

#include "characters/units/special_unit.h"

// Its first blow on an enemy stuns with a chance of Value_1, the later ones with one of Value_3; for Value_2 seconds.
class FirstBlowUnit : public SpecialUnit
{
public:
    explicit FirstBlowUnit(Ef_Type newBlow) : blow(newBlow) {}

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        firstAttacked.clear();
        SpecialUnit::SetUnit(newType, newTeam, extra);
    }

protected:
    void Struck(BattleEntity& enemy, const GetDamageInfo&) override
    {
        enemy.ShowEf(blow);
        std::erase_if(firstAttacked, [](const FighterRef& gone) { return !gone; });
        const bool isFirst = std::ranges::none_of(firstAttacked, [&](const FighterRef& e) { return e == &enemy; });
        if (isFirst)
            firstAttacked.emplace_back(&enemy);
        if (Chance(Value(isFirst ? 1 : 3)))
            enemy.AddCC(CC::Stun(Value(2)));
    }

private:
    Ef_Type blow;
    std::vector<FighterRef> firstAttacked;
};
