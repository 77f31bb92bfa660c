// TimedField: a field on which the player has four minutes to score. Time that runs out wins the battle; how much it
// was worth is the record. The first visit begins with the mode's rules in pictures.
#pragma once

#include "battle/fighters/periodic.h"
#include "battle/maps/map.h"
#include "rules/maps/battle_pay.h"

class TimedField : public Map
{
public:
    Vec2 GetSummonPosition() override { return RandomOnEdge(); }

    void OnFirstFrame() override;
    void OnFrame() override;

protected:
    explicit TimedField(const char* newSeenKey) : seenKey(newSeenKey) {}
    bool IsRunning() const { return !_isGameEnd(); }

private:
    virtual void Open() = 0; // places what is there from the beginning
    virtual void SecondPassed() = 0;
    void ShowRules();
    void ShowTime();

    const char* seenKey; // saved once the player has seen the rules
    float duration = BattlePay::kTimedField;
    int shownSeconds = -1;
    Periodic second{1};
};
