// Hero_313, the big eater: what he eats raises his whole side's attack or hit points, by Value_1 percent each at most.
// The player feeds him unit cards in Popup_UnitInfo. Later abilities also bring meat, which may go beyond that.
#pragma once

#include "characters/heroes/hero.h"

class Hero_313 final : public Hero
{
public:
    bool IsConsumeMaxed() const; // eating more units would add nothing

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
    void SpawnMeatSomewhere() const; // unless enough of it lies on the map
    void ConsumeUnit(UnitType type);
    void EatMapObj(const MapObj* eaten, const BattleEntity* eater);
    void ApplyBuff(float value, bool fromMeat);
    void UpdateBuffStat() const;

    Buff _atk, _hp;
    float _meatTimer = 0; // seconds since meat last appeared by itself
};
