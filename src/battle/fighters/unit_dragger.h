// UnitDragger: moves a fighter, with all members of its card, after a finger and settles them where it drops them: on
// the grid, or back in the tray. It is a part of the fighter; its collider is what the fighter covers of the grid.
//
// One finger holds one group at a time. Each member's dragger moves the whole group, and the first one to see the
// release settles it for all. A member that leaves the field is let go; the last one to leave ends the drag.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "engine/input/input.h"

class TowerPreview;

class UnitDragger final : public Component
{
public:
    static void Describe(TypeBuilder<UnitDragger>& type);

    // Does nothing while another group is held, or for fighters that are in the tray.
    static void BeginDrag(BattleEntity& fighter, int newFinger = Pointer::Finger());
    static bool IsAnyHeld() { return !GetUnits().empty(); }
    static void Drop();    // drops whoever is held, as if the finger had let go
    static bool ShowHow(); // a hand drags the first card onto a free tile; false without a card
    void EndDrag();
    bool IsAbleToBuild() const;

    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    bool isDragging = false;

private:
    struct Member
    {
        FighterRef fighter;
        Vec2 offset; // from the middle of the group

        BattleEntity* Held() const; // none when it has left the field since
    };

    static std::vector<BattleEntity*> GetUnits(); // those who are still held
    static void MoveTo(Vec2 point);
    static Vec2 GetMiddle(); // of the group, where it is now
    static bool FitsAsOne();
    void Hold(bool hold); // takes up one fighter, or lets it go

    static inline int finger = 0;
    static inline std::vector<Member> units;
    static inline Vec2 vOrigin; // where the group was taken up

    Ref<TowerPreview> towerPreview;
};
