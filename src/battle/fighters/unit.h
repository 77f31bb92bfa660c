// Unit: a fighter that walks and attacks by itself; the base of mercenary units, tokens, monsters and bosses.
//
// Its state machine: SetState refuses what a state does not allow (a summoned, recalled or dead unit takes orders only
// to die); UpdateUnit thinks once a frame, OnPhysicsStep walks along the path, the attack animation's event strikes.
#pragma once

#include "battle/fighters/walker.h"

#include <functional>

class Unit : public Walker
{
public:
    static void Describe(TypeBuilder<Unit>& type);

    // ---- What kinds override most
    virtual void AttackEnemy();            // the cool time is over: begins an attack or searches
    virtual void Animation_Attack();       // the attack animation's moment of the hit
    virtual int GetProjectTileCnt();       // targets of one attack
    virtual float GetDoubleAttPer() const; // percent
    virtual void EndDamaged();             // a hit has been shown: the unit dies if it has no hit points left
    virtual std::string GetIdleAnimation() const { return "Idle"; }
    virtual void PlayAnimation(const std::string& state, bool force = false);
    virtual bool DoNotPlayAnimation() const { return GetState() == State::Dead; }
    virtual bool IsNotMoveAble() const { return false; }
    virtual bool IsNavAgentEnabled() const { return true; } // false for kinds that move in their own way, without paths

    // ---- Walking and searching
    virtual void UpdateUnit();  // once a frame, unless locked
    virtual void UpdateState(); // late in the frame
    virtual void UpdateMove();
    virtual void RecoverFromNavMeshMiss();
    virtual bool IsStationary() const; // holds its ground, as most units do where they can be placed at any time
    virtual void RecallToHero();
    virtual void RecallToHeroEnd();
    void ToIdle();
    bool CalcPath(Vec2 from, Vec2 to);         // finds a path and sets out on it
    bool IsOnNavMesh(float maxDistance) const; // also without any ground: a new room's comes after some frames
    bool TryTeleportToNearestNavMesh(float maxDistance);
    void Settle();           // the player has put it down: it arrives once more, as hurt as it was
    virtual void BreakOff(); // ends what it is busy with, as it falls or begins anew
    bool IsAnimationPlaying(const std::string& state) const;

    // ---- Enemies in range
    virtual void Activate_UnitRange(bool active);
    std::vector<BattleEntity*> TakeAim(); // turns to the best targets and returns them, for kinds that shoot
    void RollDoubleAttack();              // by chance, the next attack may follow at once
    // The usual attack of kinds that shoot: calls `act` for each target, plays one sound, and may attack again at once.
    void AttackEach(const std::function<void(BattleEntity& enemy)>& act);
    bool IsAttackTargetInRange(const BattleEntity* enemy) const;

    // ---- Numbers of the chart, at its level
    virtual float GetBasicHp() const;
    virtual float GetBasicAtt() const;
    virtual float GetBasicMoveSpeed() const;
    virtual float GetBasicAspd() const;
    virtual float GetBasicRange() const;
    void HpChanged(); // works out the full hit points anew and keeps the ratio
    int Count(int number) const { return static_cast<int>(Value(number)); }
    UnitType Kind(int number) const { return static_cast<UnitType>(Count(number)); }

    // ---- Looks and sounds
    virtual void SetMaterial(bool low);
    virtual void PlaySound_Attack() { PlaySound(0); }
    virtual void PlaySound_Etc_1() { PlaySound(1); }
    virtual void PlaySound_Etc_2() { PlaySound(2); }
    virtual void PlaySound_Etc_3() { PlaySound(3); }
    float GetVolume() const; // by the distance to the camera

    // ---- Walker
    void SetState(State newState) override;
    void FindEnemy() override;
    BattleEntity* FindNearest() override;
    float GetDirectionChangeInterval() const override { return 0.5f; }
    std::vector<BattleEntity*> GetValidRangeUnits() override; // drops those that left or died
    void SetPreview() override;
    void OnBeginDrag() override;
    void OnClick() override;

    // ---- BattleEntity
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    void MyDestroy() override {} // it dies when the hit has been shown
    void Dead() override;
    SetDamageInfo GetAttInfo(BattleEntity* target) override;
    GetDamageInfo GetDamage(SetDamageInfo info) override;
    bool AddCC(const CC& cc) override;
    bool RemoveCC(CrowdControl type, int source) override;
    void SetStats() override;
    float GetFullHp() const override;
    float GetAtt(int idx = 0) const override;
    float GetMoveSpeed() const override;
    float GetHpPerUp() const override;
    float GetHpUp() const override;
    float GetHpMultiply() const override;
    float GetAttPerUp() const override;
    float GetAttUp() const override;
    float GetAttMultiply() const override;
    float GetMoveSpeedUp() const override;
    float GetAspdUp() const override;
    float GetRangeUp() const override;
    float GetCriUp() const override;
    float GetCriDmgUp() const override;
    void AspdChanged() override;
    void RangeChanged() override;
    void EnableCollider(bool enable) override;
    bool IsLock() const override;
    bool IsNotTargetAble() const override;

    void Update() override;
    void OnLateFrame() override { UpdateState(); }
    void OnPhysicsStep() override;

    DistType distType = DistType::None;
    std::function<void()> onSetUnit; // called once, at the end of its next spawn

protected:
    virtual std::string ChooseAttack() { return "Attack"; } // decides what the attack that begins now will be
    void EnemyCame() override { SetState(State::Atk); }
    void PlaySound(int which);
    bool CheckRevival();

    Vec2 vReCall;
    int attackCnt = 0; // in this life; each kind counts what it needs

private:
    void Arrive();
    void UpdateFlash();
    int CountStops(float least);
    bool IsRecallStuck();
    void GetRoundOthers();

    float progressLook = 0; // until it looks how far it has come
    Vec2 progressFrom;      // where it was at the last look
    int stops = 0;          // looks in a row at which it had hardly moved
    Vec2 asideFrom;         // where it last stepped aside …
    bool isLeft = false;    // … and to which side
    float flashTime = -1;   // since the hit that is being shown; below 0 none is
};
