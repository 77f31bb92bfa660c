// BattleMeter: how a battle feels, in numbers. Whoever measures battles adds it to their scene.
//
// It counts from the second wave on, and in runs only while the doors are closed.
#pragma once

#include "battle/session/game_manager.h"

class BattleMeter final : public Component
{
public:
    static inline SceneInstance<BattleMeter> instance;

    float GetMonsters() const;                     // alive on average
    float GetCalm() const;                         // share of the time with three or fewer
    float GetLowestHp() const { return lowestHp; } // ratio of the hero's, while he lived

    EndResult GetEnd() const { return end; }

    void OnCreated() override;
    void OnFrame() override;

private:
    void GameStateChanged(EndResult result) { end = result; }

    EndResult end{};
    double seconds = 0, calm = 0, monsters = 0; // the last one times their seconds
    float lowestHp = 1;
};
