// The crocodile swamp: how many of its lords fall is the record. Each one that falls calls a stronger one. Some lie
// hidden, where only the hero can hurt them; the others only units can. Offers may bring a monster along, so that the
// player trades enemies for bonuses.
#pragma once

#include "engine/text/label.h"
#include "modes/timed_field.h"
#include "rules/units/unit_types.h"

class BattleEntity;
struct Buff_Select;

class Map_AlligatorSwamp final : public TimedField
{
public:
    static void Describe(TypeBuilder<Map_AlligatorSwamp>& type);

    Map_AlligatorSwamp() : TimedField("Map_AlligatorSwamp_Tip") {}
    int64_t GetRecord(EndResult) override { return killCount; }
    bool TakesMoreBosses() const override { return true; }

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void Open() override;
    void SecondPassed() override;

    void SummonBoss(bool hide);
    bool GetIsHide() const;                            // whether the next one should
    void SummonMonster(UnitType type, float strength); // as a part of the next lord's
    float GetGrowth() const;
    void ShowKills();

    void BuffChanged(const Buff_Select& buff);
    void UnitReturned(const BattleEntity* fallen);
    void BossFallen(Vec2 place);

    Ref<Label> tKillCount;
    int killCount = 0;
};
