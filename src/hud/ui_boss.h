// UiBoss: the hit points of the bosses on the field, and the time in which they have to fall. It is the clock itself:
// at 0 it ends the battle. Each boss that comes starts the time anew.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "engine/widgets/image.h"

class UiBoss final : public Component
{
public:
    static void Describe(TypeBuilder<UiBoss>& type);

    void OnCreated() override;
    void OnFrame() override;

private:
    void UnitCreated(BattleEntity* boss);
    void UnitReturned(BattleEntity* fighter);
    void ShowHp();
    void CountDown();

    std::vector<Ref<BattleEntity>> l_boss;
    float fullTime = 0; // seconds left
    float _shownHp = -1, _shownFullHp = -1;
    int _shownTimerSec = -1;
    Color timerColor;
    Tween loss;

    Ref<Object> oImage, oTimer;
    Ref<Label> tHp, tTimer;
    Ref<Image> bar, bar_White; // the white one marks the last loss
};
