// BattleMeter: how a battle feels, in numbers. Whoever measures battles adds it to their scene.
#pragma once

#include "battle/game/game_manager.h"

struct BattleFeel
{
    EndResult end{};
    int levels = 0;     // that the hero has gained
    float lowestHp = 1; // the hero's lowest ratio while he lived

    // From the second wave on, and in runs only while the doors are closed.
    float monsters = 0; // alive on average
    float calm = 0;     // share of the time with three or fewer
};

class BattleMeter final : public Component
{
public:
    static inline SceneInstance<BattleMeter> instance;

    BattleFeel Get() const; // so far

    void OnCreated() override;
    void OnFrame() override;

private:
    void GameStateChanged(EndResult result) { end = result; }

    EndResult end{};
    double seconds = 0, calm = 0, monsters = 0; // `monsters`: the seconds of each one, added up
    float lowestHp = 1;
};
