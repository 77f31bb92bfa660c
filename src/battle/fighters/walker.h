// Walker: a fighter on its own feet, the base of heroes and units. It knows which enemies stand in its range circle,
// goes for one of them along a path, and is what the player presses and drags.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "battle/roster/i_drag.h"
#include "core/platform/constant.h"
#include "engine/navigation/navigation.h"

class Animator;
class Body;
class Figure;
class HpBar;
class UnitRange;

class Walker : public BattleEntity, public IDrag
{
public:
    static void Describe(TypeBuilder<Walker>& type);

    virtual void SetState(State newState) = 0;
    virtual std::string GetMoveAnimation() const { return "Move"; }
    virtual void SetPreview(); // a still figure for a popup, the guild hall or a recording
    void Look(Vec2 direction);
    void ResetPath();
    float Value(int number) const; // Value_1 to Value_7 of its row in the unit chart, whose meaning depends on the kind

    // ---- Whom it goes for
    virtual void FindMonster(); // looks anew from time to time, and at once when its target is gone
    virtual void FindEnemy() = 0;
    virtual BattleEntity* FindNearest(); // the best enemy in range, else on the whole field
    virtual float GetDirectionChangeInterval() const = 0;

    // ---- The range circle
    virtual void OnTriggerEnter2DWithUnit(Collider& other);
    virtual void OnTriggerExit2DWithUnit(Collider& other);
    virtual std::vector<BattleEntity*> GetValidRangeUnits() = 0; // whom it can strike there, as they came

    // ---- IDrag
    void OnPointerDown() override { ShowRange(true); }
    void OnPointerUp() override { ShowRange(false); }
    void OnPointerExit() override { ShowRange(false); }
    void OnDrag(Vec2) override {}
    void OnEndDrag() override { ShowRange(false); }
    void OnNowButtonDown() override {}
    Vec2 GetDragPos() override { return GetPos(); }
    bool IsDragAble() override { return true; }

    // ---- BattleEntity
    bool IsInevitable() const override { return _inevitableTimer > 0; }
    Collider* GetCollider2D() const override { return circleCollider2D; }
    void SetHp(float hp) override;
    void SetHpBarPoisoned(bool poisoned) override;
    void ColorChanged() override;
    void ShowRange(bool show) override;
    void Teleport(Vec2 position) override;

    void OnCreated() override;
    void PassTime() override { _inevitableTimer -= Time::Delta(); }

    std::vector<FighterRef> rangeUnits; // enemies in the range circle, as they came
    FighterRef target;                  // whom it walks to
    Dir dir = Dir::Up;                  // Left or Right once it has looked anywhere
    Vec2 vLookDir;

protected:
    virtual void EnemyCame() = 0;                      // into the range circle
    static Vec2 GroundOf(const BattleEntity& fighter); // where paths from and to it run
    // The way to the next corner of its path. A corner within one step at this speed counts as reached.
    Vec2 FollowPath(float speed);

    // Of the template
    Ref<Body> rg;
    Ref<Collider> circleCollider2D; // the body: what others meet and hit
    Ref<Animator> animator;
    Ref<HpBar> hpBar;
    Ref<UnitRange> unitRange;
    Ref<Figure> spr;

    NavPath path;
    size_t cornerIndex = 0;
    float directionChangeInterval = 0; // until it looks for an enemy again
    float _inevitableTimer = 0;        // nothing hurts the fighter while it runs
};
