// UnitDragger: moves a fighter, with all members of its card, after a finger and settles where they are dropped: on
// the grid, or back in the tray. It is a part of the fighter, and its collider is what the fighter covers of the grid.
//
// Every member's dragger knows the whole group and moves it; the first one to see the release settles it for all.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "engine/input/input.h"

class TowerPreview;

class UnitDragger final : public Component
{
public:
    static void Describe(TypeBuilder<UnitDragger>& type);

    void BeginDrag(BattleEntity& fighter, int newFinger = Pointer::Finger());
    static bool IsAnyHeld(); // one group at a time
    static void Drop();      // whoever is held, as if the finger had let go
    void EndDrag();
    bool IsAbleToBuild() const;

    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    bool isDragging = false;

private:
    struct Member
    {
        FighterRef fighter; // gone when its card was merged away meanwhile
        Vec2 offset;        // from the middle of the group
    };

    std::vector<BattleEntity*> GetUnits() const;
    void MoveTo(Vec2 point);
    Vec2 GetMiddle() const; // of the group, where it is now
    bool FitsAsOne() const;
    void Hold(bool hold); // one fighter: taken up or let go

    static inline Ref<UnitDragger> lastHeld;

    FighterRef unit;
    int finger = 0;
    std::vector<Member> units;
    Vec2 vOrigin; // where the group was taken up
    Ref<TowerPreview> towerPreview;
};
