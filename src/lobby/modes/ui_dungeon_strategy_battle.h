// UiDungeon_Strategy_Battle: the ways into the arena, to fight or to place the own line-up.
#pragma once

#include "engine/text/label.h"

class UiDungeon_Strategy_Battle final : public Component
{
public:
    static void Describe(TypeBuilder<UiDungeon_Strategy_Battle>& type);

    void OnEnabled() override;

    void OnClick_ToArena() { Enter(1); }
    void OnClick_ToSave() { Enter(0); }
    void OnClick_ToRank();

private:
    static bool CheckIsBanned(); // the hero of the present preset; says so and offers another
    static void Enter(int level);

    Ref<Object> oLock; // it opens with the strategy mode, above it
    Ref<Label> tLock;
};
