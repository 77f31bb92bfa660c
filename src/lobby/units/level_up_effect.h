// LevelUpEffect: the moment in which a unit or hero has grown: its new level, and what that gave
// (templates/lobby/LevelUpEffect.xml). It hides itself.
#pragma once

#include "engine/text/label.h"
#include "rules/units/unit_types.h"

class LevelUpEffect final : public Component
{
public:
    static void Describe(TypeBuilder<LevelUpEffect>& type);

    void Show(UnitType type, int before, int now); // levels

private:
    Ref<Label> tLv, tHp, tAtt;
};
