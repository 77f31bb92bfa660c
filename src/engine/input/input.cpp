#include "engine/input/input.h"

#include "engine/input/focus.h"
#include "engine/input/input_log.h"
#include "engine/input/press.h"
#include "engine/input/window_input.h"
#include "engine/time/clocks.h"
#include "engine/widgets/canvas.h"

#include <bitset>
#include <optional>
#include <vector>

namespace {

using Kind = InputEvent::Kind;

std::vector<InputEvent> waiting;

std::optional<Press> press; // the first touch; others count, and do nothing
std::vector<int> touching;  // fingers
int ended = 0;              // touches in this frame
Vec2 pointer;
bool wentDown = false, wentUp = false;

std::bitset<256> keysHeld, keysPressed;
bool composing = false;

Ref<Component> focused;

KeyboardUser* Focused()
{
    return focused ? dynamic_cast<KeyboardUser*>(focused.Get()) : nullptr;
}

// ---- Pointer

void PressDown(const InputEvent& event)
{
    if (event.finger > 0 || event.button == 0)
        touching.push_back(event.finger);
    if (press)
        return;
    pointer = event.place;
    wentDown |= event.button == 0;

    const std::vector<Object*> under = UiUnder(pointer);
    if (focused && (under.empty() || !under.front()->IsBelow(*focused->object)))
        Focus::Set(nullptr);
    press.emplace(event.finger, event.button);
    press->Begin(event.place);
}

void PressUp(const InputEvent& event)
{
    if (event.finger > 0 || event.button == 0)
        ended += static_cast<int>(std::erase(touching, event.finger));
    if (!press || press->finger != event.finger || press->button != event.button)
        return;
    pointer = event.place;
    wentUp |= event.button == 0;
    Guarded([&] { press->Release(event.place); }); // a handler that fails must not leave the press behind
    press.reset();
}

void Move(const InputEvent& event)
{
    if (press ? press->finger != event.finger : event.finger != 0)
        return;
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
    wentDown = wentUp = false;
    ended = 0;
    keysPressed.reset();
    if (press)
        press->EndLostDrag();
    const std::vector<InputEvent> events = std::exchange(waiting, {});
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

bool Pointer::Held()
{
    return press && press->button == 0;
}

bool Pointer::Released()
{
    return wentUp;
}

int Pointer::Touches()
{
    return static_cast<int>(touching.size()) + ended;
}

bool Pointer::OverUi()
{
    return Touches() > 0 && !UiUnder(pointer).empty();
}

void Pointer::EndDrag()
{
    if (press)
        press->EndDrag();
}

// ---- Focus

void Focus::Set(KeyboardUser* user)
{
    if (Focused() == user)
        return;
    KeyboardUser* before = Focused();
    focused = dynamic_cast<Component*>(user);
    keysHeld.reset(); // a key held down while a text is edited steers nothing
    composing = false;
    SetTyping(user);
    if (before)
        before->OnFocusLost();
}

bool Focus::IsOn(const KeyboardUser* user)
{
    return user && Focused() == user;
}
