// LevelUpEffect: the moment in which a unit or hero has grown: its new level, and what that gave
// (templates/lobby/LevelUpEffect.xml). It hides itself.
#pragma once

#include "engine/text/label.h"

class LevelUpEffect final : public Component
{
public:
    struct Numbers
    {
        int lv;
        float hp, att;
    };

    static void Describe(TypeBuilder<LevelUpEffect>& type);

    void Show(const Numbers& before, const Numbers& now);

private:
    Ref<Label> tLv, tHp, tAtt;
};
