// BattleEntity: what every fighter is: the hero, mercenary units, monsters, tokens, towers.
//
// A fighter is pooled. The roster takes it out, SetUnit begins a life, Dead ends it and raises `life`; whoever keeps a
// fighter across frames compares that counter, for the object may have begun another life meanwhile.
//
// A kind overrides the few operations in which it differs and calls the base's version of what it extends. It resets
// its own fields in BeginLife; bases of several kinds reset theirs in SetUnit.
#pragma once

#include "battle/fighters/battle_data.h"
#include "battle/fighters/cc.h"
#include "battle/fighters/damage_info.h"
#include "battle/roster/extra_data.h"
#include "engine/math/color.h"
#include "engine/objects/component.h"
#include "field/effects/ef.h"
#include "field/records/team.h"
#include "rules/units/unit_types.h"

enum class StatType : int32_t;

class UnitDragger;

class BattleEntity : public Component
{
public:
    enum class State
    {
        None,
        Summoned, // just placed, plays its entry
        Idle,
        Move,
        Atk, // an enemy is in range
        Dead,
        Move_Force // recalled to the hero
    };

    // ---- Life
    virtual void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra);
    virtual void BeginLife() {} // as SetUnit begins, when its type and side are known
    virtual void MyDestroy();   // on the hit that kills
    virtual void Dead();
    virtual void Revive() {}
    virtual bool IsDead() const;
    virtual bool IsNeedToRevive() const { return IsDead(); }
    virtual void SetLv(int newLv) { lv = newLv; }
    virtual bool IsMaxLv() const { return false; }

    // ---- Hits: the attacker builds one, sends it, the target turns it into damage
    virtual SetDamageInfo GetAttInfo(BattleEntity* target);
    virtual GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info);
    GetDamageInfo HitWith(BattleEntity& enemy, float percent); // with this share of its attack
    virtual GetDamageInfo GetDamage(SetDamageInfo info);
    virtual void DamageChanged(SetDamageInfo& info);
    virtual bool IsCri();
    virtual bool IsAiming() const { return true; }      // false: its blows reach everybody around it
    virtual float GetAvoid() const { return 0; }        // percent
    virtual bool IsInevitable() const { return false; } // nothing hits it for now
    virtual bool IsNotTargetAble() const { return IsDead(); }
    virtual bool IsHelpless() const { return IsNotTargetAble(); } // a side with only helpless fighters left has lost
    virtual bool IsNotAttackableBySort(UnitSort) const { return false; }
    virtual float GetPriority() const { return 0; } // targeting prefers the highest
    virtual Vec2 GetTargetPos() const { return GetPos(); }
    virtual Collider* GetCollider2D() const { return nullptr; }
    virtual void HealRatio(float ratio); // of the full hit points, 0 to 1
    virtual void HealAmount(float heal);

    // ---- Crowd control
    virtual bool AddCC(const CC& cc);                     // false when the fighter is immune or evades
    virtual bool RemoveCC(CrowdControl type, int source); // false when there was none
    void InitCC() { records.clear(); }
    void EndHarm(); // removes what weakens it
    void UpdateCC();
    bool IsCC(CrowdControl type) const;
    bool IsCC(CrowdControl type, CrowdControl source) const { return GetCC(type, static_cast<int>(source)) != nullptr; }
    const CC* GetCC(CrowdControl type, int source) const;
    // Aspd: the product of 1 + value / 100, 1 without any; other kinds: the sum of the values.
    float GetCCValue(CrowdControl type) const;
    int GetCCCnt() const { return static_cast<int>(records.size()); }
    BattleEntity* GetTaunter() const; // whom it has to attack

    // ---- Numbers now, crowd control included
    virtual BattleData& GetBattleData() { return battleData; }
    const BattleData& GetBattleData() const { return const_cast<BattleEntity*>(this)->GetBattleData(); }
    float GetHp() const { return GetBattleData().hp; }
    virtual float GetFullHp() const { return GetBattleData().fullHp; }
    float GetHpRatio() const; // 1 without hit points
    virtual float GetAtt(int idx = 0) const;
    virtual float GetMoveSpeed() const;
    virtual float GetAspd(int idx = 0) const;
    virtual float GetCri() const;
    virtual float GetCriDmg() const { return GetBattleData().criDmg; }
    virtual float GetRange(int = 0) const { return GetBattleData().range; }

    virtual void SetHp(float hp);
    virtual void SetFullHp(float fullHp) { GetBattleData().fullHp = fullHp; }
    virtual void SetAtt(float att) { GetBattleData().att = att; }
    virtual void SetMoveSpeed(float speed) { GetBattleData().moveSpeed = speed; }
    virtual void SetAspd(float aspd) { GetBattleData().aspd = aspd; }
    virtual void SetRange(float range) { GetBattleData().range = range; }
    virtual void SetCoolTime(float seconds) { GetBattleData().coolTime = seconds; }
    virtual void ReduceCoolTime(float percent);
    virtual void ResetCoolTime(int idx = 0);
    virtual void SetCri(float cri) { GetBattleData().cri = cri; }
    virtual void SetCriDmg(float criDmg) { GetBattleData().criDmg = criDmg; }

    // ---- What the side's stats add: percent, plain amounts, factors
    virtual void SetStats() {} // works the numbers out anew
    virtual float GetHpPerUp() const;
    virtual float GetHpUp() const { return 0; }
    virtual float GetHpMultiply() const;
    virtual float GetAttPerUp() const;
    virtual float GetAttUp() const { return 0; }
    virtual float GetAttMultiply() const;
    virtual float GetMoveSpeedUp() const;
    virtual float GetMoveSpeedMultiply() const { return 1; }
    virtual float GetAspdUp() const;
    virtual float GetAspdMultiply() const { return 1; }
    virtual float GetRangeUp() const;
    virtual float GetCriUp() const;
    virtual float GetCriDmgUp() const;

    // ---- What others do to it
    virtual void StateChanged(State newState) { _state = newState; }
    virtual void AspdChanged() {}
    virtual void RangeChanged() {}
    virtual void ColorChanged() {}
    virtual void SetHpBarPoisoned(bool) {}
    virtual void ShowRange(bool) {}
    virtual void EnableCollider(bool) {}
    virtual void Teleport(Vec2) {}
    virtual bool IsLock() const; // stunned, being dragged, or no battle runs
    virtual EffectBase* ShowEf(Ef_Type type);
    void HideEf(Ef_Type type) { ef.HideEf(type); }
    bool IsEf(Ef_Type type) const { return ef.IsEf(type); }
    bool ShouldHideEf(Ef_Type type) const;

    Vec2 GetPos() const { return object->Position(); }
    virtual void SetPos(Vec2 position) { object->SetPosition(position); }
    void SetActivate(bool active) { object->SetActive(active); }
    bool IsActive() const { return object->ActiveSelf(); }

    State GetState() const { return _state; }
    Team GetTeam() const { return team; }
    Team EnemyTeam() const;
    int GetId() const { return extraData.id; }
    UnitSort GetSort() const; // hero, mercenary, monster …
    const ExtraData& GetExtraData() const { return extraData; }
    void DropNothing() { extraData.drop = false; }
    UnitDragger* GetUnitDragger() const { return unitDragger; }
    void SetUnitDragger();

    void OnFrame() override;
    virtual void Update() {}   // every frame
    virtual void PassTime() {} // after Update, while a battle runs: whatever counts time, even when stunned

    UnitType unitType{};
    Team team = Team::A;
    int lv = 0;
    int life = 0;   // goes up at each death, also of pooled objects
    Color color;    // tint; ColorChanged applies it
    Ef ef{*object}; // effects shown on it

protected:
    // Stats of its side that are for its type or for everybody; `index` says which of a stat's values.
    float OwnStat(StatType type, int index = 0) const;
    float OwnStatProduct(StatType type) const;
    float TeamStat(StatType type, int index = 0) const;
    bool HasStat(StatType type) const;     // for its type exactly
    bool HasTeamStat(StatType type) const; // for anybody of its side
    // Sets a stat that it gives to its side, in place of what it gave before.
    void GiveStat(StatType type, std::vector<float> values) const;

    void ShowText(std::string_view key); // a short text over the fighter …
    void Say(const std::string& text);   // … and any other text
    void Tint(Color newColor);

    BattleData battleData;
    ExtraData extraData;
    Ref<UnitDragger> unitDragger;
    State _state = State::None;

private:
    void Heal(float heal);
    void LeaveCC(BattleEntity& enemy);
    float GetReduction(const BattleEntity* attacker) const;
    void MeetAnew();

    std::vector<CC> records;  // oldest first
    float aggregatedTime = 0; // has passed, but isn't taken off `records` yet
    bool isPassedOver = false;
};

// A fighter in one certain life: empty when it has died since, even if the pooled object fights again.
class FighterRef
{
public:
    FighterRef() = default;
    FighterRef(BattleEntity* newFighter) : fighter(newFighter), life(newFighter ? newFighter->life : 0) {}

    BattleEntity* Get() const { return fighter && fighter->life == life ? fighter.Get() : nullptr; }
    operator BattleEntity*() const { return Get(); }
    BattleEntity* operator->() const { return Get(); }
    bool IsGone() const { return fighter.Id() != 0 && !Get(); } // there was one, but that life is over

private:
    Ref<BattleEntity> fighter;
    int life = 0;
};
