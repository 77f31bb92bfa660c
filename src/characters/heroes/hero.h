// Hero: the fighter that the player leads. It strikes through its main weapon, gains levels within the battle and comes
// back after a death as the same object, set up anew.
//
// The pad moves it while it is held. Otherwise it plays by itself, unless the player has switched that off: it breaks
// barrels first (AutoBarrel), then goes for enemies. On a path or the way to a door it doesn't search.
//
// Its kinds override the operations of the first block and say only in what they differ.
#pragma once

#include "battle/fighters/crowd_control.h"
#include "battle/fighters/walker.h"
#include "characters/heroes/auto_barrel.h"
#include "characters/heroes/hero_powers.h"
#include "characters/heroes/hero_skill.h"
#include "engine/time/timer.h"
#include "field/records/buff_icons.h"
#include "rules/items/item_types.h"

class Ef_Collider2D;
class Ef_SkillBar;
class Label;
class MainWeapon;
enum class OptionType;

class Hero : public Walker
{
public:
    static void Describe(TypeBuilder<Hero>& type);

    static Hero* Get(Team side = kPlayer);                  // if it has one; the player's also while he lies dead
    static HeroSkill* GetSkill();                           // of the player's hero; none without one
    static Ref<Object> Mount(ItemType type, Object* place); // an item's model in somebody's hand; none for no item

    // ---- What kinds override most
    virtual void AttackEnemy();
    virtual float GetDoubleAttPer() const; // percent
    virtual void UpdateHero();             // every frame, unless locked
    virtual void UpdateMove();
    virtual void EquipItem(ItemType weaponType, ItemType subType, ItemType etcType);
    virtual void PlayAnimation(const std::string& state);
    virtual bool IsPadNotMoveAble() const;
    virtual void HasFallen(BattleEntity& /*fighter*/) {} // a fighter of either side has died in a fight
    virtual void Cheat() {}                              // for developers: gives some of what the hero has to collect

    // ---- Walking
    bool GoOnErrand();   // goes where the map needs him; true while nothing else may lead him
    bool IsAuto() const; // may look for something to do by itself now
    void CalculatePath(Vec2 point);
    void Auto_Goto_Open(Vec2 point); // walks to an open door, until the room has changed

    // ---- Blows that its stats add to an attack
    void Meteor();
    void JellyPunch();
    void PierceGiantArrow();
    void StaticField(float chainPer, std::function<void(BattleEntity*)> onHit);

    // ---- For shots and areas that strike in his name
    // Damage of this percentage of his attack, without the stuns and slows that his own hits may add.
    GetDamageInfo Strike(BattleEntity& enemy, float percent);
    // Wraps `call` for shots and areas: it gets each enemy that they report, as long as this life of the hero lasts.
    using OnFighter = std::function<void(BattleEntity&)>;
    std::function<void(BattleEntity*)> OnEnemy(OnFighter call);
    std::function<void(Collider&)> OnEnemyCollider(OnFighter call);
    // Gives each fighter in the area what `gift` returns for it, until the fighter leaves or the hero falls.
    void SpreadAura(Ef_Collider2D& area, std::function<std::optional<CC>(const BattleEntity&)> gift);

    // ---- Looks
    void ShowEfSkillBar(bool show);
    void SetSkillBarValue(float value);                                             // 0 to 1
    void ShowBuff(BuffIconType icon, std::variant<float, std::string> shown) const; // seconds or a text, for the player
    void EnlargeEatCollider(bool enlarge);
    float GetEatColliderSize() const;
    void EquipPreview(ItemType weaponType, ItemType subType, ItemType etcType); // what its still figure holds
    void AnimationAttackEnd();

    // ---- Walker
    void SetState(State newState) override;
    void FindEnemy() override;
    float GetDirectionChangeInterval() const override { return 0.1f; }
    std::vector<BattleEntity*> GetValidRangeUnits() override;
    void SetPreview() override;
    void OnBeginDrag() override;
    void OnClick() override;
    Vec2 GetDragPos() override { return {}; }

    // ---- BattleEntity
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override;
    void MyDestroy() override;
    void Dead() override;
    void SetLv(int newLv) override;
    SetDamageInfo GetAttInfo(BattleEntity* enemy) override;
    bool IsAiming() const override;
    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override;
    GetDamageInfo GetDamage(SetDamageInfo info) override;
    bool IsHelpless() const override { return false; } // he fights on also while nobody can strike him
    void SetStats() override;
    void SetHp(float hp) override;
    float GetHpPerUp() const override;
    float GetHpMultiply() const override;
    float GetAttPerUp() const override;
    float GetAttMultiply() const override;
    float GetMoveSpeedUp() const override;
    float GetAspdUp() const override;
    float GetAspdMultiply() const override;
    float GetRangeUp() const override;
    float GetCriUp() const override;
    float GetCriDmgUp() const override;
    float GetAvoid() const override;
    void AspdChanged() override;
    void RangeChanged() override;
    void Teleport(Vec2 position) override;

    void OnCreated() override;
    void Update() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

    Vec2 vDir; // where the pad points

protected:
    Ref<MainWeapon> mainWeapon;
    Ref<Object> subWeapon, etc;

    // Of the template
    Ref<Object> trWeapon, trSub, trEtc; // where it holds things
    Ref<Ef_SkillBar> efSkillBar;
    Ref<Object> trDirection; // the arrow of the pad
    Ref<Label> tLv;
    Ref<Collider> findMapObjCollider; // drops that it touches fly to the hero
    Ref<Collider> wallCollider;       // solid; off on paths, which keep clear of walls by themselves

private:
    friend class AutoBarrel;

    void EnemyCame() override;
    float TeamFactors(std::initializer_list<StatType> stats) const;

    // ---- hero_movement.cpp
    void PadBeginDrag();
    void PadDrag(Vec2 way);
    void PadEndDrag();
    void KelmirRoomChanged();
    void StayHere(); // ends the walk to a door
    void EndAutoGoto();
    void WalkTo(Vec2 point, State walking);
    Vec2 GetNavMeshOrigin() const;
    Vec2 GetAutoMoveDeltaWithoutWallPierce(Vec2 delta) const;

    void StatChanged(StatType type, Team side);
    void UnitReturned(BattleEntity* fighter);
    void ExpChanged(int level);
    void OptionChanged(OptionType option, std::variant<bool, float> value);
    void TakeAurasBack();

    struct Given // by an aura
    {
        uint64_t area;
        FighterRef fighter;
        CrowdControl type;
        int source;
    };

    std::optional<HeroSkill> heroSkill;
    AutoBarrel autoBarrel{*this};
    HeroPowers powers{*this};
    std::vector<Given> given;
    Ref<Object> deathCam;

    Periodic rests;              // heals him again and again while he stands idle
    bool isHeroSelfMove = false; // the player steers alone
    bool _isMovingByPad = false;
    bool _isBarrelIn = false; // stands beside a barrel
    Timer _footStep;
    Timer _autoGoto, _autoColliderToggle;
    uint64_t autoGotoFrame = 0; // the frame in which it set out for the door
};
