// UiDungeon_Strategy_Battle: buttons that lead into the arena, to fight or to place the player's own line-up.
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
    static bool CheckIsBanned(); // the current preset's hero; tells the player, and offers another
    static void Enter(int level);

    Ref<Object> oLock; // the arena opens together with the strategy mode
    Ref<Label> tLock;
};
