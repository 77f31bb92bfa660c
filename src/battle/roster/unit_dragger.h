#pragma once

#include "engine/objects/component.h"

class BattleEntity;

// Moves a fighter, with all members of its card, after the pointer.
class UnitDragger : public Component
{
public:
    virtual void BeginDrag(BattleEntity& fighter) = 0;

    bool isDragging = false;
};
