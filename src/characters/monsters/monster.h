// Monster: the enemy's fighter, and the base of bosses, of enemy objects and of what they summon.
//
// Its strength comes from the spawn record and the map, not from the player's levels. With a distance type other than
// Near it shoots. It dies by its clip "Die", whose end calls AnimationCallBack_Die: without that it never leaves.
#pragma once

#include "battle/fighters/unit.h"

class Monster : public Unit
{
public:
    static constexpr float DefenseNavMeshRecoveryDistance = 5;

    static void Describe(TypeBuilder<Monster>& type);

    // ---- For kinds
    virtual std::vector<BattleEntity*> GetUnitsToAttack(int prjCnt); // targets of one volley
    virtual void AttackEnemy_Dist();                                 // fires one
    virtual void AnimationCallBack_Attack() {}                       // an event of some attack clips
    virtual int GetEtc() const { return 0; }                         // saved with it in map layouts
    void AnimationCallBack_Die() { Dead(); }
    void Landed();             // a boss has come down from the sky
    void GrowTo(float fullHp); // replaces the hit points of its spawn record; stats of its side still apply

    // A monster type's numbers on the current map, for its description.
    static float GetBaseHp(UnitType type);
    static float GetBaseAtt(UnitType type);

    // ---- Unit
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    void Animation_Attack() override;
    void EndDamaged() override;
    BattleEntity* FindNearest() override;
    void FindEnemy() override;
    void RecoverFromNavMeshMiss() override;
    float GetBasicHp() const override { return extraData.hp; }
    float GetBasicAtt() const override { return extraData.att; }
    float GetBasicMoveSpeed() const override { return Unit::GetBasicMoveSpeed() * extraData.moveSpeed; }
    float GetHpMultiply() const override;
    float GetAttMultiply() const override;
    float GetMoveSpeedMultiply() const override;
    bool IsDragAble() override { return false; }

private:
    void ThrowUpDust(Ef_Type kind);
};
