// Kelmir_Event: a game on the field of an event's room, played by walking the hero. Map_Kelmir_Event shows it, starts
// it and lays the curse of a loss.
#pragma once

#include "engine/objects/component.h"

#include <functional>

class Kelmir_Event : public Component
{
public:
    virtual void Show() { object->SetActive(true); }
    virtual void Start() = 0;                        // the player has read what it is about
    virtual bool IsJudging() const { return false; } // the choice that the player has just made
    virtual float GetCurse(bool won) const { return won ? 0 : 2; }
    void Hide()
    {
        object->SetActive(false);
        errand = {};
    }

    std::function<void()> onReady; // now the hero may choose
    std::function<void(bool won)> onEnd;

    static bool IsAuto();                  // the player lets the run play by itself
    std::optional<Vec2> GetErrand() const; // where the hero then goes
    void StayHere();                       // where the player has led him: he makes the next choice himself
    void NextChoice() { isLed = false; }   // begins now, though it may open only later

protected:
    void WalkTo(Vec2 place); // in automatic play, unless the player has led him since the choice began

private:
    std::optional<Vec2> errand;
    bool isLed = false;
};
