// Press: one touch from its beginning to its end, and which parts of the UI hear of it. An object that one finger
// presses or drags hears of no other finger meanwhile. One that only sweeps over it holds nothing.
#pragma once

#include "engine/input/pointer_events.h"
#include "engine/objects/component.h"

#include <vector>

class Press
{
public:
    Press(int newFinger, int newButton, bool isFirst);
    ~Press();
    Press(const Press&) = delete;
    Press& operator=(const Press&) = delete;

    void Begin(Vec2 position);
    void MoveTo(Vec2 position);
    void Release(Vec2 position);
    void EndDrag();
    void EndLostDrag(); // when the dragged area has been hidden, disabled or destroyed

    Vec2 Place() const { return event.position; }

    const int finger, button;
    const bool first; // the one that is the Pointer
    bool ended = false;

private:
    using Parts = std::vector<Ref<Component>>; // those of one object that handle a kind of event

    void Move(Vec2 position);
    void BeginDrag();
    void Leave();
    bool Holds(const Object& object) const;
    bool IsHeldByOthers(const Object& object) const;

    PointerEvent event;
    std::vector<Ref<Object>> path; // from what was hit upwards, as it was when the press began
    double time = 0;               // when that was
    Parts pressed, clicked, dragged;
    bool left = false;    // the exit has been sent
    bool strayed = false; // too far for a click, or it steers on
    bool isHeard = false; // by what it pressed
    bool silent = false;  // no further events
};

// The nearest object on a path that has components for a kind of event gets it.
void SendWheel(Vec2 position, Vec2 notches);
