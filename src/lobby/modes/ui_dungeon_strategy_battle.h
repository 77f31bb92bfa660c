// UiDungeon_Strategy_Battle: the ways into the arena, to fight or to place the own line-up.
#pragma once

#include "engine/objects/component.h"

class UiDungeon_Strategy_Battle final : public Component
{
public:
    static void Describe(TypeBuilder<UiDungeon_Strategy_Battle>& type);

    void OnCreated() override;

    void OnClick_ToArena();
    void OnClick_ToSave();
    void OnClick_ToRank();

private:
    static bool CheckIsBanned(); // the hero of the present preset; says so and offers another
    static void Enter(int level);
};
