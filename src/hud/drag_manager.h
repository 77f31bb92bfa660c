// DragManager: turns what the first finger does on the field into gestures of the fighter below it: a press, a tap, a
// drag. Fighters are found by their touch colliders on the layer "Dragging".
#pragma once

#include "battle/fighters/battle_entity.h"

class IDrag;

class DragManager final : public Component
{
public:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    static IDrag* RayCast(Vec2 point);
    IDrag* GetPressed() const;
    void Press(Vec2 screen);
    void Release(Vec2 screen);
    void Hold(Vec2 screen);
    void End(void (IDrag::*gesture)());
    void ShowPopup();

    Ref<Component> iDrag; // the fighter that was pressed
    Vec2 vStart;          // where, on the screen …
    float held = 0;       // … and for how long, summed from frame times: a replayed tap stays a tap
    bool isDragging = false;
};
