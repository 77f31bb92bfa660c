// The jelly run: its last boss never falls. What hurts it becomes points, and the points are the record.
#pragma once

#include "modes/kelmir/kelmir_score_attack.h"
#include "rules/text/big_integer.h"

class Kelmir_Jelly final : public Kelmir_ScoreAttack
{
public:
    static void Describe(TypeBuilder<Kelmir_Jelly>& type);

    int64_t GetMapRecord(EndResult) override { return point.ToLong(); }

    void OnCreated() override;

private:
    void SummonMidBoss() override;
    void BeginScoring() override;
    void JellyBossDamaged(const BigInteger& dealt);
    void ShowDamage();

    Ref<Label> tPoint, tDeal;
    BigInteger point, damage; // the damage is what is left over towards the next point
};
