// Map_Normal: a stage on one field. Monsters come from all sides; the death of the final wave's boss wins it.
#pragma once

#include "battle/maps/map.h"

class BattleEntity;

class Map_Normal : public Map
{
public:
    int64_t GetRecord(EndResult) override { return GetStageRecord(); }
    Vec2 GetSummonPosition() override;
    bool IsDecisive(const BattleEntity& enemy) const override;
    bool IsWonByFirstBoss() const override { return false; }

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void UnitCreated(const BattleEntity* fighter);
    void UnitReturned(const BattleEntity* fallen);
};

// The field of the strategy mode: monsters come from the top.
class Map_Strategy final : public Map
{
public:
    Vec2 GetSummonPosition() override { return RandomOnEdge(Dir::Up); }
};
