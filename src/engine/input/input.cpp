/*
 * Gathers input events as they arrive and turns them into state once a frame. Process first clears
 * what lasts for one frame only, then takes the events in order: pointer events go to the Press of
 * their finger, keys to the focused component or, without one, into the key bits. The first press
 * that is held also steers the pointer. The queries further down only read what this has left
 * behind.
 */
#include "engine/input/input.h"

#include "engine/input/focus.h"
#include "engine/input/input_log.h"
#include "engine/input/press.h"
#include "engine/input/window_input.h"
#include "engine/lists.h"
#include "engine/time/clocks.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/text_input.h"

#include <algorithm>
#include <bitset>
#include <list>
#include <vector>

namespace {

using Kind = InputEvent::Kind;

std::vector<InputEvent> waiting;

// A list, since a Press can be neither copied nor moved and press.cpp keeps its address.
std::list<Press> presses; // one for each finger; those that ended in this frame included
Vec2 pointer, pressPosition;
bool wentDown = false;

// Key is a uint8_t, so each of its values has a bit here.
std::bitset<256> keysHeld, keysPressed;
bool composing = false;

Ref<Component> focused;

KeyboardUser* Focused()
{
    // A cross-cast between two bases of one object; null when nothing is focused.
    return focused ? dynamic_cast<KeyboardUser*>(focused.Get()) : nullptr;
}

// ---- Pointer

template <class Matches>
Press* FindPress(const Matches& matches)
{
    return FindIf(presses, matches);
}

Press* HeldBy(int finger)
{
    // Ended presses stay listed until the next Process, and the same finger may come down again
    // before that.
    return FindPress([finger](const Press& press) { return press.finger == finger && !press.ended; });
}

Press* FirstHeld()
{
    return FindPress([](const Press& press) { return press.first && !press.ended; });
}

void PressDown(const InputEvent& event)
{
    if (HeldBy(event.finger)) // another button of the mouse
        return;
    // Asked before the new press is added. So no two presses that are held are both the first.
    const bool first = !FirstHeld();
    if (first) {
        pointer = pressPosition = event.place;
        wentDown |= event.button == 0;
    }
    // The old focus goes before Begin runs, so a handler that sets a new one there doesn't lose it
    // to this same press.
    const std::vector<Object*> under = UiUnder(event.place);
    if (focused && (under.empty() || !under.front()->IsBelow(*focused->object)))
        Focus::Set(nullptr);
    presses.emplace_back(event.finger, event.button, first).Begin(event.place);
}

void PressUp(const InputEvent& event)
{
    Press* press = HeldBy(event.finger);
    // With the left button held, the release of the right one changes nothing; only the button
    // that began the press ends it.
    if (!press || press->button != event.button)
        return;
    if (press->first)
        pointer = event.place;
    press->Release(event.place);
}

void Move(const InputEvent& event)
{
    Press* press = HeldBy(event.finger);
    // Without a press of its own, only finger 0 moves the pointer, as a mouse does with no button
    // down, and not while another finger is the first.
    if (press ? press->first : event.finger == 0 && !FirstHeld())
        pointer = event.place;
    if (press)
        press->MoveTo(event.place);
}

// ---- Keys

void KeyDown(const InputEvent& event)
{
    if (KeyboardUser* user = Focused())
        user->OnKeyboard(event);
    else if (!event.repeated && !composing) {
        // A repeat doesn't count as going down again, and what an input method is composing steers
        // nothing.
        keysHeld.set(static_cast<size_t>(event.key));
        keysPressed.set(static_cast<size_t>(event.key));
    }
}

void Take(const InputEvent& event)
{
    switch (event.kind) {
    case Kind::Down:
        return PressDown(event);
    case Kind::Up:
        return PressUp(event);
    case Kind::Move:
        return Move(event);
    case Kind::Wheel:
        // For a wheel event `place` holds the notches, so the position comes from the pointer.
        return SendWheel(pointer, event.place);
    case Kind::KeyDown:
        return KeyDown(event);
    case Kind::KeyUp:
        keysHeld.reset(static_cast<size_t>(event.key));
        return;
    case Kind::Composing:
    case Kind::Text: // what was composed is committed
        composing = event.kind == Kind::Composing && !event.text.empty();
        if (KeyboardUser* user = Focused())
            user->OnKeyboard(event);
    }
}

} // namespace

void Input::Send(InputEvent event)
{
    // A fast mouse reports many places a frame; the last one before another event is enough.
    if (!waiting.empty() && event.kind == Kind::Move && waiting.back().kind == Kind::Move &&
        waiting.back().finger == event.finger)
        waiting.back() = std::move(event);
    else
        waiting.push_back(std::move(event));
}

void Input::Process()
{
    wentDown = false;
    keysPressed.reset();
    // Those that ended in the last frame have been seen by Released and can go.
    std::erase_if(presses, [](const Press& press) { return press.ended; });
    for (Press& press : presses)
        Guarded([&] { press.EndLostDrag(); });
    // Taken out first: what a handler sends meanwhile waits for the next frame and doesn't disturb
    // the loop.
    const std::vector<InputEvent> events = std::exchange(waiting, {});
    // Written before any event is handled, so that one whose handler crashes is already in the
    // recording.
    InputLog::Write(events);
    for (const InputEvent& event : events)
        Guarded([&] { Take(event); });
}

// ---- State

bool Keys::Held(Key key)
{
    return keysHeld[static_cast<size_t>(key)];
}

bool Keys::WentDown(Key key)
{
    return keysPressed[static_cast<size_t>(key)];
}

Vec2 Pointer::Position()
{
    return pointer;
}

bool Pointer::Pressed()
{
    return wentDown;
}

Vec2 Pointer::PressPosition()
{
    return pressPosition;
}

bool Pointer::Held()
{
    const Press* press = FirstHeld();
    return press && press->button == 0;
}

bool Pointer::Released()
{
    return FindPress([](const Press& press) { return press.first && press.ended && press.button == 0; });
}

int Pointer::Touches()
{
    return static_cast<int>(std::ranges::count(presses, 0, &Press::button));
}

bool Pointer::OverUi()
{
    return Touches() > 0 && !UiUnder(pointer).empty();
}

int Pointer::Finger()
{
    // When the first press was lifted and another began in the same frame, the lifted one is
    // found, as it stands earlier in the list.
    const Press* press = FindPress(&Press::first);
    return press ? press->finger : 0;
}

void Pointer::EndDrag()
{
    if (Press* press = FirstHeld())
        press->EndDrag();
}

Vec2 Fingers::Position(int finger)
{
    const Press* press = FindPress([finger](const Press& one) { return one.finger == finger; });
    return press ? press->Place() : pointer;
}

bool Fingers::Released(int finger)
{
    return FindPress([finger](const Press& press) { return press.finger == finger && press.ended; });
}

// ---- Focus

void Focus::Set(KeyboardUser* user)
{
    // Setting the same focus again must not reset the keys or break off the composing.
    if (Focused() == user)
        return;
    KeyboardUser* before = Focused();
    focused = dynamic_cast<Component*>(user);
    keysHeld.reset(); // a key held down while a text is edited steers nothing
    composing = false;
    SetTyping(dynamic_cast<TextInput*>(user)); // an input method would take keys that others want, as those that steer
    // Told last, when the new focus stands: IsOn is already false for the old one, and a Set
    // called from there isn't overwritten.
    if (before)
        before->OnFocusLost();
}

bool Focus::IsOn(const KeyboardUser* user)
{
    // Without the first test, null would count as focused whenever nothing is.
    return user && Focused() == user;
}
