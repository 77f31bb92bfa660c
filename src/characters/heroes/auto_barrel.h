// AutoBarrel: the part of the hero's automatic play that breaks barrels. It chooses one, walks to a place beside it and
// waits there until it breaks. What can't be reached, or doesn't break, is left alone for a while, longer each time.
#pragma once

#include "battle/objects/oak_barrel.h"
#include "engine/navigation/navigation.h"

#include <map>

class Hero;

class AutoBarrel
{
public:
    explicit AutoBarrel(Hero& newHero) : hero(newHero) {}

    bool Update();    // every frame; true while it leads the hero
    void OnBlocked(); // the hero wanted to step and couldn't
    void ClearTarget();
    void Reset();     // a new life begins
    void StartGoto(); // he sets out to a door, and may still break barrels near his way for a while
    void EndGoto() { isGoing = false; }
    bool IsBusy() const { return barrel || Time::SceneTime() < holdUntil; }

private:
    // A barrel that is left alone.
    struct Ignored
    {
        int life;        // another one means another barrel in the same object
        double until;    // game time
        int strikes = 0; // times it was skipped
    };

    bool IsAllowed() const;
    bool IsInRange(const OakBarrel* asked) const;
    bool IsCandidate(const OakBarrel& asked);
    void ForgetLost();
    void ChooseTarget();
    OakBarrel* FindInRange();
    void TakeNearest(float maxDistance);
    void SetTarget(OakBarrel& chosen, const NavPath& way);
    void Wait();
    bool Approach();
    bool IsStuck();
    void Skip();
    int StrikesOf(const OakBarrel& asked) const;
    void Rest();

    Hero& hero;
    Ref<OakBarrel> barrel;
    int life = 0;                        // the barrel's, when it was chosen
    std::map<uint64_t, Ignored> ignored; // by the barrel's id
    float searchTimer = 0;
    float stuckTimer = 0;
    float waitTimer = 0;
    int attempt = 0;          // how often the way to this barrel has failed
    bool retriggered = false; // it was made to look again for the hero
    bool blocked = false;     // the hero didn't get away from `pathStart`
    Vec2 pathStart, progressPosition;
    double holdUntil = 0; // no search before this time
    bool isGoing = false; // to a door
    double gotoDeadline = 0;
};
