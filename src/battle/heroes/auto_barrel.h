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
    void OnBlocked(); // the hero's step came to nothing
    void ClearTarget();
    void Reset();     // the hero begins a new life
    void StartGoto(); // the hero sets out for a door and may break what stands beside the way
    bool IsBusy() const { return barrel; }

private:
    struct Ignored
    {
        int life = 0;     // of the barrel; the object may be another one meanwhile
        double until = 0; // game time
        int strikes = 0;  // times it was skipped
    };

    bool IsAllowed() const;
    bool IsTargetValid() const;
    bool IsInRange(const OakBarrel* asked) const;
    bool IsIgnored(OakBarrel& asked);
    bool IsCandidate(OakBarrel& asked);
    void DropLostTarget();
    void Search();
    OakBarrel* FindInRange();
    void TakeNearest(float maxDistance);
    void SetTarget(OakBarrel& chosen, const NavPath& way);
    void Wait();
    bool Approach();
    bool IsStuck();
    void Skip();
    void IgnoreUnreachable(OakBarrel& asked);

    Hero& hero;
    Ref<OakBarrel> barrel;
    int life = 0;                        // the barrel's, when it was chosen
    std::map<uint64_t, Ignored> ignored; // by the barrel's id
    float searchTimer = 0;
    float stuckTimer = 0;
    float waitTimer = 0;
    int attempt = 0;          // approaches to this barrel
    bool retriggered = false; // it was made to look again for the hero
    bool blocked = false;     // the hero didn't get away from `pathStart`
    Vec2 pathStart, progressPosition;
    double holdUntil = 0;    // no search before
    double gotoDeadline = 0; // end of the leave on the way to a door
};
