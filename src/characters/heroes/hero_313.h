// Hero_313, the big eater: whom or what he eats makes his whole side stronger or tougher, Value_1 percent each at most.
// The player feeds him cards in Popup_UnitInfo; with his later abilities he also finds meat, which may go beyond that.
#pragma once

#include "battle/heroes/hero.h"

class Hero_313 final : public Hero
{
public:
    bool IsConsumeMaxed() const; // no card would do him any good

    void OnCreated() override;
    void PassTime() override;
    void HasFallen(BattleEntity& fighter) override;
    void Cheat() override;

private:
    struct Buff
    {
        float fromUnits = 0, fromMeat = 0; // percent
    };

    float StatOr(StatType type, int index, float otherwise) const;
    void SpawnMeatSomewhere() const; // unless enough lies about
    void ConsumeUnit(UnitType type);
    void EatMapObj(const MapObj* eaten, const BattleEntity* eater);
    void ApplyBuff(float value, bool fromMeat);
    void UpdateBuffStat() const;

    Buff _atk, _hp;
    float _meatTimer = 0; // since the last piece that came by itself
};
