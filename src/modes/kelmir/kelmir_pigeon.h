// The pigeon run: a merge gives any unit of the next grade. At its end each boss that falls calls a stronger one; the
// record is how many fell.
#pragma once

#include "modes/kelmir/kelmir_score_attack.h"

class Kelmir_Pigeon final : public Kelmir_ScoreAttack
{
public:
    static void Describe(TypeBuilder<Kelmir_Pigeon>& type);

    int64_t GetMapRecord(EndResult) override { return killCount; }
    void UnitReturned(const BattleEntity* fallen) override;

    void OnFirstFrame() override;

private:
    void SummonMidBoss() override;
    void BeginScoring() override;
    void SummonBoss();
    void ShowKills();

    Ref<Label> tKillCount;
    int killCount = 0;
};
