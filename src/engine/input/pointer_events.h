// What happens to the UI under the pointer. The top-most element with hits decides; from its object upwards, the
// nearest object that handles a kind of event gets it, on all of its enabled components that do. So a press may go to a
// button in a list and the drag that follows to the list.
#pragma once

#include "engine/math/vec2.h"

struct PointerEvent
{
    Vec2 position; // as world positions of UI objects
    Vec2 pressPosition;
    Vec2 moved;     // since the last event of this press
    Vec2 wheel;     // notches; y is positive away from the user, which means up
    int finger = 0; // which one, or 0 for the mouse
    int button = 0;
    bool dragged = false; // has been further away from where it was pressed than a tap rolls
};

class PressHandler
{
public:
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}
    // The pressed pointer left the object, or a drag that began took the press over; no longer held.
    virtual void OnPointerExit(const PointerEvent&) {}

protected:
    ~PressHandler() = default;
};

class ClickHandler
{
public:
    // Pressed and released here, after OnPointerUp; not when the press became a drag of another object, nor when the
    // finger has been far away: it was steering, or thought better of it.
    virtual void OnPointerClick(const PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

class DragHandler
{
public:
    // Pressed, it or something in it; a drag may follow. True when it was moving away under the finger: stopping it is
    // all that the press does then.
    virtual bool OnDragPossible(const PointerEvent&) { return false; }
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    // Always comes after OnBeginDrag, also when the object has been hidden.
    virtual void OnEndDrag(const PointerEvent&) {}

    // Leaves a drag in a direction to an object further up that wants it, if there is one.
    virtual bool WantsDrag(Vec2 /*direction*/) const { return true; }

protected:
    ~DragHandler() = default;
};

class WheelHandler
{
public:
    virtual void OnWheel(const PointerEvent& event) = 0;

    // Leaves the wheel to an object further up that wants it, if there is one.
    virtual bool WantsWheel(Vec2 /*notches*/) const { return true; }

protected:
    ~WheelHandler() = default;
};
