#pragma once

#include "engine/math/vec2.h"

// What the player can press, tap and drag on the field.
class IDrag
{
public:
    virtual ~IDrag() = default;

    virtual void OnPointerDown() = 0;
    virtual void OnPointerUp() = 0;
    virtual void OnPointerExit() = 0;
    virtual void OnDrag(Vec2 position) = 0;
    virtual void OnBeginDrag() = 0;
    virtual void OnEndDrag() = 0;
    virtual bool IsDragAble() = 0;
    virtual void OnClick() = 0;
    virtual void OnNowButtonDown() = 0;
    virtual Vec2 GetDragPos() = 0;
};
